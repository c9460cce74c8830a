// A low car that lifts its corners, and hops. Only the lines along which its springs look for the road move: the
// springs do the rest.

#include "audio/RzAudio.h"
#include "audio/Sounds.h"
#include "collision/ColModel.h"
#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "core/player/PlayerInfo.h"
#include "modelinfo/VehicleModelInfo.h"
#include "vehicles/cars/Automobile.h"

#include <algorithm>

static const float LIFT = 0.2f;                   // m: of a corner that is all the way up
static const float LEAN = 0.8f;                   // part of it that the stick can ask for
static const uint16_t LOWERED = 0, RAISED = 20;   // m_hydraulicState; it counts down between them
static const uint16_t HOPS = 100, HOP_ENDS = 106; // frames of 1/30 s

// Cars of a model share its lines. This one gets a copy of its own for as long as the player drives it.
bool CAutomobile::HoldOwnSprings() {
    CPlayerInfo &player = FindPlayerInfo();
    const bool isPlayers = m_entityStatus == STATUS_PLAYER && this == FindPlayerVehicle();
    if(isPlayers == bUsesPlayerColModel)
        return isPlayers;
    if(isPlayers) {
        if(player.m_pMarkedVehicle)
            player.m_pMarkedVehicle->bUsesPlayerColModel = false;
        player.m_ColModel = *GetColModel();
    }
    SetReference(player.m_pMarkedVehicle, isPlayers ? this : nullptr);
    bUsesPlayerColModel = isPlayers;
    m_hydraulicState = LOWERED;
    m_hydraulicHeight = 0.0f;
    return isPlayers;
}

// 0 down, 1 up. The road stays where it is: a spring whose line moves down is pressed together, and pushes.
void CAutomobile::SetCorner(int wheel, float height) {
    CColLine &line = GetSpringModel()->lines[wheel];
    CVector hub;
    GetVehicleModelInfo().GetWheelPosn(wheel, hub);
    const float top = hub.z + pHandling->m_fSuspensionUpper - LIFT * height, change = top - line.p0.z;
    line.p0.z += change;
    line.p1.z += change;
    float &ratio = m_suspensionRatio[wheel];
    if(ratio < 1.0f)
        ratio = std::clamp(ratio + change / m_suspensionLineLength[wheel], 0.0f, 1.0f);
}

float CAutomobile::GetCorner(int wheel) {
    CVector hub;
    GetVehicleModelInfo().GetWheelPosn(wheel, hub);
    return (hub.z + pHandling->m_fSuspensionUpper - GetSpringModel()->lines[wheel].p0.z) / LIFT;
}

void CAutomobile::HydraulicControl() {
    const CPad &pad = *CPad::GetPad(0);
    if(!HoldOwnSprings() || FindPlayerInfo().m_nRestartState != RESTART_STATE_PLAYING)
        return;
    const auto play = [this](uint16_t sound) { RzAudio.PlayOneShot(m_audioEntityId, sound, 0.0f); };

    if(pad.HornJustDown() && m_hydraulicState < HOPS) {
        m_hydraulicState = HOPS;
        for(int i = 0; i < NUM_CAR_WHEELS; i++)
            SetCorner(i, 1.0f);
        play(SOUND_HYDRAULICS_DOWN);
    }
    if(m_hydraulicState >= HOPS) {
        m_hydraulicState = static_cast<uint16_t>(m_hydraulicState + CTimer::GetEffectFrames());
        if(m_hydraulicState < HOP_ENDS)
            return;
        m_hydraulicState = RAISED;
    }

    // Pulled back, the stick lifts the front; to the right, the right side.
    const float AXIS = 128.0f, SPEED = 0.06f, UP = 0.75f, DOWN = 0.25f; // parts of the way, the speed in a step
    const float front = pad.GetCarGunUpDown() / AXIS, right = pad.GetCarGunLeftRight() / AXIS;
    m_hydraulicHeight = 0.0f;
    for(int i = 0; i < NUM_CAR_WHEELS; i++) {
        const float wanted =
            std::clamp((IsFrontWheel(i) ? front : -front) + (IsRightWheel(i) ? right : -right), 0.0f, 1.0f) * LEAN;
        const float before = GetCorner(i), most = SPEED * CTimer::ms_fTimeStep;
        const float height = before + std::clamp(wanted - before, -most, most);
        SetCorner(i, height);
        if(before <= UP && height > UP)
            play(SOUND_HYDRAULICS_UP);
        else if(before >= DOWN && height < DOWN)
            play(SOUND_HYDRAULICS_DOWN);
        m_hydraulicHeight = std::max(m_hydraulicHeight, height);
    }
    if(m_hydraulicHeight > 0.2f) {
        if(m_hydraulicState == LOWERED)
            play(SOUND_HYDRAULICS_UP);
        m_hydraulicState = RAISED;
    } else if(m_hydraulicState != LOWERED && m_hydraulicHeight < 0.1f) {
        m_hydraulicState -= std::min<uint32_t>(m_hydraulicState, CTimer::GetEffectFrames());
        if(m_hydraulicState == LOWERED)
            play(SOUND_HYDRAULICS_DOWN);
    }
}
