#pragma once

#include "core/math/Vector2D.h"
#include "window/Gamepad.h"

#include <cstdint>

class CAutomobile;
class CEntity;
class CPlayerPed;
class CVehicle;

// How an input script gets the player somewhere: through the streets at the wheel, straight over water and in the air,
// along the pavements on foot. It answers with the moves of a game controller, so that all goes through a player's own
// hands, and takes as long as it takes somebody who knows the town.
class CScriptedWay {
public:
    void SetOut() { *this = CScriptedWay(); } // from wherever he is now

    void SetHurry(int speed) { m_fastest = static_cast<uint8_t>(speed); } // m/s, on streets

    // Once a frame. He stops there; a marked vehicle he gets into when nobody drives it, else he follows it. Beside
    // somebody who waits he stops a few metres away. With a fire engine he puts out what burns there.
    void Follow(const CVector &place, const CEntity *marked, platform::GamepadState &pad);

    // On foot: he turns to whoever is next to kill him, aims and uses what he holds.
    static void Fight(platform::GamepadState &pad);

private:
    void Drive(CVehicle &vehicle, const CVector &place, float reach, platform::GamepadState &pad);
    void PutOut(CAutomobile &engine, const CVector &fire, platform::GamepadState &pad);
    static void KeepOff(const CVehicle &vehicle, const CVehicle &other, platform::GamepadState &pad);
    void Fly(const CVehicle &vehicle, const CVector &place, platform::GamepadState &pad) const;
    void Walk(const CPlayerPed &player, const CVector &place, const CEntity *marked, platform::GamepadState &pad);
    void FindStreets(CVehicle &vehicle, const CVector &place);
    void FindPavements(const CVector &from, const CVector &place);
    bool IsStuck(const CVector &from, bool wantsToMove, uint32_t patience);

    static constexpr int MAX_STEPS = 200;
    int m_steps[MAX_STEPS]; // pavement nodes on his way
    int16_t m_numSteps = 0, m_nextStep = 0;
    CVector m_goal = { 0.0f, 0.0f, -1000.0f }; // what the way was looked for
    CVector2D m_streetExit = { 0.0f, 0.0f };   // from here on straight: piers and yards have no streets
    static constexpr uint8_t USUAL_PACE = 20;  // m/s
    uint8_t m_fastest = USUAL_PACE;            // above that he flees, or hunts
    const CVehicle *m_vehicle = nullptr;       // he sat in it then; never followed, it may be gone
    bool m_swerves = true;                     // for other cars
    CVector m_lastPlace = { 0.0f, 0.0f, -1000.0f };
    uint32_t m_lastMoveTime = 0; // ms
    uint32_t m_wayOutEndTime = 0;
    float m_wayOutSide = 1.0f;
};
