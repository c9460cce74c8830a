#include "extras/pictures/Trace.h"

#include "animation/AnimManager.h"
#include "collision/ColModel.h"
#include "collision/ColPoint.h"
#include "collision/ColStore.h"
#include "control/paths/PathFind.h"
#include "control/script/Script.h"
#include "control/traffic/CarAI.h"
#include "control/traffic/CarCtrl.h"
#include "core/camera/Camera.h"
#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "core/world/World.h"
#include "extras/pictures/AutoShot.h"
#include "extras/pictures/StateSum.h"
#include "peds/player/PlayerPed.h"
#include "renderer/hud/Hud.h"
#include "renderer/hud/Radar.h"
#include "text/Messages.h"
#include "text/Text.h"
#include "vehicles/cars/Automobile.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <string>

static const char *const COLUMNS = "ms step steering gas brake handbrake walkx walky "
                                   "x y z heading speed state health "
                                   "carx cary carz carheading carspeed carforward carhealth gear steer upz wheels "
                                   "state0 state1 state2 state3 turn "
                                   "camx camy camz camheading campitch camdistance cammode lost "
                                   "chance people vehicles objects\n";

static const char *const TRAFFIC_COLUMNS = "ms vehicle model status mission action police driver stars "
                                           "x y z heading speed health away ground seen aside above\n";

static const char *const TEXT_COLUMNS = "seconds x y z health stars marks mission disabled where text\n";

static const char *const PEOPLE_COLUMNS = "ms ped model type state move objective wait "
                                          "x y z heading speed health above seen wall\n";

static FILE *Open(const char *variable, const char *columns) {
    const char *name = std::getenv(variable);
    FILE *file = name && *name ? std::fopen(name, "w") : nullptr;
    if(file)
        std::fputs(columns, file);
    else if(name && *name)
        std::printf("%s: \"%s\" cannot be written\n", variable, name);
    return file;
}

static float ToKmh(float speed) { return speed * 180.0f; }

static void WritePlayer(FILE *file, const CPlayerPed *player) {
    const CVector place = FindPlayerCoors();
    const CVector speed = FindPlayerSpeed();
    std::fprintf(file, "%.3f %.3f %.3f %.2f %.3f %d %.0f ", place.x, place.y, place.z, RadToDeg(FindPlayerHeading()),
                 ToKmh(speed.Magnitude()) / 3.6f, player ? player->m_nPedState : -1, player ? player->m_fHealth : 0.0f);
}

// Zeros while he is on foot, so that the columns stay.
static void WriteCar(FILE *file, const CVehicle *vehicle) {
    if(!vehicle) {
        std::fputs("0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 ", file);
        return;
    }
    const CVector &place = vehicle->GetPosition();
    std::fprintf(file, "%.3f %.3f %.3f %.2f %.2f %.2f %.0f %d %.2f %.3f ", place.x, place.y, place.z,
                 RadToDeg(vehicle->GetHeading()), ToKmh(vehicle->m_vecMoveSpeed.Magnitude()),
                 ToKmh(vehicle->GetSpeedAhead()), vehicle->m_fHealth, vehicle->m_nCurrentGear,
                 RadToDeg(vehicle->m_fSteerAngle), vehicle->GetUp().z);
    const CAutomobile *car = As<CAutomobile>(vehicle);
    std::fprintf(file, "%d ", car ? car->m_wheelsOnGround : 0);
    for(int i = 0; i < NUM_CAR_WHEELS; i++)
        std::fprintf(file, "%d ", car ? car->m_wheelState[i] : 0);
    std::fprintf(file, "%.2f ", RadToDeg(vehicle->m_vecTurnSpeed.z) * STEPS_PER_SECOND); // degrees a second
}

// How the camera loses him: he or his vehicle is ...
enum eLost { LOST_NOT, LOST_OFF_PICTURE, LOST_HIDDEN, LOST_TOO_NEAR };

static bool IsSeen(const CVector &point, const CEntity &body) {
    CColPoint hit;
    CEntity *entity;
    return !CWorld::ProcessLineOfSight(TheCamera.GetPosition(), point, hit, entity, BUILDINGS | VEHICLES | OBJECTS,
                                       { .ignore = &body, .seeThrough = true }) ||
           entity->bHiddenFromWithin; // the camera is in it, and looks out
}

static eLost FindLost(const CPlayerPed &player) {
    const float TOO_NEAR = 0.6f; // m
    const CCam &cam = TheCamera.GetActiveCam();
    const CEntity &body = *FindPlayerEntity();
    const bool isAtHisWheel = cam.Mode == MODE_WHEEL && cam.CamTargetEntity == &body;
    const bool isScripted = !TheCamera.m_bFollowingPlayer && TheCamera.m_nWhoControls != CAMCONTROL_CINEMA;
    const bool looksAside = player.m_bInVehicle && cam.LookDirection != LOOKING_FORWARD;
    if(cam.IsFirstPerson() || isAtHisWheel || isScripted || looksAside || !body.m_rwObject)
        return LOST_NOT; // there one looks at something else
    const CVector &camera = TheCamera.GetPosition();
    CVector head;
    player.m_pedIK.GetComponentPosition(head, PED_NODE_HEAD);
    const CBox &box = body.GetColModel()->boundingBox;
    if((head - camera).Magnitude() < TOO_NEAR || (body.GetPosition() - camera).Magnitude() < TOO_NEAR)
        return LOST_TOO_NEAR;
    const CVector points[] = { head, body.GetMatrix() * CVector(0.0f, box.min.y, box.max.z * 0.5f),
                               body.GetMatrix() * CVector(0.0f, box.max.y, box.max.z * 0.5f) };
    const float SHOULDER = 0.25f; // m from his middle: behind a lamp post or a rope one still sees him
    eLost lost = LOST_OFF_PICTURE;
    for(const CVector &point : points)
        for(const float aside : { -SHOULDER, SHOULDER }) {
            const CVector edge = point + TheCamera.GetRight() * aside;
            if(!TheCamera.IsPointVisible(edge, &TheCamera.m_cameraMatrixInverse))
                continue;
            if(IsSeen(edge, body))
                return LOST_NOT;
            lost = LOST_HIDDEN;
        }
    return lost;
}

// One picture of each loss that a player would notice.
static void PhotographLoss(eLost lost) {
    static const bool isWanted = std::getenv("PELTO_TRACE_LOST") != nullptr;
    static uint32_t lastSeen;
    const uint32_t NOTICED = 300; // ms
    if(lost == LOST_NOT || !isWanted)
        lastSeen = Now();
    else if(Now() - lastSeen > NOTICED && CTimer::m_snPreviousTimeInMilliseconds - lastSeen <= NOTICED)
        CAutoShot::Request(("lost-" + std::to_string(Now())).c_str());
}

static void WriteCamera(FILE *file, const CPlayerPed *player) {
    const eLost lost = player ? FindLost(*player) : LOST_NOT;
    PhotographLoss(lost);
    const CVector &place = TheCamera.GetPosition(), &forward = TheCamera.GetForward();
    std::fprintf(file, "%.3f %.3f %.3f %.2f %.2f %.3f %d %d ", place.x, place.y, place.z, RadToDeg(forward.Heading()),
                 RadToDeg(std::asin(std::fmin(forward.z, 1.0f))), (place - FindPlayerCoors()).Magnitude(),
                 TheCamera.GetActiveCam().Mode, lost);
}

// From the middle of the nearest street, and above its line.
struct OffRoad {
    float aside, above; // m
};
static OffRoad FindOffRoad(const CVector &place) {
    const StreetExit nearest = CCarCtrl::FindStreetExit(place);
    if(nearest.node < 0)
        return { 0.0f, 0.0f };
    const CVector from = ThePaths.m_pathNodes[nearest.node].GetPosition();
    const CVector way = ThePaths.m_pathNodes[nearest.beyond].GetPosition() - from;
    const float share = (nearest.place - CVector2D(from)).Magnitude() / std::fmax(way.Magnitude2D(), 1.0f);
    return { (nearest.place - CVector2D(place)).Magnitude(), place.z - from.z - way.z * share };
}

static bool IsTurnOfTrace() {
    const uint32_t EVERY = 250; // ms
    return Now() / EVERY != CTimer::m_snPreviousTimeInMilliseconds / EVERY;
}

static void WriteTraffic() {
    static FILE *const file = Open("PELTO_TRACE_TRAFFIC", TRAFFIC_COLUMNS);
    if(!file || !IsTurnOfTrace())
        return;
    for(CVehicle *vehicle : *CPools::ms_pVehiclePool) {
        if(vehicle->m_createdBy != VEHICLE_CREATED_RANDOM)
            continue;
        const CVector &place = vehicle->GetPosition();
        std::fprintf(file, "%u %d %d %d %d %d %d %d %d ", Now(), CPools::GetVehicleRef(vehicle), vehicle->m_modelIndex,
                     vehicle->m_entityStatus, vehicle->AutoPilot.m_nCarMission, vehicle->AutoPilot.m_nTempAction,
                     vehicle->bIsLawEnforcer, vehicle->pDriver != nullptr, CCarAI::GetWanted().m_nWantedLevel);
        std::fprintf(file, "%.2f %.2f %.2f %.0f %.2f %.0f %.0f %d %d ", place.x, place.y, place.z,
                     RadToDeg(vehicle->GetHeading()), vehicle->GetSpeedAhead() * STEPS_PER_SECOND, vehicle->m_fHealth,
                     (place - FindPlayerCentreOfWorld()).Magnitude2D(), CColStore::HasCollisionLoaded(place),
                     vehicle->GetIsOnScreen());
        const OffRoad off = FindOffRoad(place);
        std::fprintf(file, "%.1f %.2f\n", off.aside, off.above);
    }
}

// Each text once it is shown, with what he was doing then.
static void WriteTexts() {
    static FILE *const file = Open("PELTO_TRACE_TEXTS", TEXT_COLUMNS);
    static const wchar *lastShown[1 + NUM_BIG_MESSAGE_STYLES];
    static wchar lastHelp[CHud::MESSAGE_LENGTH];
    if(!file)
        return;
    const auto write = [](const char *where, const wchar *text) {
        const CVector place = FindPlayerCoors();
        const CPlayerPed *player = FindPlayerPed();
        const auto isUsed = [](const sRadarTrace &mark) { return mark.m_bInUse; };
        std::fprintf(file, "%.1f %.0f %.0f %.0f %.0f %d %d %d %d %s %s\n", Now() / 1000.0, place.x, place.y, place.z,
                     player ? player->m_fHealth : 0.0f, player ? player->m_pWanted->m_nWantedLevel : 0,
                     int(std::ranges::count_if(CRadar::ms_RadarTrace, isUsed)), CTheScripts::IsPlayerOnAMission(),
                     CPad::GetPad(0)->ArePlayerControlsDisabled(), where, UnicodeToAscii(text));
        std::fflush(file);
    };
    const auto look = [&](int queue, const char *where, const wchar *text) {
        if(text && text != lastShown[queue])
            write(where, text);
        lastShown[queue] = text;
    };
    look(0, "line", CMessages::BriefMessages[0].m_pText);
    for(int i = 0; i < NUM_BIG_MESSAGE_STYLES; i++)
        look(1 + i, "big", CMessages::BIGMessages[i][0].m_pText);
    if(!CMessages::WideStringCompare(lastHelp, CHud::m_HelpMessage, CHud::MESSAGE_LENGTH)) {
        CMessages::WideStringCopy(lastHelp, CHud::m_HelpMessage, CHud::MESSAGE_LENGTH);
        if(lastHelp[0])
            write("help", lastHelp);
    }
}

// Who walks there, and whether he stands in a wall.
static void WritePeople() {
    static FILE *const file = Open("PELTO_TRACE_PEOPLE", PEOPLE_COLUMNS);
    if(!file || !IsTurnOfTrace())
        return;
    for(CPed *ped : *CPools::ms_pPedPool) {
        if(ped->IsPlayer() || ped->m_bInVehicle)
            continue;
        const float BODY = 0.2f; // m
        const CVector &place = ped->GetPosition();
        bool hasGround;
        const float ground = CWorld::FindGroundZFor3DCoord(place.x, place.y, place.z, &hasGround);
        std::fprintf(file, "%u %d %d %d %d %d %d %d ", Now(), CPools::GetPedRef(ped), ped->m_modelIndex,
                     ped->m_nPedType, int(ped->m_nPedState), ped->m_nMoveState, ped->m_nObjective, ped->m_nWaitState);
        std::fprintf(file, "%.2f %.2f %.2f %.0f %.2f %.0f %.2f %d %d\n", place.x, place.y, place.z,
                     RadToDeg(ped->GetHeading()), ped->m_vecMoveSpeed.Magnitude() * STEPS_PER_SECOND, ped->m_fHealth,
                     place.z - ground, ped->GetIsOnScreen(),
                     CWorld::TestSphereAgainstWorld(place, BODY, ped, BUILDINGS) != nullptr);
    }
}

void CTrace::Process() {
    WriteTraffic();
    WritePeople();
    WriteTexts();
    static FILE *const file = Open("PELTO_TRACE", COLUMNS); // until the program ends
    if(!file)
        return;
    CPad &pad = *CPad::GetPad(0);
    std::fprintf(file, "%u %.3f %d %d %d %d %d %d ", Now(), CTimer::ms_fTimeStep, pad.GetAnalogueLeftRight(),
                 pad.GetAccelerate(), pad.GetBrake(), pad.GetHandBrake(), pad.GetPedWalkLeftRight(),
                 pad.GetPedWalkUpDown());
    WritePlayer(file, FindPlayerPed());
    WriteCar(file, FindPlayerVehicle());
    WriteCamera(file, FindPlayerPed());
    const StateSum sum = StateSum::Get();
    std::fprintf(file, "%08x %08x %08x %08x\n", sum.chance, sum.people, sum.vehicles, sum.objects);
}
