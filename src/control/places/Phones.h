#pragma once

#include "core/files/WideChar.h"
#include "core/math/Vector.h"

#include <cstdint>

class CAnimBlendAssociation;
class CBuilding;

const int NUM_PHONES = 50;
const int NUM_PHONE_LINES = 6;
const int PHONE_LINE_SIZE = 256; // with the terminator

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
    wchar m_aLines[NUM_PHONE_LINES][PHONE_LINE_SIZE] = {}; // copies: the texts may be loaded anew meanwhile
    uint32_t RepeatTime = 0;                               // ms: last shown
    CBuilding *m_pEntity = nullptr;
    ePhoneState m_nState = PHONE_STATE_FREE;
    bool m_bVisible = false; // the camera is near
};

// The phone booths of the city. The first ones belong to missions, which let them ring. Who walks up to one that rings
// picks it up, and listens until all its lines were shown.
class CPhoneInfo {
public:
    int32_t m_nMax = 0;
    int32_t m_nScriptPhonesMax = 0;
    CPhone m_aPhones[NUM_PHONES];

    void Initialise(); // finds them on the map
    void Shutdown();
    void Update(); // once a frame

    int GrabPhone(float x, float y); // for a mission; -1 when none is near
    // A number outside the table does nothing and answers no. Without a first line there is no message.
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

private:
    void SetMessage(int phone, ePhoneState state, const wchar *const (&lines)[NUM_PHONE_LINES]);
    void EndCall();
    void ProcessVisible(CPhone &phone);
    void Ring(CPhone &phone);
    void LetPlayerAnswer(CPhone &phone);
    void GiveControlsBack();
    static void PhonePickUpCB(CAnimBlendAssociation *anim, void *phone);
    static void PhonePutDownCB(CAnimBlendAssociation *anim, void *ped);
};

extern CPhoneInfo gPhoneInfo;
