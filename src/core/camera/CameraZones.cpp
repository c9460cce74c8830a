#include "control/places/Garages.h"
#include "core/camera/CameraChoice.h"
#include "core/world/World.h"
#include "core/world/ZoneCull.h"
#include "vehicles/base/Vehicle.h"

// Garages and stairs have no room for a camera behind the player: there it stands still and looks at him. The place is
// found once, when he comes in.

namespace {

struct Zone {
    CVector middle;
    float size;    // of stairs, the longer side
    bool isStairs; // or a garage
    float roof;    // of a garage
};

bool FindStairs(Zone &zone) {
    const CAttributeZone *stairs = CCullZones::FindZoneWithStairsAttributeForPlayer();
    if(!stairs)
        return false;
    zone.middle = CVector(stairs->minX + stairs->maxX, stairs->minY + stairs->maxY, stairs->minZ + stairs->maxZ) * 0.5f;
    zone.size = static_cast<float>(std::max(stairs->maxX - stairs->minX, stairs->maxY - stairs->minY));
    zone.isStairs = true;
    return true;
}

CVector FindPlace(const Zone &zone, const CVector &target, bool isPed) {
    bool found;
    const float ground = CWorld::FindGroundZFor3DCoord(target.x, target.y, target.z, &found);
    float height = (found ? ground : target.z - 0.2f) + 3.1f;
    if(!zone.isStairs && isPed)
        height = std::min(height, std::max(zone.roof, target.z));
    CVector way = target - zone.middle;
    way.z = 0.0f;
    way.Normalise();
    if(!zone.isStairs) {
        const float BEFORE_GARAGE = 13.0f; // m
        const CVector place = zone.middle + way * BEFORE_GARAGE;
        return CVector(place.x, place.y, height);
    }

    // One flight of stairs turns on itself.
    if(target.x > 376.0f && target.x < 383.0f && target.y > -496.0f && target.y < -489.0f && target.z > 11.6f &&
       target.z < 13.6f)
        return CVector(382.6f, -489.6f, height);
    for(const CVector &side : { way, -way }) {
        const CVector far = zone.middle + side * (2.0f * zone.size);
        if(CWorld::GetIsLineOfSightClear(CVector(far.x, far.y, height), target, BUILDINGS, { .seeThrough = true })) {
            way = side;
            break;
        }
    }
    const CVector place = zone.middle + way * (3.75f + 0.7f * zone.size);
    return CVector(place.x, place.y, height);
}

} // namespace

// Whether the fixed camera of a zone is wanted.
bool CCamera::ProcessZoneCamera(CEntity &target) {
    const bool isPed = target.IsPed();
    const bool usesStairs =
        (isPed || static_cast<CVehicle &>(target).IsBike()) && (CCullZones::CurrentFlags_Player & CULLZONE_STAIRS);
    Zone zone = {};
    bool isInside = usesStairs && FindStairs(zone);
    if(!isInside && !(isPed && m_bUseMouse3rdPerson) && CGarages::IsPointInAGarageCameraZone(target.GetPosition()))
        isInside = CGarages::FindCameraPoint(m_pGarageForCamera, zone.middle, zone.roof);

    const bool mayPlace = m_bFollowingPlayer || (!isPed && m_nWhoControls == CAMCONTROL_CINEMA);
    if(isInside && mayPlace && !m_bFixedModeSourceFromScript) {
        SetCamPositionForFixedMode(FindPlace(zone, target.GetPosition(), isPed), ZERO_VECTOR);
        m_bFixedModeSourceFromScript = true;
    }
    if(!isInside)
        m_bFixedModeSourceFromScript = false;

    const bool isWanted = isInside && (zone.isStairs || CGarages::CameraShouldBeOutside()) && m_bFollowingPlayer &&
                          m_bFixedModeSourceFromScript;
    m_bJustLeftZoneFixedCam = m_bZoneFixedCamActive && !isWanted;
    m_bZoneFixedCamActive = isWanted;
    return isWanted;
}
