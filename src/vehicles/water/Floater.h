#pragma once

#include "core/math/Matrix.h"

class CPhysical;
class CVehicle;

// How the water carries what lies in it: the box of the body is cut into three by three columns, and each is compared
// with the surface above it. One at a time: the results stay until the next call.
class cBuoyancy {
public:
    // One push upwards for the whole body, and the point where it acts, relative to the body's position. False, and
    // nothing is written, while the body is dry.
    bool ProcessBuoyancy(CPhysical *body, float buoyancy, CVector *impulsePoint, CVector *impulse);

    // Boats are carried at each column, less where they jump upwards, and more or less by the shape of the hull. The
    // push is added to impulse->z; the turning parts act on the boat at once, unless they are skipped. False only where
    // there is no water.
    bool ProcessBuoyancyBoat(CVehicle *boat, float buoyancy, CVector *impulsePoint, CVector *impulse,
                             bool skipTurnForces);

    float m_surfaceLevel = 0.0f;    // of the water at the body's position
    float m_submergedVolume = 0.0f; // 0 dry to 1 under water; boats go by the square of each column

private:
    bool FindSurface(CPhysical *body);
    void PreCalcSetup(CPhysical *body, float buoyancy);
    void SimpleCalcBuoyancy();
    float FindWaterLevel(const CVector &sample) const; // above the body's middle, in the body's space
    float SimpleSumBuoyancyData(const CVector &sample, float level, float volumeMultiplier);
    bool CalcBuoyancyForce(CVector *impulsePoint, CVector *impulse) const;
    float GetVolumeScale() const;
    template <class Visit>
    void ForEachColumn(Visit visit) const;

    CVector m_bodyPosition;
    CMatrix m_bodyMatrix;
    float m_buoyancyConstant;   // of the push that carries a body under water
    CVector m_boxMin, m_boxMax; // body space
    CVector m_sampleStep, m_stepScale;
    float m_sampleCount;
    bool m_anySubmerged;
    bool m_forBoat;
    CVector m_centreOfBuoyancy; // body space
};

extern cBuoyancy mod_Buoyancy;
