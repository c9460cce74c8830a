#include "core/debug/VarConsole.h"

#include "core/input/Pad.h"
#include "renderer/hud/Font.h"
#include "renderer/hud/ScreenLayout.h"
#include "text/Text.h"

#include <algorithm>
#include <cinttypes>
#include <cstdio>

CVarConsole VarConsole;

void CVarConsole::Initialise() {
    m_numVariables = 0;
    m_isOpen = false;
    m_selection = m_firstRow = 0;
    m_page = 1;
    SortPages();
}

void CVarConsole::SortPages() { m_numPages = m_numVariables / ROWS_PER_PAGE + 1; }

void CVarConsole::AddEntry(const Entry &entry) {
    for(int32_t i = 0; i < m_numVariables; i++)
        if(m_entries[i].variable == entry.variable)
            return;
    if(m_numVariables < MAX_VARIABLES)
        m_entries[m_numVariables++] = entry;
}

#define ADD_NUMBER(Type, TYPE, field)                                                                                  \
    void CVarConsole::Add(const char *name, Type *variable, Type step, Type min, Type max, bool wrap) {                \
        AddEntry({ name, variable, TYPE, wrap, { .field = step }, { .field = min }, { .field = max } });               \
    }
ADD_NUMBER(int8_t, I8, i)
ADD_NUMBER(int16_t, I16, i)
ADD_NUMBER(int32_t, I32, i)
ADD_NUMBER(int64_t, I64, i)
ADD_NUMBER(uint8_t, U8, u)
ADD_NUMBER(uint16_t, U16, u)
ADD_NUMBER(uint32_t, U32, u)
ADD_NUMBER(uint64_t, U64, u)
ADD_NUMBER(float, FLOAT, f)

void CVarConsole::Add(const char *name, bool *variable, bool wrap) {
    AddEntry({ name, variable, BOOL, wrap, {}, {}, {} });
}
void CVarConsole::Add(const char *name, int8_t *variable, bool wrap) {
    AddEntry({ name, variable, BOOL8, wrap, {}, {}, {} });
}
void CVarConsole::Add(const char *name, int16_t *variable, bool wrap) {
    AddEntry({ name, variable, BOOL16, wrap, {}, {}, {} });
}
void CVarConsole::Add(const char *name, int32_t *variable, bool wrap) {
    AddEntry({ name, variable, BOOL32, wrap, {}, {}, {} });
}
void CVarConsole::Add(const char *name, void (*function)()) {
    AddEntry({ name, reinterpret_cast<void *>(function), FUNCTION, false, {}, {}, {} });
}

void CVarConsole::Remove(const char *name) {
    Entry *const end = m_entries + m_numVariables;
    Entry *const found = std::find_if(m_entries, end, [name](const Entry &entry) { return entry.name == name; });
    if(found == end)
        return;
    std::move(found + 1, end, found);
    m_numVariables--;
    m_selection = std::clamp(m_selection, 0, std::max(m_numVariables - 1, 0));
}

// ---------------------------------------------------------------- changing

template <class Type, class Wide>
static void Step(void *variable, int direction, Wide step, Wide min, Wide max, bool wrap) {
    Type &value = *static_cast<Type *>(variable);
    if(direction < 0)
        value = value < min + step ? static_cast<Type>(wrap ? max : min) : static_cast<Type>(value - step);
    else
        value = value > max - step ? static_cast<Type>(wrap ? min : max) : static_cast<Type>(value + step);
}

template <class Type>
static void Toggle(void *variable) {
    Type &value = *static_cast<Type *>(variable);
    value = !value;
}

void CVarConsole::Modify(int direction) {
    if(m_selection >= m_numVariables)
        return;
    const Entry &e = m_entries[m_selection];
    switch(e.type) {
    case I8: return Step<int8_t>(e.variable, direction, e.step.i, e.min.i, e.max.i, e.wrap);
    case I16: return Step<int16_t>(e.variable, direction, e.step.i, e.min.i, e.max.i, e.wrap);
    case I32: return Step<int32_t>(e.variable, direction, e.step.i, e.min.i, e.max.i, e.wrap);
    case I64: return Step<int64_t>(e.variable, direction, e.step.i, e.min.i, e.max.i, e.wrap);
    case U8: return Step<uint8_t>(e.variable, direction, e.step.u, e.min.u, e.max.u, e.wrap);
    case U16: return Step<uint16_t>(e.variable, direction, e.step.u, e.min.u, e.max.u, e.wrap);
    case U32: return Step<uint32_t>(e.variable, direction, e.step.u, e.min.u, e.max.u, e.wrap);
    case U64: return Step<uint64_t>(e.variable, direction, e.step.u, e.min.u, e.max.u, e.wrap);
    case FLOAT: return Step<float>(e.variable, direction, e.step.f, e.min.f, e.max.f, e.wrap);
    case BOOL: return Toggle<bool>(e.variable);
    case BOOL8: return Toggle<int8_t>(e.variable);
    case BOOL16: return Toggle<int16_t>(e.variable);
    case BOOL32: return Toggle<int32_t>(e.variable);
    case FUNCTION: return reinterpret_cast<void (*)()>(e.variable)();
    }
}

void CVarConsole::ModifyLeft() { Modify(-1); }
void CVarConsole::ModifyRight() { Modify(1); }

// ---------------------------------------------------------------- the second controller

void CVarConsole::SelectPage(int32_t page) {
    m_page = std::clamp(page, 1, m_numPages);
    m_firstRow = (m_page - 1) * ROWS_PER_PAGE;
}

void CVarConsole::Input() {
    const CPad &pad = *CPad::GetPad(1);
    const auto isPressed = [&pad](int16_t CControllerState::*button) {
        return pad.NewState.*button && !(pad.OldState.*button);
    };
    const auto isPushed = [&pad](int16_t CControllerState::*axis, int direction) {
        const int THRESHOLD = 15;
        return pad.NewState.*axis * direction > THRESHOLD && pad.OldState.*axis * direction <= THRESHOLD;
    };
    if(isPressed(&CControllerState::DPadDown) || isPushed(&CControllerState::LeftStickY, 1))
        m_selection = std::max(std::min(m_selection + 1, m_numVariables - 1), 0);
    if(isPressed(&CControllerState::DPadUp) || isPushed(&CControllerState::LeftStickY, -1))
        m_selection = std::max(m_selection - 1, 0);
    SelectPage(m_selection / ROWS_PER_PAGE + 1);

    const bool isLeft = isPressed(&CControllerState::DPadLeft) || isPushed(&CControllerState::LeftStickX, -1);
    const bool isRight = isPressed(&CControllerState::DPadRight) || isPushed(&CControllerState::LeftStickX, 1);
    if(pad.NewState.Square || isLeft)
        ModifyLeft();
    if(pad.NewState.Triangle || isRight)
        ModifyRight();

    if(isPressed(&CControllerState::LeftShoulder2) && m_page > 1) {
        SelectPage(m_page - 1);
        m_selection = m_firstRow;
    }
    if(isPressed(&CControllerState::RightShoulder2) && m_page * ROWS_PER_PAGE < m_numVariables) {
        SelectPage(m_page + 1);
        m_selection = m_firstRow;
    }
    if(isPressed(&CControllerState::LeftShoulder1) && isPressed(&CControllerState::RightShoulder1))
        Exit();
}

void CVarConsole::Process() {
    Input();
    SortPages();
    Display();
}

void CVarConsole::Check() {
    if(m_isOpen)
        return Process();
    const CPad &pad = *CPad::GetPad(1);
    if(pad.NewState.LeftShoulder1 && !pad.OldState.LeftShoulder1 && pad.NewState.RightShoulder1 &&
       !pad.OldState.RightShoulder1)
        Enter();
}

// ---------------------------------------------------------------- the list

void CVarConsole::Describe(const Entry &e, int number, char *out, int size) const {
    const auto truth = [](bool value) { return value ? "TRUE" : "FALSE"; };
    switch(e.type) {
    case I8: snprintf(out, size, "(%d) %s:I8:%d", number, e.name, *static_cast<int8_t *>(e.variable)); break;
    case I16: snprintf(out, size, "(%d) %s:I16:%d", number, e.name, *static_cast<int16_t *>(e.variable)); break;
    case I32: snprintf(out, size, "(%d) %s:I32:%d", number, e.name, *static_cast<int32_t *>(e.variable)); break;
    case I64: snprintf(out, size, "(%d) %s:I64:%" PRId64, number, e.name, *static_cast<int64_t *>(e.variable)); break;
    case U8: snprintf(out, size, "(%d) %s:U8:%d", number, e.name, *static_cast<uint8_t *>(e.variable)); break;
    case U16: snprintf(out, size, "(%d) %s:U6:%d", number, e.name, *static_cast<uint16_t *>(e.variable)); break;
    case U32: snprintf(out, size, "(%d) %s:U32:%u", number, e.name, *static_cast<uint32_t *>(e.variable)); break;
    case U64: snprintf(out, size, "(%d) %s:U64:%" PRIu64, number, e.name, *static_cast<uint64_t *>(e.variable)); break;
    case FLOAT: snprintf(out, size, "(%d) %s:F:%f", number, e.name, double(*static_cast<float *>(e.variable))); break;
    case BOOL:
        snprintf(out, size, *static_cast<bool *>(e.variable) ? "(%d) %s:B:TRUE" : "(%d) %s:B : FALSE", number, e.name);
        break;
    case BOOL8: snprintf(out, size, "(%d) %s:B8:%s", number, e.name, truth(*static_cast<int8_t *>(e.variable))); break;
    case BOOL16:
        snprintf(out, size, "(%d) %s:B16:%s", number, e.name, truth(*static_cast<int16_t *>(e.variable)));
        break;
    case BOOL32:
        snprintf(out, size, "(%d) %s:B32:%s", number, e.name, truth(*static_cast<int32_t *>(e.variable)));
        break;
    case FUNCTION: snprintf(out, size, "(%d) %s:FUNCTION:call this function?", number, e.name); break;
    }
}

static void Print(const char *text, float x, float y) {
    wchar wide[128];
    AsciiToUnicode(text, wide);
    CFont::PrintString(ScreenX(x), ScreenY(y), wide);
}

void CVarConsole::Display() {
    CFont::SetPropOn();
    CFont::SetBackgroundOff();
    CFont::SetBackgroundColor(CRGBA(128, 128, 128, 128));
    CFont::SetFontStyle(1);
    CFont::SetScale(ScreenX(0.5f), ScreenY(0.6f));
    CFont::SetColor(CRGBA(200, 200, 200, 255));
    CFont::SetDropColor(CRGBA(0, 0, 0, 255));
    CFont::SetDropShadowPosition(2);
    CFont::SetWrapx(RsGlobal.width);

    char text[128];
    snprintf(text, sizeof(text), "PAGE %d", m_page);
    CFont::SetRightJustifyOn();
    Print(text, 310.0f, 30.0f);
    CFont::SetRightJustifyOff();
    const int32_t end = std::min(m_firstRow + ROWS_PER_PAGE, m_numVariables);
    for(int32_t i = m_firstRow; i < end; i++) {
        if(i == m_selection)
            CFont::SetBackgroundOn();
        Describe(m_entries[i], i + 1, text, sizeof(text));
        Print(text, 30.0f, 45.0f + 12.0f * (i - m_firstRow));
        CFont::SetBackgroundOff();
    }
    CFont::SetDropShadowPosition(0);
}
