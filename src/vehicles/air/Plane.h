// vehicles/air: planes, helicopters and their routes.
#pragma once

#include "vehicles/air/FlightPath.h"
#include "vehicles/base/Vehicle.h"

namespace rw {
struct Frame;
}

const int NUM_PLANE_NODES = 4;

// An aeroplane or helicopter that goes round a fixed path by the clock.
class CPlane : public CVehicle {
public:
    rw::Frame *m_aPlaneNodes[NUM_PLANE_NODES] = {};
    float m_rotorAngle = 0.0f;
    int16_t m_planeIndex = 0; // place on its path
    bool m_isFar = false;     // from the camera: moves only now and then
    int16_t m_pathNode = 0;
    float m_pathSpeed = 0.0f;
    uint32_t m_crashFrame = 0;
    bool m_isCrashing = false;
    bool m_isDrugRunCesna = false;
    bool m_isDropOffCesna = false;
    bool m_isTemporary = false;

    explicit CPlane(eVehicleCreator createdBy) : CVehicle(createdBy) {
        m_vehType = VEHICLE_TYPE_PLANE;
        m_entityStatus = STATUS_PLANE;
        bRespondsToCollision = false;
        bIsBigBuilding = true; // seen from afar
    }

    // The points of a path file, to be deleted with delete[]; null, with a count and length of 0, when there are none.
    // A closed path goes on from its last point to its first, which counts for its length.
    static CPathPoint *LoadPath(const char *file, int32_t &outCount, float &outLength, bool closed);
};
