#include "text/Pager.h"

#include "core/camera/Camera.h"
#include "core/game/Timer.h"
#include "renderer/hud/Hud.h"

#include <algorithm>

void CPager::Init() {
    m_nNumDisplayLetters = 8;
    ClearMessages();
}

void CPager::ClearMessages() { std::fill_n(m_messages, NUM_PAGER_MESSAGES, CPagerMessage{}); }

void CPager::RestartCurrentMessage() {
    CPagerMessage &shown = m_messages[0];
    if(!shown.m_pText)
        return;
    shown.m_nPosition = -m_nNumDisplayLetters - 10;
    shown.m_nNextStep = Now() + shown.m_nSpeed;
}

static bool IsHidden() {
    return TheCamera.m_bWideScreenOn || !CHud::m_Wants_To_Draw_Hud || CHud::m_BigMessage[0][0] ||
           CHud::m_BigMessage[1][0];
}

void CPager::Process() {
    CPagerMessage &shown = m_messages[0];
    if(shown.m_pText && shown.m_nPosition >= shown.m_nLength) {
        std::move(m_messages + 1, m_messages + NUM_PAGER_MESSAGES, m_messages);
        m_messages[NUM_PAGER_MESSAGES - 1] = {};
        if(shown.m_pText)
            CMessages::AddToPreviousBriefArray(shown.m_pText, shown.m_numbers, nullptr);
    }
    Display();
    if(!shown.m_pText)
        return;
    if(IsHidden())
        RestartCurrentMessage();
    else if(Now() > shown.m_nNextStep) {
        shown.m_nPosition++;
        shown.m_nNextStep = Now() + shown.m_nSpeed;
    }
}

void CPager::Display() {
    const CPagerMessage &shown = m_messages[0];
    wchar text[CMessages::STRING_SIZE], window[CMessages::STRING_SIZE] = {};
    CMessages::InsertNumberInString(shown.m_pText, shown.m_numbers, text);
    if(shown.m_pText)
        for(int i = 0; i < m_nNumDisplayLetters; i++) {
            const int at = shown.m_nPosition + i;
            if(at >= shown.m_nLength)
                break;
            window[i] = at < 0 ? u' ' : text[at];
        }
    CHud::SetPagerMessage(window);
}

void CPager::AddMessage(const wchar *text, uint16_t speed, uint16_t priority, uint16_t value) {
    Add(text, {}, speed, priority, value);
}

void CPager::AddMessageWithNumber(const wchar *text, int32_t n1, int32_t n2, int32_t n3, int32_t n4, int32_t n5,
                                  int32_t n6, uint16_t speed, uint16_t priority, uint16_t value) {
    Add(text, { { n1, n2, n3, n4, n5, n6 } }, speed, priority, value);
}

void CPager::Add(const wchar *text, const CMessageNumbers &numbers, uint16_t speed, uint16_t priority, uint16_t value) {
    CPagerMessage *const end = m_messages + NUM_PAGER_MESSAGES;
    CPagerMessage *const place =
        std::find_if(m_messages, end, [=](const CPagerMessage &m) { return !m.m_pText || m.m_nPriority < priority; });
    if(!text || place == end)
        return;
    wchar finished[CMessages::STRING_SIZE];
    CMessages::InsertNumberInString(text, numbers, finished);
    std::move_backward(place, end - 1, end);
    *place = { text,
               speed,
               static_cast<int16_t>(-m_nNumDisplayLetters - 10),
               CMessages::GetWideStringLength(finished),
               priority,
               Now() + speed,
               static_cast<int16_t>(value),
               numbers };
    if(place == m_messages)
        CMessages::AddToPreviousBriefArray(text, numbers, nullptr);
}
