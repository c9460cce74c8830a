#pragma once

#include "core/math/Vector.h"
#include "core/pools/Pool.h"

// Where a scene plays: on the ground, so many metres before the camera and to the right of its view. Where there is no
// ground, at the height of the camera.
CVector FindStage(float ahead, float aside = 0.0f, bool *hasGround = nullptr);
CVector PutOnGround(const CVector &place, bool *hasGround = nullptr); // the same below any place
CVector GetViewOnMap();                                               // where the camera looks, of length 1

// The one nearest to a place of all that `counts(entity)` accepts, or null.
template <class T, class Counts>
T *FindNearest(CPool<T> &pool, const CVector &place, Counts counts) {
    T *nearest = nullptr;
    float least = 0.0f;
    for(T *entity : pool) {
        const float distance = (entity->GetPosition() - place).MagnitudeSqr();
        if(!counts(*entity) || (nearest && distance >= least))
            continue;
        nearest = entity;
        least = distance;
    }
    return nearest;
}
