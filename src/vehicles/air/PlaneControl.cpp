// Which planes are in the air, and where the clock puts them.

#include "control/replay/Replay.h"
#include "core/debug/Debug.h"
#include "core/game/Timer.h"
#include "core/player/PlayerInfo.h"
#include "core/player/Wanted.h"
#include "core/pools/Pools.h"
#include "core/streaming/Streaming.h"
#include "core/world/World.h"
#include "modelinfo/ModelIndices.h"
#include "modelinfo/ModelInfo.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/air/Plane.h"

CFlightCourse AirlinerCourse, LightPlaneCourse, HeliCourse;
float LandingPoint = -1.0f, TakeOffPoint = -1.0f;
CPlaneLineBit aPlaneLineBits[NUM_PLANE_LINE_BITS + 1];
float PlanePathPosition[NUM_AIRLINERS], OldPlanePathPosition[NUM_AIRLINERS], PlanePathSpeed[NUM_AIRLINERS];
float PlanePath2Position[NUM_LIGHT_PLANES], PlanePath2Speed[NUM_LIGHT_PLANES];
float PlanePath3Position[NUM_PATH_HELIS], PlanePath3Speed[NUM_PATH_HELIS];

static const uint32_t ROUND = 1 << 19; // ms: every round takes as long, whatever its length

// ---------------------------------------------------------------- courses

static void Free(CFlightCourse &course) {
    delete[] course.points;
    course = CFlightCourse();
}

static void LoadCourse(CFlightCourse &course, const char *file, bool isClosed) {
    const float SPEED = 50.0f; // m/s
    if(course.points)
        return;
    course.points = CPlane::LoadPath(file, course.numPoints, course.length, isClosed);
    course.duration = course.length / SPEED;
}

// Where the ground ends, and where it begins again.
static void FindRunway(const CFlightCourse &course) {
    const float GROUND = 14.0f; // m, that of the airfield
    LandingPoint = TakeOffPoint = -1.0f;
    for(int32_t i = 0; i < course.numPoints; i++)
        if(course.points[i].z < GROUND) {
            course.points[i].z = GROUND;
            course.points[i].onGround = true;
        }
    for(int32_t i = 0; i < course.numPoints; i++) {
        const CPathPoint &point = course.points[i];
        const bool wasOnGround = course.points[(i + course.numPoints - 1) % course.numPoints].onGround;
        if(point.onGround && !wasOnGround)
            LandingPoint = point.distance;
        else if(!point.onGround && wasOnGround)
            TakeOffPoint = point.distance;
    }
}

// It rolls, gains speed, flies, slows down and rolls again.
static void PlanRound(CFlightCourse &course) {
    const float ROLLS = 5.0f, FLIES = 50.0f, CHANGE = 500.0f; // m/s, m/s, m in which it changes its speed
    const float CHANGE_TIME = 18.181818f, ACCELERATION = 1.2375f;
    const float changes = TakeOffPoint - CHANGE, rests = LandingPoint + CHANGE;
    CPlaneLineBit *bit = aPlaneLineBits;
    float time = 0.0f;
    const auto add = [&](CPlaneLineBit::eType type, float position, float speed, float acceleration, float lasts) {
        *bit++ = { type, time, position, speed, acceleration };
        time += lasts;
    };
    add(CPlaneLineBit::STEADY, 0.0f, ROLLS, 0.0f, changes / ROLLS);
    add(CPlaneLineBit::ACCELERATES, changes, ROLLS, ACCELERATION, CHANGE_TIME);
    add(CPlaneLineBit::STEADY, TakeOffPoint, FLIES, 0.0f, (LandingPoint - TakeOffPoint) / FLIES);
    add(CPlaneLineBit::ACCELERATES, LandingPoint, FLIES, -ACCELERATION, CHANGE_TIME);
    add(CPlaneLineBit::STEADY, rests, ROLLS, 0.0f, (course.length - rests) / ROLLS);
    add(CPlaneLineBit::STANDS, course.length, 0.0f, 0.0f, 0.0f);
    course.duration = aPlaneLineBits[NUM_PLANE_LINE_BITS].startTime;
}

static bool HasRunway() { return TakeOffPoint >= 0.0f && LandingPoint > TakeOffPoint; }

// ---------------------------------------------------------------- planes

static CPlane *Make(int model, int index) {
    CPlane *plane = new CPlane(model, VEHICLE_CREATED_PERMANENT);
    if(!plane)
        return nullptr;
    plane->m_planeIndex = static_cast<int16_t>(index);
    return plane;
}

// Those that go with the player, and those of missions.
static CPlane *MakeLocked(int model, int index) {
    CPlane *plane = Make(model, index);
    if(!plane)
        return nullptr;
    plane->SetPosition(ZERO_VECTOR);
    plane->m_entityStatus = STATUS_ABANDONED;
    plane->bIsLocked = true;
    return plane;
}

template <class Act>
static void ForEachPlane(Act act) {
    for(CVehicle *vehicle : *CPools::ms_pVehiclePool) {
        if(CPlane *plane = As<CPlane>(vehicle))
            act(*plane);
    }
}

static void Delete(CPlane *plane) { CWorld::RemoveAndDelete(plane); }

static void SendAirliners() {
    if(!HasRunway() || !CModelInfo::IsPlaneModel(MODEL_AIRLINER))
        return;
    bool isThere[NUM_AIRLINERS] = {};
    ForEachPlane([&](const CPlane &plane) {
        if(plane.m_modelIndex == MODEL_AIRLINER)
            isThere[plane.m_planeIndex] = true;
    });
    CStreaming::LoadAllRequestedModels(false);
    CStreaming::LoadNow(MODEL_AIRLINER, 0);
    for(int i = 0; i < NUM_AIRLINERS; i++)
        if(!isThere[i] && CStreaming::IsLoaded(MODEL_AIRLINER))
            if(CPlane *plane = Make(MODEL_AIRLINER, i))
                CWorld::Add(plane);
}

// ---------------------------------------------------------------- of missions

static struct Mission {
    enum eStatus { NONE, FLIES, DESTROYED, LANDED }; // nothing lands yet
    CPlane *plane;                                   // registered
    eStatus status;
    uint32_t startTime;

    void Start(bool CPlane::*mark) {
        if(status == FLIES && plane) {
            CPlane *old = plane;
            SetReference(plane, nullptr);
            Delete(old);
        }
        CStreaming::LoadNow(MODEL_LIGHT_PLANE, 0);
        CPlane *made = LightPlaneCourse.points ? MakeLocked(MODEL_LIGHT_PLANE, 0) : nullptr;
        if(!made)
            return;
        made->*mark = true;
        CWorld::Add(made);
        SetReference(plane, made);
        status = FLIES;
        startTime = Now();
    }
    void End() {
        SetReference(plane, nullptr);
        status = DESTROYED;
    }
    CVector GetPlace() const { return plane ? plane->GetPosition() : ZERO_VECTOR; }
} drugRun, dropOff;

void CPlane::CreateIncomingCesna() {
    drugRun.Start(&CPlane::m_isDrugRunCesna);
    kx7_debug("CPlane::CreateIncomingCesna(void)\n");
}
void CPlane::CreateDropOffCesna() {
    dropOff.Start(&CPlane::m_isDropOffCesna);
    kx7_debug("CPlane::CreateDropOffCesna(void)\n");
}
CVector CPlane::FindDrugPlaneCoordinates() { return drugRun.GetPlace(); }
CVector CPlane::FindDropOffCesnaCoordinates() { return dropOff.GetPlace(); }
bool CPlane::HasCesnaLanded() { return drugRun.status == Mission::LANDED; }
bool CPlane::HasCesnaBeenDestroyed() { return drugRun.status == Mission::DESTROYED; }
bool CPlane::HasDropOffCesnaBeenShotDown() { return dropOff.status == Mission::DESTROYED; }

void CPlane::ReportScriptedEnd() {
    if(m_isDrugRunCesna)
        drugRun.End();
    if(m_isDropOffCesna)
        dropOff.End();
}

// ---------------------------------------------------------------- from start to end

static uint32_t LastTimeInPlane, LastTimeNotInPlane;
static bool bCesnasActivated, bHelisActivated;

void CPlane::InitPlanes() {
    drugRun.status = dropOff.status = Mission::NONE;
    RemoveTemporaryPlanes();
    LastTimeInPlane = LastTimeNotInPlane = Now();
    if(!AirlinerCourse.points) {
        LoadCourse(AirlinerCourse, "data\\paths\\flight.dat", true);
        FindRunway(AirlinerCourse);
        if(HasRunway())
            PlanRound(AirlinerCourse);
    }
    LoadCourse(LightPlaneCourse, "data\\paths\\flight2.dat", true);
    LoadCourse(HeliCourse, "data\\paths\\flight3.dat", false);
    SendAirliners();
}

void CPlane::Shutdown() {
    for(CFlightCourse *course : { &AirlinerCourse, &LightPlaneCourse, &HeliCourse })
        Free(*course);
}

// ---------------------------------------------------------------- where they are

// Those of one course start evenly spread over the round.
static float GetPartOfRound(int index, uint32_t gap) {
    const uint32_t time = (Now() + static_cast<uint32_t>(index) * gap) % ROUND;
    return static_cast<float>(time) / static_cast<float>(ROUND);
}

static void MoveAirliners() {
    const float stretch = AirlinerCourse.duration * 1000.0f / static_cast<float>(ROUND);
    for(int i = 0; i < NUM_AIRLINERS; i++) {
        const float time = AirlinerCourse.duration * GetPartOfRound(i, ROUND / NUM_AIRLINERS);
        const CPlaneLineBit *bit = aPlaneLineBits;
        while(bit < aPlaneLineBits + NUM_PLANE_LINE_BITS - 1 && bit[1].startTime <= time)
            bit++;
        const float since = time - bit->startTime;
        OldPlanePathPosition[i] = PlanePathPosition[i];
        PlanePathPosition[i] = bit->position + (bit->speed + bit->acceleration * since) * since;
        PlanePathSpeed[i] = (bit->speed + 2.0f * bit->acceleration * since) * stretch;
    }
}

template <int NUM>
static void MoveOthers(const CFlightCourse &course, uint32_t gap, float (&positions)[NUM], float (&speeds)[NUM]) {
    for(int i = 0; i < NUM; i++) {
        positions[i] = course.length * GetPartOfRound(i, gap);
        speeds[i] = course.length * 1000.0f / static_cast<float>(ROUND);
    }
}

// ---------------------------------------------------------------- company for a player who flies

static const uint32_t NOTICED_AFTER = 10000; // ms

static bool Send(int model, int count, const CFlightCourse &course) {
    if(!course.points || !CModelInfo::GetModelInfo(model))
        return true;
    if(!CStreaming::IsLoaded(model)) {
        CStreaming::RequestModel(model, 0);
        return false;
    }
    for(int i = 0; i < count; i++)
        if(CPlane *plane = MakeLocked(model, i)) {
            plane->m_isTemporary = true;
            CWorld::Add(plane);
        }
    return true;
}

static bool IsPlayerFlying() {
    const CVehicle *vehicle = FindPlayerVehicle();
    return vehicle && vehicle->IsAircraft();
}

static void KeepCompany() {
    if(IsPlayerFlying()) {
        LastTimeInPlane = Now();
        if(LastTimeInPlane - LastTimeNotInPlane > NOTICED_AFTER) {
            bCesnasActivated = bCesnasActivated || Send(MODEL_LIGHT_PLANE, NUM_LIGHT_PLANES, LightPlaneCourse);
            bHelisActivated = bHelisActivated || Send(MODEL_POLICE_HELI, NUM_PATH_HELIS, HeliCourse);
        }
    } else
        LastTimeNotInPlane = Now();
    if((bCesnasActivated || bHelisActivated) && Now() - LastTimeInPlane > NOTICED_AFTER)
        CPlane::RemoveTemporaryPlanes();
}

void CPlane::RemoveTemporaryPlanes() {
    ForEachPlane([](CPlane &plane) {
        if(plane.m_isTemporary)
            Delete(&plane);
    });
    bCesnasActivated = bHelisActivated = false;
}

void CPlane::UpdatePlanes() {
    if(CReplay::IsPlayingBack())
        return;
    if(HasRunway())
        MoveAirliners();
    MoveOthers(LightPlaneCourse, ROUND / NUM_LIGHT_PLANES, PlanePath2Position, PlanePath2Speed);
    MoveOthers(HeliCourse, ROUND / NUM_PATH_HELIS, PlanePath3Position, PlanePath3Speed);
    KeepCompany();
}

// ---------------------------------------------------------------- what hits them

bool CPlane::TestRocketCollision(const CVector *position) {
    const float RADIUS = 25.0f; // m
    const uint32_t CRIME_ID = 1983;
    bool isHit = false;
    ForEachPlane([&](CPlane &plane) {
        const bool canBeHit = plane.m_modelIndex == MODEL_AIRLINER || plane.m_modelIndex == MODEL_LIGHT_PLANE;
        if(!canBeHit || plane.m_isCrashing || (plane.GetPosition() - *position).MagnitudeSqr() >= RADIUS * RADIUS)
            return;
        plane.m_isCrashing = true;
        plane.m_crashFrame = CTimer::GetEffectFrameNumber();
        isHit = true;
        if(CPlayerPed *player = FindPlayerPed()) {
            const int index = CPools::ms_pVehiclePool->GetJustIndex(&plane);
            player->m_pWanted->RegisterCrime_Immediately(CRIME_DESTROY_PLANE, plane.GetPosition(),
                                                         static_cast<uint32_t>(index) + CRIME_ID, false);
        }
    });
    return isHit;
}
