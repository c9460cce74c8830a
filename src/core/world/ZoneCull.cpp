#include "core/world/ZoneCull.h"

#include "core/camera/Camera.h"
#include "core/debug/Debug.h"
#include "core/files/DataFile.h"
#include "core/game/Timer.h"
#include "core/math/Numbers.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "entities/Building.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>

CAttributeZone CCullZones::aAttributeZones[NUMATTRIBZONES];
int32_t CCullZones::NumAttributeZones;
uint32_t CCullZones::CurrentFlags_Camera;
uint32_t CCullZones::CurrentFlags_Player;
int32_t CCullZones::CurrentWantedLevelDrop_Player;
bool CCullZones::bCurrentSubwayIsInvisible;
bool CCullZones::bAtBeachForAudio;

void CCullZones::Init() {
    NumAttributeZones = 0;
    CurrentWantedLevelDrop_Player = 0;
    CurrentFlags_Camera = 0;
    CurrentFlags_Player = 0;
    bCurrentSubwayIsInvisible = false;
}

void CCullZones::AddCullZone(const CVector &, float minX, float maxX, float minY, float maxY, float minZ, float maxZ,
                             uint16_t attributes, int16_t wantedLevelDrop) {
    if(!KX7_CHECK(NumAttributeZones < NUMATTRIBZONES))
        return CDataFile::NoRoom(NUMATTRIBZONES, "records of the section cull");
    const auto whole = [](float metres) { return static_cast<int16_t>(std::clamp(truncToInt(metres), -32768, 32767)); };
    aAttributeZones[NumAttributeZones++] = { whole(minX), whole(maxX), whole(minY), whole(maxY),
                                             whole(minZ), whole(maxZ), attributes,  wantedLevelDrop };
}

static bool IsInside(const CVector &position, const CAttributeZone &zone) {
    return position.x >= zone.minX && position.x <= zone.maxX && position.y >= zone.minY && position.y <= zone.maxY &&
           position.z >= zone.minZ && position.z <= zone.maxZ;
}

int32_t CCullZones::FindAttributesForCoors(CVector position, int32_t *wantedLevelDrop) {
    int32_t attributes = 0, drop = 0;
    for(int i = 0; i < NumAttributeZones; i++)
        if(IsInside(position, aAttributeZones[i])) {
            attributes |= aAttributeZones[i].attributes;
            drop = std::max<int32_t>(drop, aAttributeZones[i].wantedLevelDrop);
        }
    if(wantedLevelDrop)
        *wantedLevelDrop = drop;
    return attributes;
}

CAttributeZone *CCullZones::FindZoneWithStairsAttributeForPlayer() {
    const CVector player = FindPlayerCoors();
    for(int i = 0; i < NumAttributeZones; i++)
        if((aAttributeZones[i].attributes & CULLZONE_STAIRS) && IsInside(player, aAttributeZones[i]))
            return &aAttributeZones[i];
    return nullptr;
}

void CCullZones::Update() {
    switch(CTimer::GetTurn(8)) {
    case 0:
    case 4: UpdateAtBeachForAudio(); break;
    case 2: {
        CurrentFlags_Camera = FindAttributesForCoors(TheCamera.m_vecGameCamPos, nullptr);
        const bool isInvisible = !(CurrentFlags_Camera & CULLZONE_SUBWAY_VISIBLE);
        if(bCurrentSubwayIsInvisible != isInvisible)
            MarkSubwayAsInvisible(isInvisible);
        bCurrentSubwayIsInvisible = isInvisible;
        break;
    }
    case 6: CurrentFlags_Player = FindAttributesForCoors(FindPlayerCoors(), &CurrentWantedLevelDrop_Player); break;
    }
}

void CCullZones::UpdateAtBeachForAudio() {
    const CVector &camera = TheCamera.GetPosition();
    bAtBeachForAudio = IsPointWithinArbitraryArea(camera.x, camera.y, 400.0f, -1644.4f, 751.9f, 1267.8f, 971.9f,
                                                  1216.2f, 840.0f, -1744.0f);
}

template <class T>
static void HideSubway(const CPool<T> &pool, bool isInvisible) {
    for(T *entity : pool)
        if(entity->bIsSubway)
            entity->bIsVisible = !isInvisible;
}

void CCullZones::MarkSubwayAsInvisible(bool isInvisible) {
    HideSubway(*CPools::ms_pBuildingPool, isInvisible);
    HideSubway(*CPools::ms_pTreadablePool, isInvisible);
    for(CVehicle *vehicle : *CPools::ms_pVehiclePool)
        if(vehicle->IsTrain() && vehicle->bIsSubway)
            vehicle->bIsVisible = !isInvisible;
}

bool IsPointWithinArbitraryArea(float x, float y, float x1, float y1, float x2, float y2, float x3, float y3, float x4,
                                float y4) {
    const CVector2D corners[] = { { x1, y1 }, { x2, y2 }, { x3, y3 }, { x4, y4 } };
    bool isLeft = false, isRight = false;
    for(int i = 0; i < 4; i++) {
        const CVector2D &from = corners[i], edge = corners[(i + 1) % 4] - from;
        const float side = CrossProduct2D(edge, CVector2D(x, y) - from);
        isLeft |= side > 0.0f;
        isRight |= side < 0.0f;
    }
    return !isLeft || !isRight;
}
