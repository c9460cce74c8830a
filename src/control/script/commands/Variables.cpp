// Variables of the script: set, copied, compared, counted with.
#include "control/script/Command.h"
#include "core/game/Timer.h"
#include "core/math/Random.h"

#include <cmath>

// Gives scripts their work on single variables: setting, arithmetic, comparing, copying,
// converting and random values. In the commands that write, the first operand a is the variable
// changed and b is merely read, whatever order the name puts them in. The bool commands hand back
// the answer of a comparison and change no variable. No command here calls another or needs one to
// have run first. Besides the variables themselves they share the frame's time step, which the
// timed commands read, and the random generator, which the GENERATE_RANDOM ones move on.
COMMAND(void, SET_GLOBAL_INT, GlobalInt a, int b) { a = b; }
COMMAND(void, SET_GLOBAL_FLOAT, GlobalFloat a, float b) { a = b; }
// The operand comes by value and is still assigned to: the Global and Local types stand for the
// script's variable, so the assignment reaches its storage. With a plain int as the first
// parameter the new value would be lost on return.
COMMAND(void, SET_LOCAL_INT, LocalInt a, int b) { a = b; }
COMMAND(void, SET_LOCAL_FLOAT, LocalFloat a, float b) { a = b; }

COMMAND(void, ADD_INT_TO_GLOBAL, GlobalInt a, int b) { a += b; }
COMMAND(void, ADD_FLOAT_TO_GLOBAL, GlobalFloat a, float b) { a += b; }
COMMAND(void, ADD_INT_TO_LOCAL, LocalInt a, int b) { a += b; }
COMMAND(void, ADD_FLOAT_TO_LOCAL, LocalFloat a, float b) { a += b; }
// The name puts the amount first, the operands put the variable first: with a at 10 and b at 3 the
// variable becomes 7, not -7.
COMMAND(void, SUB_INT_FROM_GLOBAL, GlobalInt a, int b) { a -= b; }
COMMAND(void, SUB_FLOAT_FROM_GLOBAL, GlobalFloat a, float b) { a -= b; }
COMMAND(void, SUB_INT_FROM_LOCAL, LocalInt a, int b) { a -= b; }
COMMAND(void, SUB_FLOAT_FROM_LOCAL, LocalFloat a, float b) { a -= b; }
COMMAND(void, MULT_GLOBAL_BY_INT, GlobalInt a, int b) { a *= b; }
COMMAND(void, MULT_GLOBAL_BY_FLOAT, GlobalFloat a, float b) { a *= b; }
COMMAND(void, MULT_LOCAL_BY_INT, LocalInt a, int b) { a *= b; }
COMMAND(void, MULT_LOCAL_BY_FLOAT, LocalFloat a, float b) { a *= b; }
// Both sides are whole numbers, so the fraction is lost: 7 divided by 2 leaves 3, and multiplying
// by 2 again gives 6. A script that needs the fraction keeps its value in a float variable.
COMMAND(void, DIV_GLOBAL_BY_INT, GlobalInt a, int b) { a /= b; }
COMMAND(void, DIV_GLOBAL_BY_FLOAT, GlobalFloat a, float b) { a /= b; }
COMMAND(void, DIV_LOCAL_BY_INT, LocalInt a, int b) { a /= b; }
COMMAND(void, DIV_LOCAL_BY_FLOAT, LocalFloat a, float b) { a /= b; }

COMMAND(bool, IS_GLOBAL_INT_GREATER_THAN_INT, GlobalInt a, int b) { return a > b; }
COMMAND(bool, IS_LOCAL_INT_GREATER_THAN_INT, LocalInt a, int b) { return a > b; }
// There is no "less than" in this group, so it is asked by swapping the sides: "variable < 5" is
// "5 > variable". That is why the plain number can also be the first operand.
COMMAND(bool, IS_INT_GREATER_THAN_GLOBAL_INT, int a, GlobalInt b) { return a > b; }
COMMAND(bool, IS_INT_GREATER_THAN_LOCAL_INT, int a, LocalInt b) { return a > b; }
COMMAND(bool, IS_GLOBAL_INT_GREATER_THAN_GLOBAL_INT, GlobalInt a, GlobalInt b) { return a > b; }
COMMAND(bool, IS_LOCAL_INT_GREATER_THAN_LOCAL_INT, LocalInt a, LocalInt b) { return a > b; }
// A global against a local needs a command for either order, since a > b and b > a are different
// questions; two variables of the same sort can just be passed the other way round.
COMMAND(bool, IS_GLOBAL_INT_GREATER_THAN_LOCAL_INT, GlobalInt a, LocalInt b) { return a > b; }
COMMAND(bool, IS_LOCAL_INT_GREATER_THAN_GLOBAL_INT, LocalInt a, GlobalInt b) { return a > b; }
// A float variable has to be compared by the float commands. The int ones would take its bits for
// a whole number: 1.0 is stored as 1065353216.
COMMAND(bool, IS_GLOBAL_FLOAT_GREATER_THAN_FLOAT, GlobalFloat a, float b) { return a > b; }
COMMAND(bool, IS_LOCAL_FLOAT_GREATER_THAN_FLOAT, LocalFloat a, float b) { return a > b; }
COMMAND(bool, IS_FLOAT_GREATER_THAN_GLOBAL_FLOAT, float a, GlobalFloat b) { return a > b; }
COMMAND(bool, IS_FLOAT_GREATER_THAN_LOCAL_FLOAT, float a, LocalFloat b) { return a > b; }
COMMAND(bool, IS_GLOBAL_FLOAT_GREATER_THAN_GLOBAL_FLOAT, GlobalFloat a, GlobalFloat b) { return a > b; }
COMMAND(bool, IS_LOCAL_FLOAT_GREATER_THAN_LOCAL_FLOAT, LocalFloat a, LocalFloat b) { return a > b; }
COMMAND(bool, IS_GLOBAL_FLOAT_GREATER_THAN_LOCAL_FLOAT, GlobalFloat a, LocalFloat b) { return a > b; }
COMMAND(bool, IS_LOCAL_FLOAT_GREATER_THAN_GLOBAL_FLOAT, LocalFloat a, GlobalFloat b) { return a > b; }

// Differs from the group above at the limit alone: with a and b both 5 this is true and "greater
// than" is false. For whole numbers a false answer means a < b, which gives scripts another way to
// ask for "less".
COMMAND(bool, IS_GLOBAL_INT_GREATER_OR_EQUAL_INT, GlobalInt a, int b) { return a >= b; }
COMMAND(bool, IS_LOCAL_INT_GREATER_OR_EQUAL_INT, LocalInt a, int b) { return a >= b; }
COMMAND(bool, IS_INT_GREATER_OR_EQUAL_GLOBAL_INT, int a, GlobalInt b) { return a >= b; }
COMMAND(bool, IS_INT_GREATER_OR_EQUAL_LOCAL_INT, int a, LocalInt b) { return a >= b; }
COMMAND(bool, IS_GLOBAL_INT_GREATER_OR_EQUAL_GLOBAL_INT, GlobalInt a, GlobalInt b) { return a >= b; }
COMMAND(bool, IS_LOCAL_INT_GREATER_OR_EQUAL_LOCAL_INT, LocalInt a, LocalInt b) { return a >= b; }
COMMAND(bool, IS_GLOBAL_INT_GREATER_OR_EQUAL_LOCAL_INT, GlobalInt a, LocalInt b) { return a >= b; }
COMMAND(bool, IS_LOCAL_INT_GREATER_OR_EQUAL_GLOBAL_INT, LocalInt a, GlobalInt b) { return a >= b; }
// With floats a false answer means "less" as long as both are numbers; if either is NaN, this and
// the opposite question are both false.
COMMAND(bool, IS_GLOBAL_FLOAT_GREATER_OR_EQUAL_FLOAT, GlobalFloat a, float b) { return a >= b; }
COMMAND(bool, IS_LOCAL_FLOAT_GREATER_OR_EQUAL_FLOAT, LocalFloat a, float b) { return a >= b; }
COMMAND(bool, IS_FLOAT_GREATER_OR_EQUAL_GLOBAL_FLOAT, float a, GlobalFloat b) { return a >= b; }
COMMAND(bool, IS_FLOAT_GREATER_OR_EQUAL_LOCAL_FLOAT, float a, LocalFloat b) { return a >= b; }
COMMAND(bool, IS_GLOBAL_FLOAT_GREATER_OR_EQUAL_GLOBAL_FLOAT, GlobalFloat a, GlobalFloat b) { return a >= b; }
COMMAND(bool, IS_LOCAL_FLOAT_GREATER_OR_EQUAL_LOCAL_FLOAT, LocalFloat a, LocalFloat b) { return a >= b; }
COMMAND(bool, IS_GLOBAL_FLOAT_GREATER_OR_EQUAL_LOCAL_FLOAT, GlobalFloat a, LocalFloat b) { return a >= b; }
COMMAND(bool, IS_LOCAL_FLOAT_GREATER_OR_EQUAL_GLOBAL_FLOAT, LocalFloat a, GlobalFloat b) { return a >= b; }

COMMAND(bool, IS_GLOBAL_INT_EQUAL_TO_INT, GlobalInt a, int b) { return a == b; }
COMMAND(bool, IS_LOCAL_INT_EQUAL_TO_INT, LocalInt a, int b) { return a == b; }
COMMAND(bool, IS_GLOBAL_INT_EQUAL_TO_GLOBAL_INT, GlobalInt a, GlobalInt b) { return a == b; }
COMMAND(bool, IS_LOCAL_INT_EQUAL_TO_LOCAL_INT, LocalInt a, LocalInt b) { return a == b; }
// Equality reads the same from both sides, so one command for a global and a local is enough here,
// where the ordered comparisons need two.
COMMAND(bool, IS_GLOBAL_INT_EQUAL_TO_LOCAL_INT, GlobalInt a, LocalInt b) { return a == b; }
// Floats are compared exactly, with no tolerance. A variable raised ten times by 0.1 ends a little
// above 1.0 and does not equal it, so sums are better tested with "greater or equal".
COMMAND(bool, IS_GLOBAL_FLOAT_EQUAL_TO_FLOAT, GlobalFloat a, float b) { return a == b; }
COMMAND(bool, IS_LOCAL_FLOAT_EQUAL_TO_FLOAT, LocalFloat a, float b) { return a == b; }
COMMAND(bool, IS_GLOBAL_FLOAT_EQUAL_TO_GLOBAL_FLOAT, GlobalFloat a, GlobalFloat b) { return a == b; }
COMMAND(bool, IS_LOCAL_FLOAT_EQUAL_TO_LOCAL_FLOAT, LocalFloat a, LocalFloat b) { return a == b; }
COMMAND(bool, IS_GLOBAL_FLOAT_EQUAL_TO_LOCAL_FLOAT, GlobalFloat a, LocalFloat b) { return a == b; }

// From here on b is a variable too. Both operands may name the same one: adding then doubles it,
// and subtracting whole numbers leaves 0.
COMMAND(void, ADD_GLOBAL_INT_TO_GLOBAL_INT, GlobalInt a, GlobalInt b) { a += b; }
COMMAND(void, ADD_GLOBAL_FLOAT_TO_GLOBAL_FLOAT, GlobalFloat a, GlobalFloat b) { a += b; }
COMMAND(void, ADD_LOCAL_INT_TO_LOCAL_INT, LocalInt a, LocalInt b) { a += b; }
COMMAND(void, ADD_LOCAL_FLOAT_TO_LOCAL_FLOAT, LocalFloat a, LocalFloat b) { a += b; }
// The name tells the source first, the operands the target first: the local is a and changes, the
// global is b and stays. The SUB commands below keep to the same order.
COMMAND(void, ADD_GLOBAL_INT_TO_LOCAL_INT, LocalInt a, GlobalInt b) { a += b; }
COMMAND(void, ADD_GLOBAL_FLOAT_TO_LOCAL_FLOAT, LocalFloat a, GlobalFloat b) { a += b; }
COMMAND(void, ADD_LOCAL_INT_TO_GLOBAL_INT, GlobalInt a, LocalInt b) { a += b; }
COMMAND(void, ADD_LOCAL_FLOAT_TO_GLOBAL_FLOAT, GlobalFloat a, LocalFloat b) { a += b; }
COMMAND(void, SUB_GLOBAL_INT_FROM_GLOBAL_INT, GlobalInt a, GlobalInt b) { a -= b; }
COMMAND(void, SUB_GLOBAL_FLOAT_FROM_GLOBAL_FLOAT, GlobalFloat a, GlobalFloat b) { a -= b; }
COMMAND(void, SUB_LOCAL_INT_FROM_LOCAL_INT, LocalInt a, LocalInt b) { a -= b; }
COMMAND(void, SUB_LOCAL_FLOAT_FROM_LOCAL_FLOAT, LocalFloat a, LocalFloat b) { a -= b; }
COMMAND(void, SUB_GLOBAL_INT_FROM_LOCAL_INT, LocalInt a, GlobalInt b) { a -= b; }
COMMAND(void, SUB_GLOBAL_FLOAT_FROM_LOCAL_FLOAT, LocalFloat a, GlobalFloat b) { a -= b; }
COMMAND(void, SUB_LOCAL_INT_FROM_GLOBAL_INT, GlobalInt a, LocalInt b) { a -= b; }
COMMAND(void, SUB_LOCAL_FLOAT_FROM_GLOBAL_FLOAT, GlobalFloat a, LocalFloat b) { a -= b; }
COMMAND(void, MULT_GLOBAL_INT_BY_GLOBAL_INT, GlobalInt a, GlobalInt b) { a *= b; }
COMMAND(void, MULT_GLOBAL_FLOAT_BY_GLOBAL_FLOAT, GlobalFloat a, GlobalFloat b) { a *= b; }
COMMAND(void, MULT_LOCAL_INT_BY_LOCAL_INT, LocalInt a, LocalInt b) { a *= b; }
COMMAND(void, MULT_LOCAL_FLOAT_BY_LOCAL_FLOAT, LocalFloat a, LocalFloat b) { a *= b; }
COMMAND(void, MULT_GLOBAL_INT_BY_LOCAL_INT, GlobalInt a, LocalInt b) { a *= b; }
COMMAND(void, MULT_GLOBAL_FLOAT_BY_LOCAL_FLOAT, GlobalFloat a, LocalFloat b) { a *= b; }
COMMAND(void, MULT_LOCAL_INT_BY_GLOBAL_INT, LocalInt a, GlobalInt b) { a *= b; }
COMMAND(void, MULT_LOCAL_FLOAT_BY_GLOBAL_FLOAT, LocalFloat a, GlobalFloat b) { a *= b; }
// For whole numbers the fraction is dropped here as well, so the order of steps in a script
// matters: 5 / 2 * 4 gives 8, while 5 * 4 / 2 gives 10.
COMMAND(void, DIV_GLOBAL_INT_BY_GLOBAL_INT, GlobalInt a, GlobalInt b) { a /= b; }
COMMAND(void, DIV_GLOBAL_FLOAT_BY_GLOBAL_FLOAT, GlobalFloat a, GlobalFloat b) { a /= b; }
COMMAND(void, DIV_LOCAL_INT_BY_LOCAL_INT, LocalInt a, LocalInt b) { a /= b; }
COMMAND(void, DIV_LOCAL_FLOAT_BY_LOCAL_FLOAT, LocalFloat a, LocalFloat b) { a /= b; }
COMMAND(void, DIV_GLOBAL_INT_BY_LOCAL_INT, GlobalInt a, LocalInt b) { a /= b; }
COMMAND(void, DIV_GLOBAL_FLOAT_BY_LOCAL_FLOAT, GlobalFloat a, LocalFloat b) { a /= b; }
COMMAND(void, DIV_LOCAL_INT_BY_GLOBAL_INT, LocalInt a, GlobalInt b) { a /= b; }
COMMAND(void, DIV_LOCAL_FLOAT_BY_GLOBAL_FLOAT, LocalFloat a, GlobalFloat b) { a /= b; }

// Rates: so much in a time step of 20 ms.
static float Timed(float b, float a) { return std::fma(CTimer::ms_fTimeStep, b, a); }

// Timed takes the rate first and the old value second, and gives step * b + a. With a at 10, b at
// 0.5 and a frame of 40 ms the step is 2.0, so a becomes 11. Swapping the arguments would scale
// the variable instead of the rate. The fused multiply-add rounds once, so the last bit can differ
// from a separate product and sum.
COMMAND(void, ADD_TIMED_FLOAT_TO_GLOBAL, GlobalFloat a, float b) { a = Timed(b, a); }
COMMAND(void, ADD_TIMED_FLOAT_TO_LOCAL, LocalFloat a, float b) { a = Timed(b, a); }
// The rate is read from its variable afresh at each call, so a script can speed up or slow down a
// change by writing to b between frames.
COMMAND(void, ADD_TIMED_GLOBAL_TO_GLOBAL, GlobalFloat a, GlobalFloat b) { a = Timed(b, a); }
COMMAND(void, ADD_TIMED_LOCAL_TO_LOCAL, LocalFloat a, LocalFloat b) { a = Timed(b, a); }
COMMAND(void, ADD_TIMED_GLOBAL_TO_LOCAL, LocalFloat a, GlobalFloat b) { a = Timed(b, a); }
COMMAND(void, ADD_TIMED_LOCAL_TO_GLOBAL, GlobalFloat a, LocalFloat b) { a = Timed(b, a); }
// Subtracting is adding the negated rate, so it shares Timed and its single rounding. With a at
// 10, b at 0.5 and a step of 2.0 the result is 9. It has to run once a frame for the rate to hold.
COMMAND(void, SUB_TIMED_FLOAT_FROM_GLOBAL, GlobalFloat a, float b) { a = Timed(-b, a); }
COMMAND(void, SUB_TIMED_FLOAT_FROM_LOCAL, LocalFloat a, float b) { a = Timed(-b, a); }
COMMAND(void, SUB_TIMED_GLOBAL_FROM_GLOBAL, GlobalFloat a, GlobalFloat b) { a = Timed(-b, a); }
COMMAND(void, SUB_TIMED_LOCAL_FROM_LOCAL, LocalFloat a, LocalFloat b) { a = Timed(-b, a); }
COMMAND(void, SUB_TIMED_GLOBAL_FROM_LOCAL, LocalFloat a, GlobalFloat b) { a = Timed(-b, a); }
COMMAND(void, SUB_TIMED_LOCAL_FROM_GLOBAL, GlobalFloat a, LocalFloat b) { a = Timed(-b, a); }

// Copies move the bits, whatever they mean.
COMMAND(void, COPY_GLOBAL_INT_TO_GLOBAL, GlobalInt a, GlobalInt b) { a = b; }
COMMAND(void, COPY_LOCAL_INT_TO_LOCAL, LocalInt a, LocalInt b) { a = b; }
// The operands are the int types although the name says float. The value thus passes as a whole
// number and is neither converted nor rounded, and a variable that really holds an int comes
// through unharmed.
COMMAND(void, COPY_GLOBAL_FLOAT_TO_GLOBAL, GlobalInt a, GlobalInt b) { a = b; }
COMMAND(void, COPY_LOCAL_FLOAT_TO_LOCAL, LocalInt a, LocalInt b) { a = b; }
// The target is the first operand, against the order of the name. Nothing is converted: a target
// that is later read as the other kind needs one of the CONVERT commands instead.
COMMAND(void, COPY_LOCAL_INT_TO_GLOBAL, GlobalInt a, LocalInt b) { a = b; }
COMMAND(void, COPY_GLOBAL_INT_TO_LOCAL, LocalInt a, GlobalInt b) { a = b; }
COMMAND(void, COPY_LOCAL_FLOAT_TO_GLOBAL, GlobalInt a, LocalInt b) { a = b; }
COMMAND(void, COPY_GLOBAL_FLOAT_TO_LOCAL, LocalInt a, GlobalInt b) { a = b; }

// Here the value is kept and the bits change, the reverse of a copy. The way from float to int
// goes through truncToInt in all four such commands, so what becomes of fractions is settled in
// one place.
COMMAND(void, CONVERT_GLOBAL_FLOAT_TO_GLOBAL_INT, GlobalInt a, GlobalFloat b) { a = truncToInt(b); }
// A float has 24 bits for its digits, so whole numbers are exact up to 16777216; 16777217 becomes
// 16777216. Large counters or sets of flag bits may not come back the same after a round trip.
COMMAND(void, CONVERT_GLOBAL_INT_TO_GLOBAL_FLOAT, GlobalFloat a, GlobalInt b) { a = static_cast<float>(b); }
COMMAND(void, CONVERT_GLOBAL_FLOAT_TO_LOCAL_INT, LocalInt a, GlobalFloat b) { a = truncToInt(b); }
COMMAND(void, CONVERT_GLOBAL_INT_TO_LOCAL_FLOAT, LocalFloat a, GlobalInt b) { a = static_cast<float>(b); }
COMMAND(void, CONVERT_LOCAL_FLOAT_TO_GLOBAL_INT, GlobalInt a, LocalFloat b) { a = truncToInt(b); }
COMMAND(void, CONVERT_LOCAL_INT_TO_GLOBAL_FLOAT, GlobalFloat a, LocalInt b) { a = static_cast<float>(b); }
COMMAND(void, CONVERT_LOCAL_FLOAT_TO_LOCAL_INT, LocalInt a, LocalFloat b) { a = truncToInt(b); }
COMMAND(void, CONVERT_LOCAL_INT_TO_LOCAL_FLOAT, LocalFloat a, LocalInt b) { a = static_cast<float>(b); }

// A negative value is taken from 0: for -5 that is 0 - (-5) = 5. It goes through scriptSub because
// the lowest int has no positive partner, and a plain minus on it is undefined in C++.
COMMAND(void, ABS_GLOBAL_INT, GlobalInt a) { a = a < 0 ? scriptSub(0, a) : a; }
COMMAND(void, ABS_LOCAL_INT, LocalInt a) { a = a < 0 ? scriptSub(0, a) : a; }
// No comparison is needed for floats: fabs drops the sign, which also turns -0.0 into 0.0 and
// leaves NaN as NaN.
COMMAND(void, ABS_GLOBAL_FLOAT, GlobalFloat a) { a = std::fabs(a); }
COMMAND(void, ABS_LOCAL_FLOAT, LocalFloat a) { a = std::fabs(a); }

// Gives a number from 0 up to but not including 1. The low 16 bits of the draw are divided by
// 65536, so 32768 becomes 0.5 and the highest, 65535, about 0.99998. There are 65536 different
// results, all of them exact in a float.
COMMAND(void, GENERATE_RANDOM_FLOAT, GlobalFloat a) {
    // The three draws thrown away still move the generator on. Taking them out would change this
    // number and those that later callers of myrand get from the same sequence.
    for(int i = 0; i < 3; i++)
        myrand(); // only the last of four draws counts
    a = static_cast<float>(myrand() & 0xFFFF) / 65536.0f;
}
// One draw, from 0 to 65535 with both ends possible. A script that wants a smaller range has to
// scale or divide the number itself.
COMMAND(void, GENERATE_RANDOM_INT, GlobalInt a) { a = myrand() & 0xFFFF; }

// Later additions, which do the same as some of the first ones.
COMMAND(bool, IS_INT_EQUAL_TO_GLOBAL_VAR, GlobalInt a, int b) { return a == b; }
COMMAND(bool, IS_INT_EQUAL_TO_LOCAL_VAR, LocalInt a, int b) { return a == b; }
// Does the same as SET_GLOBAL_INT, and the next one the same as SET_LOCAL_INT.
COMMAND(void, SET_GLOBAL_VAR_TO_INT_PARAM, GlobalInt a, int b) { a = b; }
COMMAND(void, SET_LOCAL_VAR_TO_INT_PARAM, LocalInt a, int b) { a = b; }
// The variable is still the first operand, though the name begins with the int. b < a asks whether
// the number is below the variable: with the variable at 8 and the number 5 it is true, just as
// IS_GLOBAL_INT_GREATER_THAN_INT would say.
COMMAND(bool, IS_INT_LESS_THAN_GLOBAL_VAR, GlobalInt a, int b) { return b < a; }
COMMAND(bool, IS_INT_LESS_THAN_LOCAL_VAR, LocalInt a, int b) { return b < a; }
// Here the number comes first and the variable second, again the reverse of the name. With a as 5
// and the variable at 3 it is true, the same answer as IS_INT_GREATER_THAN_GLOBAL_INT.
COMMAND(bool, IS_GLOBAL_VAR_LESS_THAN_INT, int a, GlobalInt b) { return b < a; }
COMMAND(bool, IS_LOCAL_VAR_LESS_THAN_INT, int a, LocalInt b) { return b < a; }
// The same test as IS_GLOBAL_INT_GREATER_OR_EQUAL_INT: the limit itself counts.
COMMAND(bool, IS_GLOBAL_VAR_AT_LEAST_INT, GlobalInt a, int b) { return a >= b; }
COMMAND(bool, IS_LOCAL_VAR_AT_LEAST_INT, LocalInt a, int b) { return a >= b; }
// Asks whether the variable is at most the number: with a as 5, a variable at 5 passes and one at
// 6 does not.
COMMAND(bool, IS_INT_AT_LEAST_GLOBAL_VAR, int a, GlobalInt b) { return a >= b; }
COMMAND(bool, IS_INT_AT_LEAST_LOCAL_VAR, int a, LocalInt b) { return a >= b; }
