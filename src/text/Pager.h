#pragma once

#include "text/Messages.h"

const int NUM_PAGER_MESSAGES = 8;

struct CPagerMessage {
    const wchar *m_pText; // null for a free place
    uint16_t m_nSpeed;    // ms for each step
    int16_t m_nPosition;  // first character shown; blanks before 0
    uint16_t m_nLength;   // with its numbers
    uint16_t m_nPriority;
    uint32_t m_nNextStep;
    int16_t m_nValue; // the caller's; it decides nothing
    CMessageNumbers m_numbers;
};

// A small window through which texts run, the most important first.
class CPager {
public:
    int16_t m_nNumDisplayLetters;
    CPagerMessage m_messages[NUM_PAGER_MESSAGES];

    void Init();
    void ClearMessages();
    void Process(); // once a frame
    void Display();
    void AddMessage(const wchar *text, uint16_t speed, uint16_t priority, uint16_t value);
    void AddMessageWithNumber(const wchar *text, int32_t n1, int32_t n2, int32_t n3, int32_t n4, int32_t n5, int32_t n6,
                              uint16_t speed, uint16_t priority, uint16_t value);
    void RestartCurrentMessage();

private:
    void Add(const wchar *text, const CMessageNumbers &numbers, uint16_t speed, uint16_t priority, uint16_t value);
};
