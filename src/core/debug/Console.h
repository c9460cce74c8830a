#pragma once

#include "core/files/WideChar.h"

#include <cstdint>

// The last lines that the game told its developers, at the top of the screen for 20 seconds each.
class CConsole {
public:
    void AddLine(const char *text, uint8_t r, uint8_t g, uint8_t b); // a long one becomes several
    void AddOneLine(const char *text, uint8_t r, uint8_t g, uint8_t b);
    void Display(); // once a frame

private:
    static const int NUM_LINES = 8; // a ring
    static const int LINE_LENGTH = 40;

    uint8_t m_numLines = 0;
    uint8_t m_first = 0;
    wchar m_lines[NUM_LINES][LINE_LENGTH] = {};
    uint32_t m_times[NUM_LINES] = {}; // ms
    uint8_t m_red[NUM_LINES] = {}, m_green[NUM_LINES] = {}, m_blue[NUM_LINES] = {};
};
extern CConsole TheConsole;

void cprintf(const char *format, ...) __attribute__((format(printf, 1, 2)));
