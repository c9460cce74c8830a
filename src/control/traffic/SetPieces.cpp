#include "control/traffic/SetPieces.h"

#include "collision/ColPoint.h"
#include "control/traffic/CarAI.h"
#include "core/debug/Debug.h"
#include "core/debug/VarConsole.h"
#include "core/files/SaveBuffer.h"
#include "core/game/Timer.h"
#include "core/player/PlayerInfo.h"
#include "core/world/World.h"
#include "modelinfo/ModelIndices.h"
#include "peds/kinds/CopPed.h"
#include "peds/player/PlayerPed.h"
#include "renderer/scene/Lines.h"
#include "vehicles/cars/Automobile.h"
#include "vehicles/places/MakeVehicle.h"

#include <algorithm>
#include <array>

bool CSetPieces::bDebug;
int32_t CSetPieces::NumSetPieces;
CSetPiece CSetPieces::aSetPieces[NUM_SETPIECES];

static const uint32_t NUM_SLICES = 8;
static const uint32_t SAVE_SIZE = sizeof(int32_t) + sizeof(CSetPieces::aSetPieces);

// ---------------------------------------------------------------- all of them

void CSetPieces::Init() {
    bDebug = false;
    NumSetPieces = 0;
    VarConsole.Add("Show set pieces", &bDebug, false);
}

void CSetPieces::AddOne(uint8_t type, CVector2D corner1, CVector2D corner2, CVector2D spawn1, CVector2D target1,
                        CVector2D spawn2, CVector2D target2) {
    if(NumSetPieces >= NUM_SETPIECES)
        return;
    CSetPiece &piece = aSetPieces[NumSetPieces++];
    piece.m_nType = static_cast<eSetPieceType>(type);
    piece.m_nLastTimeCreated = 0;
    piece.m_vecAreaMin = CVector2D(std::min(corner1.x, corner2.x), std::min(corner1.y, corner2.y));
    piece.m_vecAreaMax = CVector2D(std::max(corner1.x, corner2.x), std::max(corner1.y, corner2.y));
    piece.m_vecSpawn1 = spawn1;
    piece.m_vecSpawn2 = spawn2;
    piece.m_vecTarget1 = target1;
    piece.m_vecTarget2 = target2;
}

void CSetPieces::Update() {
    const uint32_t count = static_cast<uint32_t>(NumSetPieces), slice = CTimer::GetTurn(NUM_SLICES);
    for(uint32_t i = count * slice / NUM_SLICES; i < (count * slice + count) / NUM_SLICES; i++)
        aSetPieces[i].Update();
}

void CSetPieces::Display() {
    if(!bDebug)
        return;
    const uint32_t AREA = 0xFFFFFFFF, WAY = 0xFF0000FF;
    const float height = FindPlayerCoors().z;
    const auto draw = [height](const CVector2D &from, const CVector2D &to, uint32_t colour) {
        CLines::RenderLineWithClipping(from.x, from.y, height, to.x, to.y, height, colour, colour);
    };
    for(int i = 0; i < NumSetPieces; i++) {
        const CSetPiece &piece = aSetPieces[i];
        const CVector2D &min = piece.m_vecAreaMin, &max = piece.m_vecAreaMax;
        const CVector2D corners[] = { min, { max.x, min.y }, max, { min.x, max.y } };
        for(int corner = 0; corner < 4; corner++)
            draw(corners[corner], corners[(corner + 1) % 4], AREA);
        draw(piece.m_vecSpawn1, piece.m_vecTarget1, WAY);
        draw(piece.m_vecSpawn2, piece.m_vecTarget2, WAY);
    }
}

void CSetPieces::Save(uint8_t *buffer, uint32_t *size) {
    *size = SAVE_SIZE;
    CSaveWriter writer(buffer);
    writer.Write(NumSetPieces);
    for(const CSetPiece &piece : aSetPieces) {
        writer.Write(piece.m_nType);
        writer.WriteZeros(3);
        writer.WriteBytes(&piece.m_nLastTimeCreated, sizeof(CSetPiece) - 4);
    }
    writer.Finish(SAVE_SIZE);
}

void CSetPieces::Load(uint8_t *buffer, uint32_t size) {
    CSaveReader reader(buffer, size);
    NumSetPieces = std::clamp(reader.Get<int32_t>(), 0, NUM_SETPIECES);
    for(CSetPiece &piece : aSetPieces) {
        reader.ReadBytes(&piece, sizeof(piece));
        for(const CVector2D &place : { piece.m_vecSpawn1, piece.m_vecSpawn2, piece.m_vecTarget1, piece.m_vecTarget2 })
            if(!CWorld::CanBePlace(CVector(place.x, place.y, 0.0f)))
                piece.m_nType = SETPIECE_NONE;
    }
    reader.Finish();
}

// ---------------------------------------------------------------- one

static bool IsFree(const CEntity &entity) {
    const int MAX_FOUND = 16;
    int16_t count = 0;
    CWorld::FindObjectsKindaColliding(entity.GetPosition(), entity.GetBoundRadius(), false, &count, MAX_FOUND, nullptr,
                                      VEHICLES | PEDS);
    return count == 0;
}

static bool FindGround(const CVector2D &place, float &z) {
    const float TOP = 1000.0f;
    CColPoint point;
    CEntity *ground = nullptr;
    if(!CWorld::ProcessVerticalLine(CVector(place.x, place.y, TOP), -TOP, point, ground, BUILDINGS))
        return false;
    z = point.point.z;
    return true;
}

CVehicle *CSetPiece::TryToGenerateCopCar(CVector2D spawn, CVector2D target) {
    float ground;
    if(!FindGround(spawn, ground))
        return nullptr;
    CAutomobile *car = As<CAutomobile>(MakeVehicle(MODEL_POLICE_CAR, VEHICLE_CREATED_RANDOM));
    if(!car)
        return nullptr;
    car->SetHeading((target - spawn).Heading());
    car->SetPosition(CVector(spawn.x, spawn.y, ground + car->GetHeightAboveRoad()));
    if(!IsFree(*car)) {
        delete car;
        return nullptr;
    }
    car->ChangeLawEnforcerState(true);
    CWorld::Add(car);
    return car;
}

CCopPed *CSetPiece::TryToGenerateCopPed(CVector2D spawn) {
    const float STANDS_AT = 0.9f; // m above the ground
    float ground;
    if(!FindGround(spawn, ground))
        return nullptr;
    CCopPed *cop = new CCopPed(COPTYPE_PATROL);
    if(!cop)
        return nullptr;
    cop->SetPosition(CVector(spawn.x, spawn.y, ground + STANDS_AT));
    if(!IsFree(*cop)) {
        delete cop;
        return nullptr;
    }
    CWorld::Add(cop);
    return cop;
}

static void SetOut(CVehicle &car, uint8_t speed, eDrivingStyle style, eCarMission mission, uint32_t keep) {
    car.m_entityStatus = STATUS_PHYSICS;
    CAutoPilot &pilot = car.AutoPilot;
    pilot.m_nCruiseSpeed = speed;
    pilot.m_fRailSpeed = speed;
    pilot.m_nDrivingStyle = style;
    pilot.m_nCarMission = mission;
    car.m_setPieceExtendedRangeTime = Now() + keep;
    CCarAI::AddPoliceCarOccupants(&car);
}

// Slowly towards the place where he is expected.
static void Roll(CVehicle &car, const CVector2D &target) {
    SetOut(car, 4, DRIVESTYLE_SLOW_DOWN_FOR_CARS, CARMISSION_SLOWDOWN_GOTOCOORDS, 25000);
    car.AutoPilot.m_vecDestination = CVector(target.x, target.y, 0.0f);
}

// Out of a side street, into his way.
static void Pounce(CVehicle &car, bool rams) {
    const uint8_t SPEED = 16;        // m/s
    const uint32_t START_TIME = 100; // ms
    SetOut(car, SPEED, rams ? DRIVESTYLE_AVOID_CARS : DRIVESTYLE_PLOUGH_THROUGH,
           rams ? CARMISSION_RAMCAR_CLOSE : CARMISSION_BLOCKPLAYER_FORWARDBACK, 10000);
    if(rams)
        SetReference(car.AutoPilot.m_pTargetCar, FindPlayerVehicle());
    car.AutoPilot.Interrupt(TEMPACTION_GOFORWARD, START_TIME);
    car.m_vecMoveSpeed = car.GetForward() * (SPEED / STEPS_PER_SECOND);
}

static void Walk(CCopPed &cop, const CVector2D &target) {
    const uint32_t KEEP = 10000; // ms
    cop.bObjectiveDoneForScript = false;
    cop.SetObjective(OBJECTIVE_GOTO_AREA_ON_FOOT,
                     CVector(target.x, target.y, CWorld::FindGroundZForCoord(target.x, target.y)));
    cop.m_keepAliveTime = Now() + KEEP;
}

// ---------------------------------------------------------------- an ambush

// What the kinds of set pieces send, and against whom.
struct Ambush {
    bool isForWalkers; // else it waits for who drives
    bool sendsCars;    // else cops on foot
    bool isPair;
    bool rams;
};
static const Ambush ambushes[] = {
    {},                            // SETPIECE_NONE
    { true, true, true, false },   // SETPIECE_FOOT_TWO_CARS
    { false, true, false, false }, // SETPIECE_CAR_BLOCKER
    { false, true, false, true },  // SETPIECE_CAR_RAMMER
    { true, false, false, false }, // SETPIECE_FOOT_ONE_COP
    { true, false, true, false },  // SETPIECE_FOOT_TWO_COPS
    { false, true, true, false },  // SETPIECE_CAR_TWO_BLOCKERS
    { false, true, true, true },   // SETPIECE_CAR_TWO_RAMMERS
};
static_assert(std::size(ambushes) == SETPIECE_CAR_TWO_RAMMERS + 1, "one row for each kind, in that order");

bool CSetPiece::IsPlayerInTrap(bool isForWalkers) const {
    const CPlayerPed *player = FindPlayerPed();
    const CVector2D place = FindPlayerCoors();
    if(!player || place.x < m_vecAreaMin.x || place.x > m_vecAreaMax.x || place.y < m_vecAreaMin.y ||
       place.y > m_vecAreaMax.y || isForWalkers == (FindPlayerVehicle() != nullptr))
        return false;
    const int stars = player->m_pWanted->m_nWantedLevel;
    if(isForWalkers)
        return stars >= 1;
    return stars >= 2 && DotProduct2D(FindPlayerSpeed(), place - m_vecSpawn1) < 0.0f; // he comes nearer
}

// Both or none: one alone is no trap for a pair.
template <class T, class Make>
static bool MakeAll(T *(&sent)[2], bool isPair, Make make) {
    sent[0] = make(0);
    if(!sent[0] || !isPair)
        return sent[0];
    sent[1] = make(1);
    if(sent[1])
        return true;
    CWorld::RemoveAndDelete(sent[0]);
    return false;
}

void CSetPiece::Update() {
    const uint32_t REST = 20000; // ms
    const uint32_t now = Now();
    if(m_nType == SETPIECE_NONE || m_nType >= std::size(ambushes) ||
       (m_nLastTimeCreated != 0 && now <= m_nLastTimeCreated + REST))
        return;
    const Ambush &ambush = ambushes[m_nType];
    if(!IsPlayerInTrap(ambush.isForWalkers))
        return;

    const CVector2D spawns[] = { m_vecSpawn1, m_vecSpawn2 }, targets[] = { m_vecTarget1, m_vecTarget2 };
    if(ambush.sendsCars) {
        CVehicle *cars[2] = {};
        if(!MakeAll(cars, ambush.isPair, [&](int i) { return TryToGenerateCopCar(spawns[i], targets[i]); }))
            return;
        for(int i = 0; i < 2 && cars[i]; i++)
            if(ambush.isForWalkers)
                Roll(*cars[i], targets[i]);
            else
                Pounce(*cars[i], ambush.rams);
    } else {
        CCopPed *cops[2] = {};
        if(!MakeAll(cops, ambush.isPair, [&](int i) { return TryToGenerateCopPed(spawns[i]); }))
            return;
        for(int i = 0; i < 2 && cops[i]; i++)
            Walk(*cops[i], targets[i]);
    }
    m_nLastTimeCreated = now;
    kx7_debug("[DBG]: the police springs an ambush of kind %d\n", m_nType);
}
