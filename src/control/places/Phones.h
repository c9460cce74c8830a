#pragma once

#include "core/files/WideChar.h"
#include "core/math/Vector.h"

#include <cstdint>

class CBuilding;

const int NUM_PHONES = 50;

enum ePhoneState : int32_t {
    PHONE_STATE_FREE,
    PHONE_STATE_USED_BY_PED,
    PHONE_STATE_SCRIPTED = 3, // a mission has it and says nothing yet
    PHONE_STATE_MESSAGE_ONCE,
    PHONE_STATE_MESSAGE_REPEATED,
    PHONE_STATE_REPEATED_DUE,
    PHONE_STATE_SHOWN_ONCE,
    PHONE_STATE_SHOWN_REPEATED, // waits for the next time
    PHONE_STATE_RINGS           // and cannot be answered
};

class CPhone {
public:
    CVector m_vecPos = { 0.0f, 0.0f, 0.0f };
    const wchar *m_apMessages[6] = {}; // lines; without a first one there is no message
    uint32_t m_nRepeatTime = 0;        // ms: last shown
    CBuilding *m_pEntity = nullptr;
    ePhoneState m_nState = PHONE_STATE_FREE;
    bool m_bVisible = false; // the camera is near
};

// The phone booths of the city. The first ones belong to missions, which let them ring.
class CPhoneInfo {
public:
    int32_t m_nMax = 0;
    int32_t m_nScriptPhonesMax = 0;
    CPhone m_aPhones[NUM_PHONES];

    void Initialise(); // finds them on the map
    void Shutdown();
    void Update(); // once a frame

    int GrabPhone(float x, float y); // for a mission; -1 when none is near
    void SetPhoneMessage_JustOnce(int phone, const wchar *m1, const wchar *m2, const wchar *m3, const wchar *m4,
                                  const wchar *m5, const wchar *m6);
    void SetPhoneMessage_Repeatedly(int phone, const wchar *m1, const wchar *m2, const wchar *m3, const wchar *m4,
                                    const wchar *m5, const wchar *m6);
    bool HasMessageBeenDisplayed(int phone);
    bool IsMessageBeingDisplayed(int phone);

    int FindNearestFreePhone(const CVector *position); // -1 for none
    bool PhoneAtThisPosition(CVector position);

    void Save(uint8_t *buffer, uint32_t *size);
    void Load(uint8_t *buffer, uint32_t size);
};

extern CPhoneInfo gPhoneInfo;
