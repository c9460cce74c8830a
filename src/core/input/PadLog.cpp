#include "core/input/PadLog.h"

#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "extras/debugmenu/debugmenu.h"

#include <cstdio>
#include <string>

bool CPadLog::ms_bOn;

void CPadLog::Initialise() { DebugMenuAddVarBool("Debug", "Log the pad", &ms_bOn, nullptr); }

static const struct {
    const char *name;
    int16_t CControllerState::*field;
} fields[] = {
    { "LeftStickX", &CControllerState::LeftStickX },
    { "LeftStickY", &CControllerState::LeftStickY },
    { "RightStickX", &CControllerState::RightStickX },
    { "RightStickY", &CControllerState::RightStickY },
    { "LeftShoulder1", &CControllerState::LeftShoulder1 },
    { "LeftShoulder2", &CControllerState::LeftShoulder2 },
    { "RightShoulder1", &CControllerState::RightShoulder1 },
    { "RightShoulder2", &CControllerState::RightShoulder2 },
    { "DPadUp", &CControllerState::DPadUp },
    { "DPadDown", &CControllerState::DPadDown },
    { "DPadLeft", &CControllerState::DPadLeft },
    { "DPadRight", &CControllerState::DPadRight },
    { "Start", &CControllerState::Start },
    { "Select", &CControllerState::Select },
    { "Square", &CControllerState::Square },
    { "Triangle", &CControllerState::Triangle },
    { "Cross", &CControllerState::Cross },
    { "Circle", &CControllerState::Circle },
    { "LeftShock", &CControllerState::LeftShock },
    { "RightShock", &CControllerState::RightShock },
    { "NetworkTalk", &CControllerState::NetworkTalk },
};

// Steering is left out: asking it moves its delay line.
static const struct {
    const char *name;
    int (*ask)(const CPad &pad);
} queries[] = {
#define QUERY(name)                                                                                                    \
    {                                                                                                                  \
#name, [](const CPad &pad) -> int { return pad.name(); }                                                       \
    }
    QUERY(GetPedWalkLeftRight),
    QUERY(GetPedWalkUpDown),
    QUERY(GetCarGunLeftRight),
    QUERY(GetCarGunUpDown),
    QUERY(GetLookLeft),
    QUERY(GetLookRight),
    QUERY(GetLookBehindForCar),
    QUERY(GetLookBehindForPed),
    QUERY(GetHorn),
    QUERY(GetCarGunFired),
    QUERY(GetHandBrake),
    QUERY(GetBrake),
    QUERY(GetAccelerate),
    QUERY(GetExitVehicle),
    QUERY(ExitVehicleJustDown),
    QUERY(GetWeapon),
    QUERY(WeaponJustDown),
    QUERY(CycleCameraModeJustDown),
    QUERY(ChangeStationJustDown),
    QUERY(CycleWeaponLeftJustDown),
    QUERY(CycleWeaponRightJustDown),
    QUERY(GetTarget),
    QUERY(CollectPickupJustDown),
    QUERY(DuckJustDown),
    QUERY(JumpJustDown),
    QUERY(GetSprint),
    QUERY(SniperModeLookLeftRight),
    QUERY(SniperModeLookUpDown),
    QUERY(LookAroundLeftRight),
    QUERY(LookAroundUpDown),
#undef QUERY
};

void CPadLog::Process() {
    if(!ms_bOn)
        return;
    static std::string last;
    const CPad &pad = *CPad::GetPad(0);
    std::string line = CPad::IsAffectedByController ? "controller:" : "keys:";
    for(const auto &field : fields)
        if(pad.NewState.*field.field)
            line += std::string(" ") + field.name + "=" + std::to_string(pad.NewState.*field.field);
    const CMouseControllerState &mouse = CPad::NewMouseControllerState;
    if(mouse.x != 0.0f || mouse.y != 0.0f)
        line += " mouse=" + std::to_string(int(mouse.x)) + "," + std::to_string(int(mouse.y));
    line += " |";
    for(const auto &query : queries)
        if(const int answer = query.ask(pad))
            line += std::string(" ") + query.name + "=" + std::to_string(answer);
    if(line != last)
        printf("pad 0, frame %u, %s\n", CTimer::GetFrameNumber(), line.c_str());
    last = line;
}
