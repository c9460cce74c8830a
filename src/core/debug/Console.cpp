#include "core/debug/Console.h"

#include "core/game/Timer.h"
#include "renderer/hud/Font.h"
#include "skel/RsGlobal.h"
#include "text/Text.h"

#include <cstdarg>
#include <cstdio>
#include <cstring>

CConsole TheConsole;

static const uint32_t DISPLAY_TIME = 20000; // ms

void CConsole::AddOneLine(const char *text, uint8_t r, uint8_t g, uint8_t b) {
    const int slot = (m_first + m_numLines) % NUM_LINES;
    char line[LINE_LENGTH];
    snprintf(line, sizeof(line), "%s", text);
    AsciiToUnicode(line, m_lines[slot]);
    m_times[slot] = Now();
    m_red[slot] = r;
    m_green[slot] = g;
    m_blue[slot] = b;
    if(m_numLines + 1 < NUM_LINES)
        m_numLines++;
    else
        m_first = (m_first + 1) % NUM_LINES;
}

void CConsole::AddLine(const char *text, uint8_t r, uint8_t g, uint8_t b) {
    for(; strlen(text) > LINE_LENGTH; text += LINE_LENGTH - 1)
        AddOneLine(text, r, g, b);
    AddOneLine(text, r, g, b);
}

void cprintf(const char *format, ...) {
    char text[256];
    va_list args;
    va_start(args, format);
    vsnprintf(text, sizeof(text), format, args);
    va_end(args);
    TheConsole.AddLine(text, 255, 255, 128);
}

void CConsole::Display() {
    while(m_numLines > 0 && Now() - m_times[m_first] > DISPLAY_TIME) {
        m_first = (m_first + 1) % NUM_LINES;
        m_numLines--;
    }
    CFont::SetPropOn();
    CFont::SetBackgroundOff();
    CFont::SetScale(0.6f, 0.6f);
    CFont::SetJustifyOn();
    CFont::SetFontStyle(1);
    CFont::SetWrapx(RsGlobal.width);
    for(int i = 0; i < m_numLines; i++) {
        const int slot = (m_first + i) % NUM_LINES;
        CFont::SetColor(CRGBA(0, 0, 0, 200));
        CFont::PrintString(31.0f, 11.0f + 12.0f * i, m_lines[slot]);
        CFont::SetColor(CRGBA(m_red[slot], m_green[slot], m_blue[slot], 200));
        CFont::PrintString(30.0f, 10.0f + 12.0f * i, m_lines[slot]);
    }
}
