#include "TestModels.h"
#include "TestVehicles.h"
#include "TestWorld.h"
#include "core/player/PlayerInfo.h"
#include "entities/Building.h"
#include "objects/CutsceneObject.h"
#include "objects/DummyObject.h"
#include "objects/Stinger.h"
#include "peds/kinds/CivilianPed.h"
#include "peds/kinds/CopPed.h"
#include "peds/kinds/EmergencyPed.h"
#include "peds/player/PlayerPed.h"

#include <cstring>
#include <map>
#include <string>

// ---------------------------------------------------------------- copies of whole pools

template <class T>
class PoolCopy {
public:
    explicit PoolCopy(CPool<T> &pool) : m_pool(pool) { pool.CopyAside(m_flags, m_bodies); }
    void PutBack() { m_pool.CopyBack(m_flags, m_bodies); }

private:
    CPool<T> &m_pool;
    uint8_t *m_flags, *m_bodies;
};

template <class T>
static void Empty(const CPool<T> &pool) {
    for(T *entity : pool.Backwards()) {
        CWorld::Remove(entity);
        delete entity;
    }
}

static void EmptyStreets() {
    Empty(*CPools::ms_pVehiclePool);
    Empty(*CPools::ms_pPedPool);
    Empty(*CPools::ms_pObjectPool);
    Empty(*CPools::ms_pDummyPool);
    Empty(*CPools::ms_pBuildingPool);
    Empty(*CPools::ms_pTreadablePool);
}

// One of every class, ten metres apart.
static int FillStreets(CTestCity &city, int model) {
    const auto created = VEHICLE_CREATED_RANDOM;
    CEntity *const entities[] = {
        new CTestCar(created),
        new CTestVehicle<CBike>(created),
        new CTestVehicle<CBoat>(created),
        new CTestVehicle<CHeli>(created),
        new CTestVehicle<CTrain>(created),
        new CCivilianPed(PEDTYPE_CIVFEMALE),
        new CCopPed,
        new CEmergencyPed(PEDTYPE_FIREMAN),
        new CPlayerPed,
        new CObject,
        new CProjectile,
        new CCutsceneObject,
        new CStingerSegment,
        new CDummyObject,
        new CBuilding,
        new CTreadable,
        new CTestVehicle<CPlane>(created), // the only one that is filed by level
    };
    float x = 0.0f;
    for(CEntity *entity : entities)
        city.Place(entity, model, { x += 10.0f, 0.0f, 0.0f });
    return static_cast<int>(std::size(entities)) - 1;
}

static int CountInStreets() {
    int16_t count;
    CWorld::FindObjectsInRange({ 0.0f, 0.0f, 0.0f }, 1000.0f, false, &count, 1000, nullptr, EVERYTHING);
    return count;
}

// The instant replay does this with most of them while the game runs.
TEST(Records, SurviveBeingCopiedAsBytes) {
    CTestWorld world;
    CTestCity city;
    CTestModel model(1000, { 1.0f, 2.0f, 1.0f });
    const int numEntities = FillStreets(city, 1000);
    CPlayerPed *player = nullptr;
    for(CPed *ped : *CPools::ms_pPedPool)
        if(ped->IsPlayer())
            player = static_cast<CPlayerPed *>(ped);
    player->m_wanted.m_nPoints = 1234;
    const int handle = CPools::GetPedRef(player);

    PoolCopy vehicles(*CPools::ms_pVehiclePool);
    PoolCopy peds(*CPools::ms_pPedPool);
    PoolCopy objects(*CPools::ms_pObjectPool);
    PoolCopy dummies(*CPools::ms_pDummyPool);
    PoolCopy buildings(*CPools::ms_pBuildingPool);
    PoolCopy treadables(*CPools::ms_pTreadablePool);
    PoolCopy ptrNodes(*CPools::ms_pPtrNodePool);
    PoolCopy entryNodes(*CPools::ms_pEntryInfoNodePool);
    static uint8_t sectors[sizeof(CWorld::ms_aSectors)];
    memcpy(sectors, CWorld::ms_aSectors, sizeof(sectors));
    CPtrNode *const moving = CWorld::ms_listMovingEntityPtrs.first, *const big = CWorld::ms_bigBuildingsList[0].first;
    const int32_t segments = NumOfStingerSegments;

    EmptyStreets();
    FillStreets(city, 1000);
    EmptyStreets();
    FillStreets(city, 1000);
    EmptyStreets();
    EXPECT_EQ(CPools::ms_pPtrNodePool->GetNoOfUsedSpaces(), 0);

    vehicles.PutBack();
    peds.PutBack();
    objects.PutBack();
    dummies.PutBack();
    buildings.PutBack();
    treadables.PutBack();
    ptrNodes.PutBack();
    entryNodes.PutBack();
    memcpy(static_cast<void *>(CWorld::ms_aSectors), sectors, sizeof(sectors));
    CWorld::ms_listMovingEntityPtrs.first = moving;
    CWorld::ms_bigBuildingsList[0].first = big;
    NumOfStingerSegments = segments;

    EXPECT_EQ(CountInStreets(), numEntities);
    EXPECT_EQ(CPools::GetPed(handle), player);
    EXPECT_EQ(player->m_pWanted, &player->m_wanted);
    EXPECT_EQ(player->m_pWanted->m_nPoints, 1234);

    // And they live on.
    for(CVehicle *vehicle : *CPools::ms_pVehiclePool)
        if(!vehicle->IsPlane()) {
            vehicle->SetPosition({ 0.0f, 500.0f, 0.0f });
            vehicle->RemoveAndAdd();
        }
    EXPECT_EQ(CountInStreets(), numEntities);
    EmptyStreets();
    EXPECT_EQ(CPools::ms_pPtrNodePool->GetNoOfUsedSpaces(), 0);
    EXPECT_EQ(CPools::ms_pEntryInfoNodePool->GetNoOfUsedSpaces(), 0);
}

// ---------------------------------------------------------------- numbers and names

TEST(Records, VehicleFlagsHaveTheirPlaces) {
    CTestWorld world;
    CTestCity city;
    CAutomobile &car = *new CTestCar(VEHICLE_CREATED_RANDOM);
    EXPECT_EQ(car.m_vehicleFlags, 0x00400090u); // engine on, bonus on entry, can be damaged
    car.m_vehicleFlags = 0;
    car.bIsLocked = car.bIsBig = car.bExtendedRange = car.bHasBeenOwnedByPlayer = car.bNitroThisFrame = true;
    EXPECT_EQ(car.m_vehicleFlags, 1u << 3 | 1u << 10 | 1u << 15 | 1u << 18 | 1u << 31);
    delete &car;
}

// Some fields go by several names. The list tells whoever looks for one of them which it is; the compiler sees to it
// that the kept ones exist.
TEST(Records, OneNameForOneField) {
#define KEPT(Class, field, otherNames)                                                                                 \
    { #Class, #field, otherNames, sizeof(decltype(std::declval <Class &>().field)) }
    const struct {
        const char *record, *name, *otherNames;
        size_t size;
    } fields[] = {
        KEPT(CEntity, bLivesInWater, "in-water entity flag"),
        KEPT(CEntity, bTreatAsStatic, "waits for collision"),
        KEPT(CEntity, bIsScorched, "burnt out"),
        KEPT(CPhysical, bIsInWater, "bSkipRestingDamping"),
        KEPT(CPhysical, m_surfaceTouched, "spare byte"),
        KEPT(CPhysical, m_fForceMultiplier, "third owner value"),
        KEPT(CObject, creatorKind, "object type, created-by, owner value, object class"),
        KEPT(CObject, pickupValue, "price, quantity"),

        KEPT(CPed, bSeekCarBlocked, "bVehEnterDoorIsBlocked"),
        KEPT(CPed, bCrouchWhileFiring, "bPlayerCrouching"),
        KEPT(CPed, m_vecOffsetToDoor, "m_vecEnterCarOffset and m_fEnterCarDistance"),
        KEPT(CPed, m_lastComment, "m_lastQueuedSound"),
        KEPT(CPed, m_pendingComment, "m_lastSoundStart"),
        KEPT(CPed, m_leaveCarTimer, "m_leaveVehicleTime"),
        KEPT(CPed, m_bloodyFootprintCountOrDeathTime, "time of death"),
        KEPT(CPed, m_curFightMove, "fight state"),
        KEPT(CPed, m_killTimeLimit, "duration of an armed attack"),
        KEPT(CPlayerPed, m_bQuickAiming, "free-aim flag"),
        KEPT(CPlayerPed, m_bFireReleased, "target-held flag"),
        KEPT(CPlayerPed, m_fFireHoldTime, "attack-button counter, throw charge"),
        KEPT(CCopPed, m_bDragsPlayerFromCar, "close-arrest flag"),

        KEPT(CVehicle, pDriver, "m_pDriver"),
        KEPT(CVehicle, pPassengers, "m_apPassengers"),
        KEPT(CVehicle, m_alarmState, "m_nAlarmTimer"),
        KEPT(CVehicle, m_doorLock, "m_nDoorLock"),
        KEPT(CVehicle, m_gettingInFlags, "m_nGettingInFlags"),
        KEPT(CVehicle, bErraticSteering, "bComedyControls"),
        KEPT(CVehicle, m_erraticSteerState, "m_comedyControlState"),
        KEPT(CVehicle, bUsesPlayerColModel, "vehicle flag 23, as bOccupantsHaveBeenGenerated"),
        KEPT(CAutomobile, m_handbrakeTurnInput, "both-pedals flag"),
        KEPT(CAutomobile, m_wheelPosition, "m_wheelRestPosition"),
        KEPT(CAutomobile, m_noseLiftTimer, "m_busDoorTimerStart, m_busDoorTimerEnd"),
        KEPT(CBike, bForceLeanPhysics, "bIsBeingMounted"),
        KEPT(CBike, bOnStand, "bLeftStanding"),
        KEPT(CBoat, bPropellerInWater, "m_boatFlags"),

        KEPT(CPlayerInfo, m_nRestartState, "m_WBState"),
        KEPT(CPlayerInfo, m_bCanDoDriveBy, "m_bScriptByte"),
        KEPT(CPlayerInfo, m_nTrafficAllowance, "m_nSavedWord, 16-bit road density"),
        KEPT(CPlayerInfo, m_nHavocCounter, "m_fScriptFloat, attack tally"),
        KEPT(CPlayerInfo, m_fChaseValue, "kill tally"),
        KEPT(CPlayerInfo, m_nTimeNotFullyOnGround, "car air time"),
        KEPT(CPlayerInfo, m_bFastReload, "instant-reload bit"),
        KEPT(CAutoPilot, m_nStopTime, "mission start time"),
    };
#undef KEPT
    std::map<std::string, std::string> keptNames;
    for(const auto &field : fields) {
        printf("%-12s %-34s %s\n", field.record, field.name, field.otherNames);
        EXPECT_GT(field.size, 0u);
        const auto [entry, isNew] = keptNames.emplace(field.otherNames, field.name);
        EXPECT_TRUE(isNew) << field.otherNames << " stands for " << entry->second << " too";
    }
}
