#include "renderer/moving/Fluff.h"

#include "core/debug/Debug.h"
#include "core/files/SaveBuffer.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/pools/Pools.h"
#include "core/world/World.h"
#include "objects/Object.h"
#include "vehicles/air/Plane.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

CScriptPath CScriptPaths::aArray[NUM_PATHS];

// ---------------------------------------------------------------- one path

static bool isUsable(const CScriptPath &path) { return path.m_numPoints >= 2 && path.m_fTotalLength > 0.0f; }

void CScriptPath::InitialiseOne(int pathNumber, float objectLength) {
    Clear();
    char name[40];
    snprintf(name, sizeof(name), "data\\paths\\spath%d.dat", pathNumber);
    m_pPoints = CPlane::LoadPath(name, m_numPoints, m_fTotalLength, false);
    m_fSpeed = 1.0f;
    m_fPosition = 0.0f;
    m_fObjectLength = objectLength;
    if(isUsable(*this))
        m_state = SCRIPTPATH_LOADED;
    else
        kx7_usererror("%s is no way for anything", name);
}

static void takeOver(CObject *object, CObject *&slot) {
    SetReference(slot, object);
    object->bUsesGravity = false; // only the path moves it
}

void CScriptPath::SetObjectToControl(CObject *object) {
    CObject **const slot = std::find(m_pObjects, m_pObjects + MAX_OBJECTS, nullptr);
    if(!KX7_CHECK(object) || m_state == SCRIPTPATH_UNUSED || slot == m_pObjects + MAX_OBJECTS)
        return;
    takeOver(object, *slot);
    m_state = SCRIPTPATH_MOVING;
}

void CScriptPath::Clear() {
    delete[] m_pPoints;
    m_pPoints = nullptr;
    m_numPoints = 0;
    for(CObject *&object : m_pObjects)
        SetReference(object, nullptr);
    m_state = SCRIPTPATH_UNUSED;
}

void CScriptPath::FindCoorsFromDistanceOnPath(float distance, float *x, float *y, float *z) const {
    if(m_numPoints <= 0)
        return;
    const CPathPoint *const begin = m_pPoints, *const end = begin + m_numPoints;
    const CPathPoint *next =
        std::find_if(begin, end, [distance](const CPathPoint &point) { return point.distance > distance; });
    const CPathPoint &from = next == begin ? *next : next[-1], &to = next == end ? end[-1] : *next;
    const float length = to.distance - from.distance;
    const float t = length > 0.0f ? (distance - from.distance) / length : 0.0f;
    *x = from.x + (to.x - from.x) * t;
    *y = from.y + (to.y - from.y) * t;
    *z = from.z + (to.z - from.z) * t;
}

void CScriptPath::PlaceObject(CObject &object, const CVector &back, const CVector &front) const {
    const CMatrix before = object.GetMatrix();
    CMatrix &matrix = object.GetMatrix();
    matrix.forward = front - back;
    matrix.forward.Normalise();
    matrix.right = CrossProduct(matrix.forward, CVector(0.0f, 0.0f, 1.0f));
    matrix.right.Normalise();
    matrix.up = CrossProduct(matrix.right, matrix.forward);
    matrix.pos = (front + back) * 0.5f;
    matrix.UpdateRW();
    object.UpdateRwFrame();

    const CVector moved = matrix.pos - before.pos;
    if(object.m_entryInfoList.first && moved.MagnitudeSqr() > 0.0f) { // it may have come into other sectors
        object.Remove();
        object.Add();
    }
    const auto heading = [](const CMatrix &m) { return m.forward.Heading(); };
    const float step = std::max(CTimer::ms_fTimeStep, 0.01f);
    object.m_vecMoveSpeed = moved / step;
    object.m_vecTurnSpeed = CVector(0.0f, 0.0f, CGeneral::LimitRadianAngle(heading(matrix) - heading(before)) / step);
    object.m_vecMoveFriction = object.m_vecTurnFriction = ZERO_VECTOR;
}

void CScriptPath::Update() {
    if(m_state != SCRIPTPATH_MOVING || !isUsable(*this))
        return;
    m_fPosition = std::clamp(m_fPosition + m_fSpeed * CTimer::ms_fTimeStep / STEPS_PER_SECOND, 0.0f, m_fTotalLength);
    CVector back, front;
    FindCoorsFromDistanceOnPath(std::max(m_fPosition - m_fObjectLength * 0.5f, 0.0f), &back.x, &back.y, &back.z);
    FindCoorsFromDistanceOnPath(std::min(m_fPosition + m_fObjectLength * 0.5f, m_fTotalLength), &front.x, &front.y,
                                &front.z);
    for(CObject *object : m_pObjects)
        if(object)
            PlaceObject(*object, back, front);
}

// ---------------------------------------------------------------- all of them

void CScriptPaths::Init() {
    for(CScriptPath &path : aArray)
        path.Clear();
}

void CScriptPaths::Shutdown() { Init(); }

void CScriptPaths::Update() {
    for(CScriptPath &path : aArray)
        path.Update();
}

bool CScriptPaths::IsOneActive() {
    return std::any_of(aArray, aArray + NUM_PATHS, [](const CScriptPath &path) {
        return path.m_state == CScriptPath::SCRIPTPATH_MOVING && path.m_fSpeed != 0.0f;
    });
}

int CScriptPaths::FindUnused() {
    for(int i = 0; i < NUM_PATHS; i++)
        if(aArray[i].m_state == CScriptPath::SCRIPTPATH_UNUSED)
            return i;
    return -1;
}

// ---------------------------------------------------------------- saved games

// i32 count, 4 zeros, f32 length, speed, position, object length, i32 state, six i32 objects (pool index + 1, 0: none);
// then count points: 4 * f32, u8, 3 zeros.
static const uint32_t HEADER_SIZE = 52;

void CScriptPaths::Save(uint8_t *buffer, uint32_t *size) {
    if(!KX7_CHECK(buffer) || !KX7_CHECK(size))
        return;
    *size = 0;
    for(const CScriptPath &path : aArray)
        *size += HEADER_SIZE + static_cast<uint32_t>(path.m_numPoints) * sizeof(CPathPoint);
    CSaveWriter writer(buffer, *size);
    for(const CScriptPath &path : aArray) {
        writer.Write(path.m_numPoints);
        writer.WriteZeros(4); // where the points are in memory
        writer.Write(path.m_fTotalLength);
        writer.Write(path.m_fSpeed);
        writer.Write(path.m_fPosition);
        writer.Write(path.m_fObjectLength);
        writer.Write(path.m_state);
        for(CObject *object : path.m_pObjects)
            writer.Write(object ? CPools::ms_pObjectPool->GetJustIndex(object) + 1 : 0);
        for(int32_t i = 0; i < path.m_numPoints; i++) {
            const CPathPoint &point = path.m_pPoints[i];
            writer.Write(point.x);
            writer.Write(point.y);
            writer.Write(point.z);
            writer.Write(point.distance);
            writer.Write(point.onGround);
            writer.WriteZeros(3);
        }
    }
    writer.Finish(*size);
}

// False when the block cannot hold what it announces; the path is then unused.
static bool loadOne(CSaveReader &reader, uint32_t left, CScriptPath &path) {
    if(left < HEADER_SIZE)
        return false;
    const int32_t count = reader.Get<int32_t>();
    if(count < 0 || static_cast<uint32_t>(count) > (left - HEADER_SIZE) / sizeof(CPathPoint))
        return false;
    reader.Get<uint32_t>();
    const float LONGEST = 1.0e6f;
    path.m_fTotalLength = TakeBetween(reader.Get<float>(), 0.0f, LONGEST, 0.0f);
    path.m_fSpeed = TakeBetween(reader.Get<float>(), -1000.0f, 1000.0f, 0.0f);
    path.m_fPosition = TakeBetween(reader.Get<float>(), -LONGEST, LONGEST, 0.0f);
    path.m_fObjectLength = TakeBetween(reader.Get<float>(), -LONGEST, LONGEST, 0.0f);
    const int32_t state = reader.Get<int32_t>();
    int32_t objects[CScriptPath::MAX_OBJECTS];
    reader.Read(objects);
    path.m_numPoints = count;
    path.m_pPoints = count > 0 ? new CPathPoint[static_cast<size_t>(count)] : nullptr;
    for(int32_t i = 0; i < count; i++)
        reader.Read(path.m_pPoints[i]);
    const bool isOnMap = std::all_of(path.m_pPoints, path.m_pPoints + count, [](const CPathPoint &point) {
        return CWorld::CanBePlace(CVector(point.x, point.y, point.z));
    });
    if(!isOnMap || !isUsable(path) ||
       (state != CScriptPath::SCRIPTPATH_LOADED && state != CScriptPath::SCRIPTPATH_MOVING))
        return true; // whatever the file says, nothing can move on it
    path.m_state = static_cast<CScriptPath::eState>(state);
    for(int i = 0; i < CScriptPath::MAX_OBJECTS; i++) {
        const bool isInPool = objects[i] > 0 && objects[i] <= CPools::ms_pObjectPool->GetSize();
        if(CObject *object = isInPool ? CPools::ms_pObjectPool->GetSlot(objects[i] - 1) : nullptr)
            takeOver(object, path.m_pObjects[i]);
    }
    return true;
}

void CScriptPaths::Load(uint8_t *buffer, uint32_t size) {
    Init();
    CSaveReader reader(buffer, size);
    for(CScriptPath &path : aArray)
        if(!loadOne(reader, size - reader.GetCount(), path))
            break;
    reader.Finish();
}

// ---------------------------------------------------------------- instant replay

static CScriptPath keptPaths[CScriptPaths::NUM_PATHS]; // with points of their own

static CPathPoint *copyPoints(const CScriptPath &path) {
    if(path.m_numPoints == 0)
        return nullptr;
    CPathPoint *points = new CPathPoint[static_cast<size_t>(path.m_numPoints)];
    std::copy_n(path.m_pPoints, path.m_numPoints, points);
    return points;
}

// The pools and the list of references are put back as bytes, so the pointers to objects are, too.
static void copyPaths(const CScriptPath *from, CScriptPath *to) {
    for(int i = 0; i < CScriptPaths::NUM_PATHS; i++) {
        delete[] to[i].m_pPoints;
        to[i] = from[i];
        to[i].m_pPoints = copyPoints(from[i]);
    }
}

void CScriptPaths::Save_ForReplay() { copyPaths(aArray, keptPaths); }
void CScriptPaths::Load_ForReplay() { copyPaths(keptPaths, aArray); }
