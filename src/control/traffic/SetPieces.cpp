#include "control/traffic/SetPieces.h"

#include "collision/ColModel.h"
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
#include "peds/population/Population.h"
#include "renderer/scene/Lines.h"
#include "vehicles/cars/Automobile.h"

#include <algorithm>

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
    const uint32_t count = static_cast<uint32_t>(NumSetPieces), slice = CTimer::m_FrameCounter % NUM_SLICES;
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
                                      false, true, true, false, false);
    return count == 0;
}

static bool FindGround(const CVector2D &place, float &z) {
    const float TOP = 1000.0f;
    CColPoint point;
    CEntity *ground = nullptr;
    if(!CWorld::ProcessVerticalLine(CVector(place.x, place.y, TOP), -TOP, point, ground, true, false, false, false,
                                    false, false, nullptr))
        return false;
    z = point.point.z;
    return true;
}

CVehicle *CSetPiece::TryToGenerateCopCar(CVector2D spawn, CVector2D target) {
    float ground;
    if(!FindGround(spawn, ground))
        return nullptr;
    CAutomobile *car = new CAutomobile(MODEL_POLICE_CAR, VEHICLE_CREATED_RANDOM);
    if(!car)
        return nullptr;
    CVector2D way = target - spawn;
    way.Normalise();
    car->GetMatrix().forward = CVector(way.x, way.y, 0.0f);
    car->GetMatrix().right = CVector(way.y, -way.x, 0.0f);
    car->GetMatrix().up = CVector(0.0f, 0.0f, 1.0f);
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
    car.AutoPilot.m_nTempAction = TEMPACTION_GOFORWARD;
    car.AutoPilot.m_nTempActionEndTime = Now() + START_TIME;
    car.m_vecMoveSpeed = car.GetForward() * (SPEED / 50.0f);
}

static void Walk(CCopPed &cop, const CVector2D &target) {
    const uint32_t KEEP = 10000; // ms
    cop.bObjectiveDoneForScript = false;
    cop.SetObjective(OBJECTIVE_GOTO_AREA_ON_FOOT,
                     CVector(target.x, target.y, CWorld::FindGroundZForCoord(target.x, target.y)));
    cop.m_keepAliveTime = Now() + KEEP;
}

static void TellSprung(CSetPiece &piece, uint32_t now) {
    piece.m_nLastTimeCreated = now;
    kx7_debug("[DBG]: the police springs an ambush of kind %d\n", piece.m_nType);
}

void CSetPiece::Update() {
    const uint32_t REST = 20000; // ms
    const uint32_t now = Now();
    const CPlayerPed *player = FindPlayerPed();
    if(!player || (m_nLastTimeCreated != 0 && now <= m_nLastTimeCreated + REST))
        return;
    const CVector2D place = FindPlayerCoors(), speed = FindPlayerSpeed();
    if(place.x < m_vecAreaMin.x || place.x > m_vecAreaMax.x || place.y < m_vecAreaMin.y || place.y > m_vecAreaMax.y)
        return;
    const int stars = player->m_pWanted->m_nWantedLevel;
    const bool isOnFoot = !FindPlayerVehicle();
    const bool isHuntedOnFoot = stars >= 1 && isOnFoot;
    const bool drivesTowardsIt = stars >= 2 && !isOnFoot && DotProduct2D(speed, place - m_vecSpawn1) < 0.0f;

    bool needsCars = false, isPair = false;
    switch(m_nType) {
    case SETPIECE_FOOT_TWO_CARS:
        needsCars = isHuntedOnFoot;
        isPair = true;
        break;
    case SETPIECE_CAR_BLOCKER:
    case SETPIECE_CAR_RAMMER: needsCars = drivesTowardsIt; break;
    case SETPIECE_CAR_TWO_BLOCKERS:
    case SETPIECE_CAR_TWO_RAMMERS:
        needsCars = drivesTowardsIt;
        isPair = true;
        break;
    case SETPIECE_FOOT_TWO_COPS: isPair = true; [[fallthrough]];
    case SETPIECE_FOOT_ONE_COP: {
        CCopPed *first = isHuntedOnFoot ? TryToGenerateCopPed(m_vecSpawn1) : nullptr;
        CCopPed *second = first && isPair ? TryToGenerateCopPed(m_vecSpawn2) : nullptr;
        if(first && isPair && !second) {
            CPopulation::RemovePed(first);
            return;
        }
        if(!first)
            return;
        Walk(*first, m_vecTarget1);
        if(second)
            Walk(*second, m_vecTarget2);
        TellSprung(*this, now);
        return;
    }
    default: return;
    }

    CVehicle *first = needsCars ? TryToGenerateCopCar(m_vecSpawn1, m_vecTarget1) : nullptr;
    CVehicle *second = first && isPair ? TryToGenerateCopCar(m_vecSpawn2, m_vecTarget2) : nullptr;
    if(first && isPair && !second) {
        CWorld::Remove(first);
        delete first;
        return;
    }
    if(!first)
        return;
    const bool rams = m_nType == SETPIECE_CAR_RAMMER || m_nType == SETPIECE_CAR_TWO_RAMMERS;
    for(CVehicle *car : { first, second }) {
        if(!car)
            continue;
        if(m_nType == SETPIECE_FOOT_TWO_CARS)
            Roll(*car, car == first ? m_vecTarget1 : m_vecTarget2);
        else
            Pounce(*car, rams);
    }
    TellSprung(*this, now);
}
