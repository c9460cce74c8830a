// core/debug: messages, failed checks, consoles.
#pragma once

#include "core/math/Vector.h"

#include <cstdint>

// Reports a failed check on standard output and returns: the program goes on, so the code behind every check must be
// safe by itself. Only the first ten thousand are written. Use KX7_CHECK, which says whether the check held:
//     if(!KX7_CHECK(index < NUM_BLIPS))
//         return;
// Some checks name a file that is no more, such as src/control/Script5: whoever compares reports of different versions
// finds the same fault under the same name.
void kx7_assert(const char *expression, const char *file, unsigned int line, const char *function);

// Number of reports since the start. Tests and unattended runs fail when it is not what they expect.
int kx7_assertCount();

inline bool kx7_check(bool held, const char *expression, const char *file, unsigned int line, const char *function) {
    if(!held)
        kx7_assert(expression, file, line, function);
    return held;
}

#define KX7_CHECK(expression) kx7_check(static_cast<bool>(expression), #expression, __FILE__, __LINE__, __func__)

// Debug print: standard output and the on-screen ring of lines. By convention the format begins "[DBG]: ".
void kx7_debug(const char *format, ...) __attribute__((format(printf, 1, 2)));

// Debug print with its place in the source; for changes of the game state.
void kx7_trace(const char *file, int line, const char *function, const char *format, ...)
    __attribute__((format(printf, 4, 5)));

// From now on standard output and standard error go into a file, and with null back to where they went before. What is
// for the user reaches the terminal too.
bool kx7_writeLog(const char *path);
void kx7_tell(const char *format, ...) __attribute__((format(printf, 1, 2))); // a line for the user

// Something the user can mend: printed, no dialog, no stop.
void kx7_usererror(const char *format, ...) __attribute__((format(printf, 1, 2)));

// Decimal text of a number. The buffer holds 12 characters.
void IntToStr(int32_t value, char *buffer);

// Numbers as one line of the on-screen text, two blanks between them.
void ObrInt(int32_t a);
void ObrInt2(int32_t a, int32_t b);
void ObrInt3(int32_t a, int32_t b, int32_t c);
void ObrInt4(int32_t a, int32_t b, int32_t c, int32_t d);
void ObrInt5(int32_t a, int32_t b, int32_t c, int32_t d, int32_t e);
void ObrInt6(int32_t a, int32_t b, int32_t c, int32_t d, int32_t e, int32_t f);

// What the developer wants to see over the picture: the last lines of text, which stay, and texts and 3D lines that are
// put up anew in each frame. Too many of them in a frame are left out. CDebug draws them: DebugPicture.h.
class CDebugNotes {
public:
    static const int NUM_TEXT_LINES = 15;
    static const int TEXT_LINE_LENGTH = 80;
    static const int MAX_SCREEN_STRINGS = 100;
    static const int MAX_LINES = 100;

    static void DebugInitTextBuffer();
    static void DebugAddText(const char *text);
    static void PrintAt(const char *text, int32_t x, int32_t y); // in character cells
    static void AddLine(const CVector &start, const CVector &end, uint32_t colour1, uint32_t colour2);

    static char ms_aTextBuffer[NUM_TEXT_LINES][TEXT_LINE_LENGTH]; // a ring
    static int16_t ms_nCurrentTextLine;                           // the next to be written, so also the oldest
    static int32_t ms_nScreenStrs;
    static int32_t ms_nLines;

protected:
    struct ScreenStr {
        int32_t x, y;
        char text[256];
    };
    struct Line {
        CVector start, end;
        uint32_t colour1, colour2;
    };
    static ScreenStr ms_aScreenStrs[MAX_SCREEN_STRINGS];
    static Line ms_aLines[MAX_LINES];
};
