#include "extras/scenes/people/PeopleScenes.h"

#include "core/camera/Camera.h"
#include "core/debug/Debug.h"
#include "core/math/General.h"
#include "core/pools/Pools.h"
#include "core/streaming/Streaming.h"
#include "core/world/World.h"
#include "extras/debugmenu/debugmenu.h"
#include "extras/scenes/people/ObjectiveScenes.h"
#include "modelinfo/ModelIndices.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/PedModelInfo.h"
#include "peds/body/Ped.h"
#include "peds/population/Population.h"
#include "renderer/water/WaterLevel.h"

#include <cmath>

// Who walks to and fro between places near the middle of the scene.
struct Walker {
    int handle = -1;
    CVector2D goal = { 0.0f, 0.0f };
};
static Walker walkers[NUM_PEDS];
static CVector stage(0.0f, 0.0f, 0.0f);
static const float STAGE_RADIUS = 11.0f; // m

static CVector FindStage(float distance) {
    CVector2D forward = TheCamera.GetForward();
    forward.Normalise();
    return TheCamera.GetPosition() + CVector(forward.x, forward.y, 0.0f) * distance;
}

static bool PutOnGround(CVector &place) {
    bool found;
    const float ground = CWorld::FindGroundZFor3DCoord(place.x, place.y, place.z + 1.0f, &found);
    place.z = ground + SOLES;
    float sea;
    if(CWaterLevel::GetWaterLevel(place.x, place.y, place.z, &sea, true) && sea > ground) {
        place.z = sea + SOLES; // he falls in
        return true;
    }
    return found;
}

// The n-th of those who live here, whoever that is.
static int FindCivilian(int n) {
    int models[MODEL_LAST_PED], count = 0;
    for(int id = MODEL_STAND_IN_PED; id < MODEL_FIRST_SPECIAL_COP; id++)
        if(CPedModelInfo::Find(id))
            models[count++] = id;
    return count > 0 ? models[n % count] : -1;
}

CPed *CPeopleScenes::Add(int n, CVector place) {
    const int model = FindCivilian(n);
    if(model < 0 || !PutOnGround(place))
        return nullptr;
    CStreaming::LoadNow(model);
    const ePedType type = CPedModelInfo::Find(model)->m_pedType;
    return CPopulation::AddPed(type, model, place);
}

void CPeopleScenes::Arm(CPed &ped, eWeaponType type, uint32_t ammo) {
    ped.GiveWeaponNow(type, ammo);
    ped.SetCurrentWeapon(type);
}

static CVector DrawPlace() {
    const float angle = CGeneral::GetRandomNumberInRange(0.0f, TWOPI);
    const float distance = STAGE_RADIUS * std::sqrt(CGeneral::Draw());
    return stage + CVector(std::cos(angle) * distance, std::sin(angle) * distance, 0.0f);
}

static void AddRow() {
    const int NUM = 8;
    const float DISTANCE = 6.0f, GAP = 0.9f; // m
    const CVector middle = FindStage(DISTANCE), right = TheCamera.GetForward();
    for(int i = 0; i < NUM; i++) {
        const float offset = (i - (NUM - 1) / 2.0f) * GAP;
        CPed *ped = CPeopleScenes::Add(i, middle + CVector(right.y, -right.x, 0.0f) * offset);
        if(ped)
            ped->m_fRotationCur = ped->m_fRotationDest = TheCamera.GetHeading() + PI;
    }
}

static void AddWalkers() {
    const int NUM = 24;
    stage = FindStage(STAGE_RADIUS + 3.0f);
    int left = NUM;
    for(Walker &walker : walkers) {
        if(left == 0)
            break;
        if(CPools::GetPed(walker.handle))
            continue;
        CPed *ped = CPeopleScenes::Add(left--, DrawPlace());
        if(!ped)
            continue;
        ped->SetPedState(PED_NONE); // nobody but this scene tells him where to go
        walker = { CPools::GetPedRef(ped), ped->GetPosition() };
    }
}

static void AddWanderers() {
    const int NUM = 24;
    stage = FindStage(STAGE_RADIUS + 3.0f);
    for(int i = 0; i < NUM; i++)
        if(CPed *ped = CPeopleScenes::Add(i, DrawPlace()))
            ped->SetWanderPath(static_cast<int8_t>(i % 8));
}

static void ArmEverybody() {
    int weapon = WEAPONTYPE_BRASSKNUCKLE;
    for(CPed *ped : *CPools::ms_pPedPool) {
        if(ped->IsPlayer())
            continue;
        CPeopleScenes::Arm(*ped, static_cast<eWeaponType>(weapon), 100);
        weapon = weapon % (WEAPONTYPE_DETONATOR - 1) + 1;
    }
}

static void RemoveEverybody() {
    for(CPed *ped : *CPools::ms_pPedPool) {
        if(!ped->IsPlayer())
            CPopulation::RemovePed(ped);
    }
}

static void Lead(Walker &walker, CPed &ped) {
    const float ARRIVED = 0.5f; // m
    const bool isStuck = ped.m_nStuckCounter > MAX_STUCK / 3;
    CVector2D way = walker.goal - CVector2D(ped.GetPosition());
    if(way.Magnitude() < ARRIVED || isStuck) {
        walker.goal = DrawPlace();
        ped.m_nMoveState = (myrand() & 7) == 0 ? PEDMOVE_RUN : PEDMOVE_WALK;
        way = walker.goal - CVector2D(ped.GetPosition());
    }
    ped.m_fRotationDest = way.Heading();
}

void CPeopleScenes::Process() {
    for(Walker &walker : walkers)
        if(CPed *ped = CPools::GetPed(walker.handle))
            if(ped->m_nPedState == PED_NONE)
                Lead(walker, *ped);
}

void CPeopleScenes::Init() {
    CObjectiveScenes::Init();
    DebugMenuAddCmd("People", "Row of people ahead", AddRow);
    DebugMenuAddCmd("People", "Crowd ahead that walks to and fro", AddWalkers);
    DebugMenuAddCmd("People", "Crowd ahead that goes its ways", AddWanderers);
    DebugMenuAddCmd("People", "Everybody takes a weapon, each another", ArmEverybody);
    AddPeopleOrders();
    DebugMenuAddCmd("People", "Remove everybody", RemoveEverybody);
    DebugMenuAddCmd("People", "Texts over heads", CPed::SwitchDebugDisplay);
}
