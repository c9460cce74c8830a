#include "extras/scenes/BeforeCamera.h"

#include "core/camera/Camera.h"
#include "core/world/World.h"

CVector GetViewOnMap() { return CVector(TheCamera.m_fForwardX2D, TheCamera.m_fForwardY2D, 0.0f); }

CVector PutOnGround(const CVector &place, bool *hasGround) {
    bool found;
    const float ground = CWorld::FindGroundZFor3DCoord(place.x, place.y, place.z, &found);
    if(hasGround)
        *hasGround = found;
    return found ? CVector(place.x, place.y, ground) : place;
}

CVector FindStage(float ahead, float aside, bool *hasGround) {
    const CVector forward = GetViewOnMap(), right(forward.y, -forward.x, 0.0f);
    return PutOnGround(TheCamera.GetPosition() + forward * ahead + right * aside, hasGround);
}
