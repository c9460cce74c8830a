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
    static bool IsKindOf(const CEntity &entity) {
        return CVehicle::IsKindOf(entity) && static_cast<const CVehicle &>(entity).IsPlane();
    }

    rw::Frame *m_aPlaneNodes[NUM_PLANE_NODES] = {};
    float m_rotorAngle = 0.0f;
    int16_t m_planeIndex = 0; // place on its path
    bool m_isFar = false;     // from the camera: moves only now and then
    int16_t m_pathNode = 0;
    float m_pathSpeed = 0.0f;
    uint32_t m_crashFrame = 0; // GetEffectFrameNumber() then
    bool m_isCrashing = false;
    bool m_isDrugRunCesna = false;
    bool m_isDropOffCesna = false;
    bool m_isTemporary = false;

    // --- Plane.cpp
    CPlane(int model, eVehicleCreator createdBy);
    ~CPlane() override;

    void SetModelIndex(unsigned int id) override;
    void DeleteRwObject() override;
    void ProcessControl() override;
    void PreRender() override;
    void Render() override;

    // --- PlaneControl.cpp
    static void InitPlanes(); // reads the courses and sends out the airliners that are not there yet
    static void Shutdown();
    static void UpdatePlanes();
    static bool TestRocketCollision(const CVector *position); // whether it hits one
    static void RemoveTemporaryPlanes();                      // those that fly only while the player does
    static void Save() { RemoveTemporaryPlanes(); }
    static void Load() { RemoveTemporaryPlanes(); }

    // --- For scripts: PlaneControl.cpp
    static void CreateIncomingCesna();
    static void CreateDropOffCesna();
    static CVector FindDrugPlaneCoordinates();
    static CVector FindDropOffCesnaCoordinates();
    static bool HasCesnaLanded();
    static bool HasCesnaBeenDestroyed();
    static bool HasDropOffCesnaBeenShotDown();

    // --- FlightPath.cpp
    // The points of a path file, to be deleted with delete[]; null, with a count and length of 0, when there are none.
    // A closed path goes on from its last point to its first, which counts for its length.
    static CPathPoint *LoadPath(const char *file, int32_t &outCount, float &outLength, bool closed);

protected:
    // --- Plane.cpp
    explicit CPlane(eVehicleCreator createdBy); // a body without a model

private:
    struct Manner; // how a kind of plane lies on its course

    // --- Plane.cpp
    bool IsAirliner() const;
    void RegisterWhatItPulls() const;
    void Follow(const CFlightCourse &course, const Manner &manner, float position, float speed);
    float FindRise() const;
    void Crash();
    void CrashFrame(uint32_t frame);
    void ReportScriptedEnd(); // PlaneControl.cpp: to the mission that it flew for
};
