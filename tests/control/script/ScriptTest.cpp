/*
 * Runs whole scripts in a small world and checks their interpreter: arithmetic, joined conditions,
 * threads, missions, saving and loading, reports and the trace. CScriptWorld takes a script as
 * text or bytes and runs it in frames of 20 ms; results are read from Global(n), which counts in
 * words of four bytes, or from the thread itself. Several tests walk the table scriptCommands, so
 * what they cover follows that table. Where mistakes are made on purpose, the reports are counted
 * and declared with ExpectReports.
 */
#include "control/script/ScriptWorld.h"

#include "control/replay/Replay.h"
#include "core/files/SharedBuffers.h"

#include <cmath>
#include <limits>
#include <map>
#include <random>

// The name of a command of the variable family says what it does: ADD_GLOBAL_INT_TO_LOCAL_INT. The test reads it, runs
// the command on known values, and compares.
class VariableFamily {
public:
    // Finds the row whose verb starts the name and whose link occurs in it, and cuts out the
    // operand kinds around the link. ADD_GLOBAL_INT_TO_LOCAL_INT gives GLOBAL_INT and LOCAL_INT,
    // which are swapped because the local changes. If no row fits, m_operation stays 0 and the
    // command is not of the family.
    explicit VariableFamily(const std::string &name) {
        std::string rest = name;
        for(const auto &[verb, link, operation] : {
                // The timed rows stand first because ADD_TIMED_ starts with ADD_ too, and the
                // first fit wins.
                std::tuple{ "ADD_TIMED_", "_TO_", '+' },
                { "SUB_TIMED_", "_FROM_", '-' },
                { "ADD_", "_TO_", '+' },
                { "SUB_", "_FROM_", '-' },
                { "MULT_", "_BY_", '*' },
                { "DIV_", "_BY_", '/' },
                { "COPY_", "_TO_", '=' },
                { "IS_", "_GREATER_THAN_", '>' },
                { "IS_", "_GREATER_OR_EQUAL_", 'g' },
                { "IS_", "_EQUAL_TO_", 'e' },
            }) {
            const size_t middle = name.find(link);
            if(!name.starts_with(verb) || middle == std::string::npos)
                continue;
            m_operation = operation;
            m_isTimed = std::string(verb).find("TIMED") != std::string::npos;
            // Timed commands multiply by the time step, so they count as float even if the name
            // says nothing of it.
            m_isFloat = m_isTimed || name.find("FLOAT") != std::string::npos;
            m_first = name.substr(strlen(verb), middle - strlen(verb));
            m_second = name.substr(middle + strlen(link));
            // "add A to B", "subtract A from B" and "copy A to B" change B, and the changed variable is written first.
            if(operation == '+' || operation == '-' || operation == '=')
                std::swap(m_first, m_second);
            return;
        }
    }

    bool IsKnown() const { return m_operation != 0; }

    // Runs it on a and b; answers the changed variable, or 1 for yes.
    float Run(CScriptWorld &world, const std::string &name, int a, int b) const {
        // Both values are put into globals and into locals, so that the command finds them
        // whichever kind it takes. For ADD_INT_TO_GLOBAL with 7 and -2 the operands read $ga -2,
        // the changed variable first.
        std::string text = "global ga = " + Number(a) + "\nglobal gb = " + Number(b) + "\nglobal yes\n";
        text += std::string("SET_LOCAL_") + (m_isFloat ? "FLOAT" : "INT") + " @0 " + Number(a) + "\n";
        text += std::string("SET_LOCAL_") + (m_isFloat ? "FLOAT" : "INT") + " @1 " + Number(b) + "\n";
        text += name + " " + Operand(m_first, 'a', a) + " " + Operand(m_second, 'b', b) + "\n";
        text += "GOTO_IF_FALSE end\nSET_GLOBAL_INT $yes 1\nend: WAIT 1000\nGOTO end\n";
        world.Load(text);
        world.Run(0.02f);
        if(IsComparison())
            return static_cast<float>(world.Global(2).i);
        // Local 0 and global 0 both started with a. The word is read as float or int, as the name
        // of the command said.
        const tScriptParam result = m_first.starts_with("LOCAL") ? world.main->m_anLocalVariables[0] : world.Global(0);
        return m_isFloat ? result.f : static_cast<float>(result.i);
    }

    // Works the result out apart from the interpreter, in float, which holds these small numbers
    // exactly. x is the old value of the changed variable.
    float Expect(int a, int b) const {
        const float x = static_cast<float>(a), y = static_cast<float>(b) * (m_isTimed ? CTimer::ms_fTimeStep : 1.0f);
        switch(m_operation) {
        case '+': return x + y;
        case '-': return x - y;
        case '*': return x * y;
        // Integers are cut towards zero, -9 / 4 giving -2, and a zero divisor gives 0. In float 3
        // / 0 is infinity, which compares equal to itself.
        case '/': return m_isFloat ? x / y : b == 0 ? 0.0f : std::trunc(x / y);
        case '=': return y;
        case '>': return x > y;
        case 'g': return x >= y;
        default: return x == y;
        }
    }

private:
    bool IsComparison() const { return m_operation == '>' || m_operation == 'g' || m_operation == 'e'; }
    std::string Number(int value) const { return std::to_string(value) + (m_isFloat ? ".0" : ""); }
    // A kind that names no variable, such as INT, is written as the number itself.
    std::string Operand(const std::string &kind, char which, int value) const {
        if(kind.starts_with("GLOBAL"))
            return std::string("$g") + which;
        if(kind.starts_with("LOCAL"))
            return which == 'a' ? "@0" : "@1";
        return Number(value);
    }

    char m_operation = 0;
    bool m_isFloat = false, m_isTimed = false;
    std::string m_first, m_second;
};

TEST(Script, VariableCommandsDoWhatTheirNamesSay) {
    CScriptWorld world("NOP");
    int tested = 0;
    for(const ScriptCommand &command : scriptCommands) {
        const VariableFamily family(command.name);
        if(command.number > 151 || !family.IsKnown())
            continue;
        tested++;
        for(const auto &[a, b] : { std::pair{ 7, -2 }, { -9, 4 }, { 5, 5 }, { 3, 0 } })
            EXPECT_EQ(family.Run(world, command.name, a, b), family.Expect(a, b))
                << command.name << " " << a << " " << b;
    }
    // Guards the reading of the names: one that was not understood would just be skipped, and the
    // sum of 110 would tell.
    EXPECT_EQ(tested, 53 + 5 + 52); // 8 to 60, 66 to 70, 88 to 139
}

TEST(Script, NumbersWrapAndNeverStopTheGame) {
    // The division, the absolute value and the sum would each need 2147483648, which 32 bits
    // cannot hold. C++ leaves these cases undefined, so the interpreter has to see to it that they
    // give -2147483648. A float out of range becomes the largest int, and the bits of nan, read as
    // a float, are greater than nothing.
    CScriptWorld world("global a = -2147483648\n"
                       "global b = -2147483648\n"
                       "global c = 2147483647\n"
                       "global d\n"
                       "global e\n"
                       "global nan = 2143289344\n"
                       "global yes\n"
                       "DIV_GLOBAL_BY_INT $a -1\n"
                       "ABS_GLOBAL_INT $b\n"
                       "ADD_INT_TO_GLOBAL $c 1\n"
                       "SET_LOCAL_FLOAT @0 -2.7\n"
                       "CONVERT_LOCAL_FLOAT_TO_GLOBAL_INT $d @0\n"
                       "SET_LOCAL_FLOAT @0 1e20\n"
                       "CONVERT_LOCAL_FLOAT_TO_GLOBAL_INT $e @0\n"
                       "IS_GLOBAL_FLOAT_GREATER_THAN_FLOAT $nan -1.0\n"
                       "GOTO_IF_FALSE end\n"
                       "SET_GLOBAL_INT $yes 1\n"
                       "end: TERMINATE_THIS_SCRIPT\n");
    world.Run(0.02f);
    const int32_t smallest = std::numeric_limits<int32_t>::min(), largest = std::numeric_limits<int32_t>::max();
    EXPECT_EQ(world.Global(0).i, smallest);
    EXPECT_EQ(world.Global(1).i, smallest);
    EXPECT_EQ(world.Global(2).i, smallest);
    EXPECT_EQ(world.Global(3).i, -2);
    EXPECT_EQ(world.Global(4).i, largest);
    EXPECT_EQ(world.Global(6).i, 0);
}

// A count of ones decides which answers are yes: bit 0 is the first.
TEST(Script, AnswersAreJoined) {
    const struct {
        int state, answers;
        bool expected;
    } cases[] = {
        { 1, 0b11, true },         { 1, 0b01, false }, { 8, 0b111111111, true },  { 8, 0b111111110, false },
        { 8, 0b011111111, false }, { 21, 0b10, true }, { 21, 0b00, false },       { 28, 0b100000000, true },
        { 28, 0, false },          { 0, 0b1, true },   { 28, 0b000000001, true },
    };
    CScriptWorld world("NOP");
    for(const auto &test : cases) {
        // The state tells how many questions follow: 1 and 21 mean two, 8 and 28 mean nine, 0
        // means one that stands alone. States 1 and 8 want a yes from each, 21 and 28 from at
        // least one.
        const int count = test.state == 0 ? 1 : test.state % 20 + 1;
        std::string text = "ANDOR " + std::to_string(test.state) + "\n";
        for(int i = 0; i < count; i++) // "not" turns a no round
            text += std::string(test.answers >> i & 1 ? "not " : "") + "IS_LOCAL_INT_GREATER_THAN_INT @0 0\n";
        world.Load(text + "end: WAIT 0\nGOTO end\n");
        world.Run(0.02f);
        EXPECT_EQ(world.main->m_bCondResult, test.expected) << test.state << " " << test.answers;
        // The state must be back at 0 after the last answer, or later questions would be joined to
        // these.
        EXPECT_EQ(world.main->m_nAndOrState, 0);
    }
}

// Two threads with a subroutine and timers, each leaving a trail in its own global.
static const char *const busyScript = "global trail\n"
                                      "global other_trail\n"
                                      "SCRIPT_NAME MAIN\n"
                                      "START_NEW_SCRIPT other 5 2.5 @3\n"
                                      "loop: WAIT 70\n"
                                      "GOSUB mark\n"
                                      "GOTO loop\n"
                                      "mark: MULT_GLOBAL_BY_INT $trail 31\n"
                                      "ADD_LOCAL_INT_TO_GLOBAL_INT $trail @16\n"
                                      "WAIT 10\n"
                                      "RETURN\n"
                                      "other: SCRIPT_NAME OTHER\n"
                                      "other_loop: WAIT 0\n"
                                      "IS_LOCAL_INT_GREATER_THAN_INT @17 500\n"
                                      "GOTO_IF_FALSE other_loop\n"
                                      "SET_LOCAL_INT @17 0\n"
                                      "MULT_GLOBAL_BY_INT $other_trail 7\n"
                                      "ADD_LOCAL_INT_TO_GLOBAL_INT $other_trail @0\n"
                                      "GOTO other_loop\n";

TEST(Script, SavedInTheMiddleItGoesOnAsIfNothingHadHappened) {
    int32_t trail, otherTrail;
    {
        CScriptWorld world(busyScript);
        world.Run(10.0f);
        trail = world.Global(0).i;
        otherTrail = world.Global(1).i;
    }
    CScriptWorld world(busyScript);
    world.Run(4.4f);
    // WAIT 10 in mark lets a frame end there, with a return address on the stack that has to be
    // saved too.
    while(world.main->m_nStackPointer == 0) // save inside the subroutine
        world.Run(0.02f);
    uint32_t size = 0;
    CTheScripts::SaveAllScripts(work_buff, &size);
    const uint32_t time = CTimer::m_snTimeInMilliseconds;

    // Another second makes the live state differ from the saved one, so that loading has something
    // to put right.
    world.Run(1.0f);
    CTimer::m_snTimeInMilliseconds = time; // saved beside the scripts
    ASSERT_TRUE(CTheScripts::LoadAllScripts(work_buff, size));
    // Both runs must last 10 seconds by the clock: saved at 4500 ms, 5.5 seconds are left.
    world.Run(10.0f - static_cast<float>(time) / 1000.0f);
    EXPECT_EQ(world.Global(0).i, trail);
    EXPECT_EQ(world.Global(1).i, otherTrail);
}

// A thread of old code is never run in new code. What the story keeps stays, whatever was added behind it or beside it.
TEST(Script, AnotherVersionStartsAnewAndTakesItsStoryUp) {
    const std::string kept = "story TALE\nkept step = 1\nkept float way\n",
                      play = "$trail = 5\nWAIT 1000\n$trail = 6\n";
    // The block is saved from the first script. It is loaded into that script again, then into one
    // with another number, one with more variables, one of another story and one without a story.
    // The step tells where it came from: 3 is from the block, 1 from the new script.
    const struct {
        std::string script;
        bool startsAnew, isTakenUp;
        int step;
    } cases[] = {
        { kept + "global trail\n" + play, false, false, 3 },
        { kept + "global trail\n" + "$trail = 7\nWAIT 1000\n$trail = 6\n", true, true, 3 }, // of the same size
        { kept + "kept more = 9\nglobal trail\nNOP\n" + play, true, true, 3 },
        { "story OTHER\nkept step = 1\nkept float way\nglobal trail\n" + play, true, false, 1 },
        { "global trail\n" + play, true, false, 0 },
    };
    CScriptWorld world(cases[0].script);
    // The script's own globals lie behind the StoryGlobals, counted in words of four bytes.
    const int first = sizeof(StoryGlobals) / 4;
    world.Run(0.02f);
    world.Global(first).i = 3;
    uint32_t size = 0;
    CTheScripts::SaveAllScripts(work_buff, &size);
    const std::vector<uint8_t> saved(work_buff, work_buff + size);
    const int before = kx7_assertCount();
    for(const auto &test : cases) {
        SCOPED_TRACE(test.script);
        world.Load(test.script);
        std::vector<uint8_t> block = saved;
        ASSERT_TRUE(CTheScripts::LoadAllScripts(block.data(), size));
        EXPECT_EQ(CTheScripts::bStartedAnew, test.startsAnew);
        EXPECT_EQ(CTheScripts::IsStoryTakenUp(), test.isTakenUp);
        EXPECT_EQ(CScriptWorld::CountActive(), 1);
        EXPECT_EQ(CTheScripts::pActiveScripts->m_nIp == 0, test.startsAnew);
        if(test.step > 0) {
            EXPECT_EQ(world.Global(first).i, test.step);
        }
        // The new variable stands behind step and way. The block has no value for it, so its
        // starting value of 9 has to survive.
        if(test.script.find("more") != std::string::npos) {
            EXPECT_EQ(world.Global(first + 2).i, 9) << "it came later";
        }
    }
    world.ExpectReports(kx7_assertCount() - before);
}

TEST(Script, SaveBlockHasItsSize) {
    // 248 globals of 4 bytes and the 8 bytes before them make 1000 bytes of variables. The word at
    // offset 4 of the block counts what follows it: 2012 - 8 = 2004.
    CScriptWorld world("global a[248]\nSTART_NEW_SCRIPT wait\nSTART_NEW_SCRIPT wait\nwait: WAIT 1000\nGOTO wait\n");
    world.Run(0.02f);
    uint32_t size = 0, stored;
    CTheScripts::SaveAllScripts(work_buff, &size);
    memcpy(&stored, work_buff + 4, sizeof(stored));
    EXPECT_EQ(size, 2012u);
    EXPECT_EQ(stored, 2004u);

    // Whatever is wrong with a block, nothing outside is touched; one that does not fit its own sizes is refused.
    const std::vector<uint8_t> good(work_buff, work_buff + size);
    const int before = kx7_assertCount();
    std::mt19937 random(3);
    for(int i = 0; i < 300; i++) {
        std::vector<uint8_t> damaged = good;
        // Even rounds damage the first 20 bytes, where sizes stand, odd ones the whole block; a
        // third of the rounds is cut short as well.
        for(int byte = 0; byte < 4; byte++)
            damaged[random() % (i % 2 ? damaged.size() : 20)] = static_cast<uint8_t>(random());
        damaged.resize(i % 3 ? size : random() % size);
        CTheScripts::LoadAllScripts(damaged.data(), static_cast<uint32_t>(damaged.size()));
        // A block that was taken in spite of its damage must also be able to run.
        CTheScripts::Process();
    }
    std::vector<uint8_t> tooMany = good;
    EXPECT_TRUE(CTheScripts::LoadAllScripts(tooMany.data(), size));
    // Offset 1600 holds the number of threads. Behind it three threads of 136 bytes fill the block
    // to 2012; a fourth would need 136 more.
    tooMany[8 + 4 + 1000 + 4 + 584] = 4;
    EXPECT_FALSE(CTheScripts::LoadAllScripts(tooMany.data(), size));
    EXPECT_EQ(CScriptWorld::CountActive(), 3); // as before
    world.ExpectReports(kx7_assertCount() - before);
}

// Each command alone, on operands that name nothing: it ends where the next one begins, done or not.
TEST(Script, EveryCommandTakesItsOperands) {
    CScriptWorld world("NOP");
    const int before = kx7_assertCount();
    int numOpen = 0, numDone = 0;
    for(const ScriptCommand &command : scriptCommands) {
        std::string text = "global g\nRETURN\n"; // so that 0 is no place to go on
        text += command.name;
        const std::string operands = command.operands;
        // Left out are commands that go on elsewhere or end the thread, for they do not stop at
        // the next command.
        const bool leaves = operands.starts_with('j') || command.number == 78 || command.number == 81 ||
                            command.number == 1047 || command.number == 1113;
        if(leaves)
            continue;
        bool isOutput = false;
        // The letters give the kinds of the operands. Behind '>' come results, which go to @2; '?'
        // marks a question and takes no operand. A letter that is not in the map makes at() throw,
        // and the test fails.
        for(char kind : operands) {
            const std::map<char, const char *> values = { { 'i', " -1" },   { 'f', " 1.5" }, { 'm', " -300" },
                                                          { 'k', " NONE" }, { 'v', " 1" },   { 'G', " $g" },
                                                          { 'L', " @1" } };
            isOutput |= kind == '>';
            if(kind != '>' && kind != '?')
                text += isOutput ? " @2" : values.at(kind);
        }
        world.Load(text + "\nNOP\n");
        // NOP takes two bytes, so this is where it begins.
        const uint32_t end = CTheScripts::MainScriptSize - 2;
        world.main->m_nIp = 12 + 12 + 24 + 20 + 2; // behind the three segments and the RETURN
        const eScriptResult result = world.main->ProcessOneCommand();
        EXPECT_EQ(world.main->m_nIp, end) << command.name;
        EXPECT_EQ(result, command.number == 1 ? SCRIPT_YIELD : SCRIPT_CONTINUE) << command.name;
        (CTheScripts::HasFunction(command) ? numDone : numOpen)++;
    }
    printf("%d script commands are done, %d are open\n", numDone, numOpen);
    world.ExpectReports(kx7_assertCount() - before);
}

// Whoever reads a report finds the command by its words and by its place.
TEST(Script, ReportsSayWhoIsMissingAndWhere) {
    // In five rows 77 is the handle of nobody, and player 0 has no ped in this world, so the check
    // named in the last column fails once. FF 07 is a command number with the low byte first,
    // 0x07FF, which no command has.
    const struct {
        const char *text, *file, *function, *expression;
    } cases[] = {
        { "CAR_SET_IDLE 77", "Script", "ProcessCommands100To199", "car" },
        { "SET_CHAR_HEADING 77 10.0", "Script2", "ProcessCommands300To399", "pPed" },
        { "LOCATE_CAR_2D 77 0.0 0.0 1.0 1.0 0", "Script5", "LocateCarCommand", "pVehicle" },
        { "CHAR_LOOK_AT_PLAYER_ALWAYS 77 0", "Script3", "ProcessCommands500To599", "pSourcePed" },
        { "IS_PLAYER_IN_CONTROL_OR_DRIVING 0", "Script6", "ProcessCommands1000To1099", "pPlayerPed" },
        { "CLOSE_ALL_CAR_DOORS 77", "Script7", "ProcessCommands1200To1299", "pCar&& pCar->IsCar()" },
        { "bytes 01 00 09", "Script", "CollectParameters", "0" }, // WAIT, and no such operand
        { "bytes FF 07", "Script", "ProcessOneCommand", "0" },
    };
    for(const auto &test : cases) {
        CScriptWorld world(std::string(test.text) + "\nend: WAIT 1000\nGOTO end\n");
        testing::internal::CaptureStdout();
        world.Run(0.02f);
        const std::string output = testing::internal::GetCapturedStdout();
        world.ExpectReports(1);
        // The line break is part of what is searched for, so Script is not found in Script2.
        for(const std::string &line :
            { "File: src/control/" + std::string(test.file), "Function: " + std::string(test.function),
              "Expression: " + std::string(test.expression) })
            EXPECT_NE(output.find(line + "\n"), std::string::npos) << test.text << ": " << line << "\n" << output;
    }
}

// As long as there are commands without a function.
TEST(Script, OpenCommandsAnswerNothingAndSaySo) {
    for(const ScriptCommand &command : scriptCommands) {
        const bool asksForHandle = std::string(command.operands) == "i>h";
        if(!asksForHandle || CTheScripts::HasFunction(command))
            continue;
        CScriptWorld world("global answer\n" + std::string(command.name) + " 0 $answer\nend: WAIT 0\nGOTO end\n");
        const uint32_t before = CTheScripts::OpenCommandsExecuted;
        world.Run(0.02f);
        EXPECT_EQ(world.Global(0).i, -1) << command.name;
        EXPECT_EQ(CTheScripts::OpenCommandsExecuted, before + 1);
    }
}

TEST(Script, DamagedScriptEndsItselfAndNeverTheGame) {
    // Among them are jumps far outside, a script that runs off its end, a GOSUB that fills the
    // stack because it calls itself, and a RETURN with nothing on the stack. The thread has to end
    // in each case; the number says how many reports go with it.
    const struct {
        const char *text;
        int reports;
    } cases[] = {
        { "GOTO 200000", 0 },
        { "GOTO -35000", 0 },
        { "GOTO -2147483648", 0 },
        { "NOP", 0 },
        { "a: GOSUB a", 1 },
        { "RETURN", 1 },
        { "a: bytes FF 07\nGOTO a", 1 },
        { "START_NEW_SCRIPT -5 1\nTERMINATE_THIS_SCRIPT", 1 },
    };
    for(const auto &test : cases) {
        CScriptWorld world(test.text);
        world.ExpectReports(test.reports);
        world.Run(1.0f);
        EXPECT_EQ(world.CountActive(), 0) << test.text;
    }

    CScriptWorld world("a: GOTO a"); // without a wait it would hold the game for ever
    world.Run(0.02f);
    EXPECT_EQ(world.CountActive(), 0);

    std::mt19937 random(11);
    const int before = kx7_assertCount();
    for(int round = 0; round < 300; round++) {
        // Three bytes in four are 0 to 6, so the noise holds many low command and operand numbers
        // and gets further than evenly random bytes would.
        std::vector<uint8_t> script(2000);
        for(uint8_t &byte : script)
            byte = static_cast<uint8_t>(random() % 4 ? random() % 7 : random());
        script[3] = static_cast<uint8_t>(random()); // a small variable space
        // Bytes 3 to 6 are the target of the opening GOTO, low byte first, so it stays below 256.
        script[4] = script[5] = script[6] = 0;
        world.Load(script);
        world.Run(0.1f);
    }
    world.folder.Write("data/main.scm", "");
    CTheScripts::Init();
    CTheScripts::StartTestScript();
    world.Run(0.02f);
    EXPECT_EQ(world.CountActive(), 0);
    world.ExpectReports(kx7_assertCount() - before);
}

// The keys that choose them steer too, and are held as a game starts.
TEST(Script, WithoutTheOtherScriptsTheStoryRuns) {
    CScriptWorld world("global value\n$value = 1\nend: WAIT 100\nGOTO end\n");
    // Asks for script 2, which this world does not have, so the main script must run and the
    // choice go back to 0.
    CTheScripts::ScriptToLoad = 2;
    CTheScripts::Init();
    CTheScripts::StartTestScript();
    world.Run(0.1f);
    EXPECT_EQ(world.Global(0).i, 1);
    EXPECT_EQ(CTheScripts::ScriptToLoad, 0);
}

// What authors try first: the next mission is launched by the one that is about to end.
TEST(Script, AMissionThatIsLaunchedByAnotherBeginsAtItsEnd) {
    // After 0.3 seconds first is still waiting and trail is 0. Then it ends with trail at 1, and
    // second makes 1 * 10 + 2 = 12. Had second begun at once, trail would be 2 and later 3.
    CScriptWorld world("global trail\n"
                       "LOAD_AND_LAUNCH_MISSION first\n"
                       "end: WAIT 100\nGOTO end\n"
                       "mission first\nLOAD_AND_LAUNCH_MISSION second\nWAIT 500\n$trail += 1\nTERMINATE_THIS_SCRIPT\n"
                       "mission second\n$trail *= 10\n$trail += 2\nloop: WAIT 0\nGOTO loop\n");
    world.Run(0.3f);
    EXPECT_EQ(world.Global(0).i, 0);
    EXPECT_EQ(world.CountActive(), 2);
    world.Run(0.4f);
    EXPECT_EQ(world.Global(0).i, 12);
    EXPECT_EQ(world.CountActive(), 2);
}

TEST(Script, MissionRunsInItsOwnSpaceAndFails) {
    CScriptWorld world("global on_mission\n"
                       "global went\n"
                       "DECLARE_MISSION_FLAG $on_mission\n"
                       "LOAD_AND_LAUNCH_MISSION job\n"
                       "end: WAIT 100\nGOTO end\n"
                       "mission other\nNOP\n"
                       "mission job\n"
                       "SCRIPT_NAME job\n"
                       "SET_GLOBAL_INT $on_mission 1\n"
                       "GOSUB play\n"
                       "SET_GLOBAL_INT $on_mission 0\n"
                       "ADD_INT_TO_GLOBAL $went 1\n"
                       "TERMINATE_THIS_SCRIPT\n"
                       "play: WAIT 0\nADD_INT_TO_GLOBAL $went 100\nGOTO play\n");
    world.Run(0.06f); // started, first turn, first round
    EXPECT_TRUE(CTheScripts::bAlreadyRunningAMissionScript);
    EXPECT_TRUE(CTheScripts::IsPlayerOnAMission());
    EXPECT_EQ(world.Global(1).i, 100);

    CTheScripts::FailCurrentMission = 2; // the next frame pops the mission back to behind its call
    world.Run(0.02f);
    // Failing drops the endless loop in play, but the lines behind the GOSUB still run: the
    // mission flag is cleared and 100 + 1 = 101.
    EXPECT_EQ(world.Global(1).i, 101);
    EXPECT_FALSE(CTheScripts::bAlreadyRunningAMissionScript);
    EXPECT_FALSE(CTheScripts::IsPlayerOnAMission());
    // There are two missions, 0 and 1.
    EXPECT_FALSE(CTheScripts::LoadMission(2));
    EXPECT_FALSE(CTheScripts::LoadMission(-1));
}

TEST(Script, EndedByNameItHasNoMoreTurn) {
    CScriptWorld world("global turns\n"
                       "START_NEW_SCRIPT worker\nSTART_NEW_SCRIPT worker\n"
                       "WAIT 90\n"
                       "SCRIPT_NAME WORKER\n"
                       "TERMINATE_ALL_SCRIPTS_NAMED WORKER\n"
                       "SET_GLOBAL_INT $turns 1000\n" // never reached: the name is its own too
                       "worker: SCRIPT_NAME Worker\n"
                       "loop: ADD_INT_TO_GLOBAL $turns 1\nWAIT 0\nGOTO loop\n");
    world.Run(1.0f);
    EXPECT_EQ(world.CountActive(), 0);
    // The WAIT 90 runs out in the sixth frame of 20 ms, and both workers have counted in that
    // frame before they are ended.
    EXPECT_EQ(world.Global(0).i, 2 * 5); // frames 2 to 6: the newest threads have their turn first
}

TEST(Script, StandsStillWhileAReplayPlays) {
    CScriptWorld world("global a\nloop: ADD_INT_TO_GLOBAL $a 1\nWAIT 0\nGOTO loop\n");
    CReplay::Mode = MODE_PLAYBACK;
    world.Run(1.0f);
    CReplay::Mode = MODE_RECORD;
    world.Run(0.1f);
    EXPECT_EQ(world.Global(0).i, 5);
}

TEST(Script, TraceTellsEachCommandWithItsValues) {
    CScriptWorld world("global a = 7\n"
                       "SCRIPT_NAME MAIN\n"
                       "SET_LOCAL_FLOAT @3 2.5\n"
                       "GOSUB add\n"
                       "not IS_GLOBAL_INT_GREATER_THAN_INT $a 300\n"
                       "end: WAIT 1000\nGOTO end\n"
                       "add: ADD_INT_TO_GLOBAL $a -2\nADD_FLOAT_TO_LOCAL @3 0.5\nRETURN\n");
    // Static, so that the lambda below can reach it without a capture; it is cleared because it
    // would outlive a repeated run.
    static std::vector<std::string> trace;
    trace.clear();
    // Called before the command runs, so the values shown are the old ones: @3 is still 0 when it
    // gets 2.5, and $8 is 5 after 7 - 2.
    CTheScripts::BeforeCommand = [](const CRunningScript &script) {
        trace.push_back(script.DescribeCommand(script.m_nIp));
    };
    world.Run(0.02f);
    CTheScripts::BeforeCommand = nullptr;
    // Counted back from the end: 2 bytes of RETURN and 17 of the two additions before it.
    const uint32_t add = CTheScripts::MainScriptSize - 2 - 7 - 10;
    const std::vector<std::string> expected = {
        "GOTO 12", // over the variables, the objects and the missions
        "GOTO 48",
        "GOTO 68",
        "SCRIPT_NAME MAIN",
        "SET_LOCAL_FLOAT @3=0 2.5",
        "GOSUB " + std::to_string(add),
        "ADD_INT_TO_GLOBAL $8=7 -2",
        "ADD_FLOAT_TO_LOCAL @3=2.5 0.5",
        "RETURN",
        "not IS_GLOBAL_INT_GREATER_THAN_INT $8=5 300",
        "WAIT 1000",
    };
    EXPECT_EQ(trace, expected);
}

TEST(Script, FileNamesStayInTheirFolder) {
    for(const char *name : { "../a", "a/b", "a\\b", "c:x", "..", "" })
        EXPECT_FALSE(CTextKey(name).IsFileName()) << name;
    EXPECT_TRUE(CTextKey("mob_01a").IsFileName());

    // The slash is written as the escape \x2F in the script text, so the name comes out as ../a
    // and is refused with one report. The audio still counts as loaded, so a script that waits for
    // it is not held for ever.
    CScriptWorld world("global loaded\nLOAD_MISSION_AUDIO 1 \"..\\x2Fa\"\nHAS_MISSION_AUDIO_LOADED 1\n"
                       "GOTO_IF_FALSE end\nSET_GLOBAL_INT $loaded 1\nend: WAIT 0\nGOTO end\n");
    world.Run(0.02f);
    EXPECT_EQ(world.Global(0).i, 1);
    world.ExpectReports(1);
}
