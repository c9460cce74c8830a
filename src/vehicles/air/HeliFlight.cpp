// How it flies: not by forces, but a little nearer to where it wants to be in each frame.

#include "audio/RzAudio.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "core/world/World.h"
#include "renderer/sky/Weather.h"
#include "vehicles/air/Heli.h"

#include <algorithm>
#include <cmath>

// m; ground and buildings end far below it
static const float SKY = 1000.0f;

struct CHeli::Way {
    CVector2D direction; // 0 when it is there
    float distance;      // m, on the map
    bool isBlocked;      // something ahead is higher than it flies
};

static bool IsFreeOfBuildings(const CVector &place, CEntity *ignore) {
    const float RADIUS = 2.0f;
    return !CWorld::TestSphereAgainstWorld(place, RADIUS, ignore, BUILDINGS);
}

bool CHeli::SeesPlayer() const { return CWorld::GetIsLineOfSightClear(GetPosition(), FindPlayerCoors(), BUILDINGS); }

// ---------------------------------------------------------------- the way to the player

static float FindGround(const CVector2D &place) {
    bool isFound = false;
    const float ground = CWorld::FindGroundZFor3DCoord(place.x, place.y, SKY, &isFound);
    return isFound ? ground : 0.0f;
}

CHeli::Way CHeli::FindWay() {
    const float LOW = 20.0f, CLOSE = 2.0f, FASTEST = 0.3f; // m, m, m in a step
    const bool isOnRoute = m_heliKind == HELI_FLY_BY && m_status != HELI_STATUS_SHOT_DOWN;
    const CVector &place = GetPosition();
    const CVector player = FindPlayerCoors();
    CVector target = isOnRoute ? FollowRoute() : player;
    if(!isOnRoute && m_status == HELI_STATUS_FLY_AWAY && place.z > LOW)
        target.x = target.y = 0.0f;

    Way way = { target - place, 0.0f, false };
    way.distance = way.direction.Magnitude();
    way.direction = way.distance > 0.0f ? way.direction / way.distance : CVector2D(0.0f, 0.0f);
    if(isOnRoute)
        return way;

    // A tower ahead counts before it is under the rotor.
    float ground = FindGround(place);
    if(m_status == HELI_STATUS_CHASE || m_status == HELI_STATUS_FLY_AWAY)
        for(const float ahead : { 20.0f, 40.0f, 60.0f, 90.0f })
            if(ahead < way.distance)
                ground = std::max(ground, FindGround(CVector2D(place) + way.direction * ahead));
    const bool looksAround = m_status == HELI_STATUS_HOVER_AROUND || m_status == HELI_STATUS_SHOT_DOWN;
    const float above = looksAround ? 8.0f + m_heightOffset : m_status == HELI_STATUS_HOVER ? 8.0f : 12.0f;
    m_targetZ = std::max(ground, player.z) + above;
    way.isBlocked = ground > place.z - CLOSE && m_status != HELI_STATUS_SHOT_DOWN;
    // It pulls up hard, but not so hard that it shoots far above the roof.
    const float fastest = std::min(std::sqrt(2.0f * 0.001f * std::max(m_targetZ - place.z, 0.0f)), FASTEST);
    if(way.isBlocked && m_vecMoveSpeed.z < fastest)
        m_vecMoveSpeed.z = std::min(m_vecMoveSpeed.z + 0.01f * CTimer::ms_fTimeStep, fastest);
    m_vecMoveSpeed.z = std::clamp(m_vecMoveSpeed.z, -FASTEST, FASTEST);
    return way;
}

void CHeli::ChooseStatus(const Way &way) {
    const bool isFlyBy = m_heliKind == HELI_FLY_BY;
    if(IsHovering()) {
        const float leaves = isFlyBy ? 8.0f : 40.0f - 10.0f * m_heliIndex; // m
        if(way.distance > leaves)
            m_status = HELI_STATUS_CHASE;
        else if(m_swatLeft > 0)
            SendDownSwat();
    } else if(m_status == HELI_STATUS_CHASE) {
        const float arrives = isFlyBy ? 4.0f : 30.0f - 7.5f * m_heliIndex;
        if(way.distance < 1.0f || (way.distance < arrives && SeesPlayer()))
            m_status = HELI_STATUS_HOVER;
    }
}

// One that cannot see the player feels its way round the building between them, and one that falls drifts until it
// touches something.
CVector2D CHeli::LookForGap(const Way &way) {
    const float HIGHEST = 30.0f; // m
    const float frames = CTimer::GetTunedFrames();
    const bool isFalling = m_status == HELI_STATUS_SHOT_DOWN;
    CVector2D sideways(0.0f, 0.0f);
    if(!isFalling && m_status != HELI_STATUS_HOVER_AROUND) {
        if(m_heightOffset >= 2.0f)
            m_heightOffset -= 2.0f * frames;
        return sideways;
    }
    if(isFalling)
        m_heightOffset -= 0.05f * CTimer::ms_fTimeStep;
    if((Now() / 267 + m_randomSeed) & 1) // half of the time
        return sideways;
    const float side = m_probeRight ? 1.0f : -1.0f;
    if(IsFreeOfBuildings(GetPosition() + GetRight() * (4.0f * side), this))
        sideways = CVector2D(way.direction.y, -way.direction.x) * (side * (isFalling ? 0.15f : 0.05f));
    else {
        m_probeRight = !m_probeRight;
        m_heightOffset += (isFalling ? -5.0f : 5.0f) * frames;
    }
    m_heightOffset = std::min(m_heightOffset, HIGHEST);
    const auto isFree = [this](float along) { return IsFreeOfBuildings(GetPosition() + GetForward() * along, this); };
    if(isFalling && (!isFree(1.5f) || !isFree(-1.5f)))
        m_crashTime = CTimer::m_snPreviousTimeInMilliseconds;
    return sideways;
}

// ---------------------------------------------------------------- a route that it flies for a mission

namespace {

struct Route {
    const CVector *points;
    int last; // behind it the next stage comes
    uint8_t nextStage;
    int nextPoint;
};

const CVector TesmiraTarget[] = { { -478, 227, 77 },  { -677, 206, 66 },  { -907, 210, 60 }, { -1095, 242, 53 },
                                  { -1152, 278, 51 }, { -1161, 341, 46 }, { -1161, 341, 30 } };
const CVector DamPath[] = { { -1191, 350, 42 }, { -1176, 388, 37 }, { -1128, 429, 28 },
                            { -1072, 447, 28 }, { -1007, 449, 31 }, { -971, 416, 33 } };
const CVector ShortPath[] = { { -974, 340, 41 }, { -1036, 312, 38 }, { -1112, 317, 32 }, { -1173, 294, 39 } };
const CVector LongPath[] = { { -934, 371, 57 },  { -905, 362, 90 },  { -906, 488, 105 }, { -1063, 548, 100 },
                             { -1204, 451, 81 }, { -1233, 346, 79 }, { -1207, 308, 70 } };

const Route rounds[] = { { DamPath, 5, FLY_BY_SHORT_ROUND, 0 },
                         { ShortPath, 2, FLY_BY_DAM, 1 },
                         { LongPath, 6, FLY_BY_DAM, 0 } };

} // namespace

static int32_t PathPoint;

CVector CHeli::FollowRoute() {
    const float REACHED = 9.0f, PARKED_HEIGHT = 31.55f; // m
    const float drawnIn = CTimer::GetTunedShare(0.01f);
    const auto isAt = [&](const CVector &point) { return (GetPosition() - point).Magnitude2D() < REACHED; };
    const auto drawTo = [&](const CVector &point) { SetPosition(GetPosition() + (point - GetPosition()) * drawnIn); };
    CVector target = GetPosition();
    switch(m_flyByStage) {
    case FLY_BY_LANDS: {
        const CVector &pad = TesmiraTarget[FLY_BY_LANDS];
        drawTo(CVector(pad.x, pad.y, GetPosition().z));
        target = pad;
        if(GetPosition().z <= PARKED_HEIGHT)
            m_flyByStage = FLY_BY_PARKED;
        break;
    }
    case FLY_BY_PARKED:
        m_vecMoveSpeed = ZERO_VECTOR;
        SetPosition(CVector(GetPosition().x, GetPosition().y, PARKED_HEIGHT));
        target = GetPosition();
        break;
    case FLY_BY_TAKES_OFF:
        target.z += 74.0f;
        if(GetPosition().z > 40.0f) {
            PathPoint = 2;
            m_flyByStage = FLY_BY_DAM;
        }
        break;
    case FLY_BY_DAM:
    case FLY_BY_SHORT_ROUND:
    case FLY_BY_LONG_ROUND: {
        const Route &round = rounds[m_flyByStage - FLY_BY_DAM];
        PathPoint = std::clamp(PathPoint, 0, round.last);
        target = round.points[PathPoint];
        if(!isAt(target))
            break;
        if(PathPoint == round.last) {
            m_flyByStage = round.nextStage;
            PathPoint = round.nextPoint;
        } else
            PathPoint++;
        break;
    }
    case FLY_BY_LEAVES: target.z += 200.0f; break;
    default:
        if(m_flyByStage > FLY_BY_LEAVES)
            return ZERO_VECTOR;
        target = TesmiraTarget[m_flyByStage];
        if(isAt(target)) {
            m_flyByStage++;
            if(m_flyByStage == FLY_BY_LANDS)
                drawTo(target);
        }
        break;
    }
    m_targetZ = target.z;
    return target;
}

// ---------------------------------------------------------------- one frame

void CHeli::Move(const CVector2D &wantedSpeed) {
    CVector2D change = wantedSpeed - CVector2D(m_vecMoveSpeed);
    const float size = change.Magnitude(), most = 0.002f * CTimer::ms_fTimeStep;
    if(size > most)
        change *= most / size;
    m_vecMoveSpeed.x += change.x;
    m_vecMoveSpeed.y += change.y;
    SetPosition(GetPosition() + CVector(m_vecMoveSpeed.x, m_vecMoveSpeed.y, 0.0f) * CTimer::ms_fTimeStep);
}

void CHeli::Climb() {
    const bool isLeaving = m_status == HELI_STATUS_FLY_AWAY;
    if(isLeaving)
        m_targetZ = 1000.0f;
    const bool bobs = (Now() + 800u * m_heliIndex) & 0x800;
    const float height = m_targetZ + 5.0f * m_heliIndex + (bobs ? 2.0f : 0.0f);
    const float wanted = (height - GetPosition().z) * 0.01f;
    float step = 0.001f * CTimer::ms_fTimeStep * (isLeaving ? 1.5f : 1.0f);
    if(wanted > m_vecMoveSpeed.z)
        step *= 1.5f;
    CGeneral::StepTowards(m_vecMoveSpeed.z, wanted, step);
    SetPosition(GetPosition() + CVector(0.0f, 0.0f, m_vecMoveSpeed.z * CTimer::ms_fTimeStep));
}

void CHeli::Turn(const Way &way) {
    const float NEAR = 8.0f, STRAIGHT = 0.4f, FAST = 0.2f; // m, radians, radians in a step
    float wanted = 0.0f;
    if(way.distance >= NEAR) {
        const float yaw = CGeneral::GetATanOfXY(way.direction.x, way.direction.y);
        const float difference = CGeneral::LimitRadianAngle(yaw - m_heading);
        if(std::fabs(difference) > STRAIGHT)
            wanted = std::copysign(FAST, difference);
    }
    m_turnSpeed *= std::pow(0.995f, CTimer::ms_fTimeStep);
    CGeneral::StepTowards(m_turnSpeed, wanted, 0.0001f * CTimer::ms_fTimeStep);
    m_heading = std::fmod(m_heading + m_turnSpeed * CTimer::ms_fTimeStep, TWOPI);
}

// It leans the way it flies, though never so far that it would fall.
void CHeli::Pose() {
    const float STEEPEST = 0.6f; // tangent: 31 degrees
    CMatrix &matrix = GetMatrix();
    CVector2D lean = CVector2D(m_vecMoveSpeed) * 3.0f;
    if(const float size = lean.Magnitude(); size > STEEPEST)
        lean *= STEEPEST / size;
    CVector up(lean.x, lean.y, 1.0f);
    up.Normalise();
    const CVector ahead(std::cos(m_heading), std::sin(m_heading), 0.0f);
    matrix.right = CrossProduct(ahead, up);
    matrix.right.Normalise();
    matrix.forward = CrossProduct(up, matrix.right);
    matrix.up = up;
}

void CHeli::ProcessControl() {
    CWindModifiers::RegisterOne(GetPosition(), 1);
    const Way way = FindWay();
    ChooseStatus(way);
    const float fastest = way.distance > 100.0f ? 1.0f : way.distance > 75.0f ? 0.7f : 0.4f; // m in a step
    const bool stays = IsHovering() || m_status == HELI_STATUS_SHOT_DOWN || way.isBlocked;
    const CVector2D ahead = stays ? CVector2D(0.0f, 0.0f) : way.direction * fastest;
    Move(ahead + LookForGap(way));
    Climb();
    Turn(way);
    Pose();
    PointSearchLight();
    HoldRopes();

    RemoveAndAdd();
    bIsInSafePosition = true;
    ShowWhereItIs();
}
