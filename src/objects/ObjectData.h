#pragma once

#include <cstdint>

const int NUMOBJECTINFO = 210;

// How the objects of a model behave when they are pushed, hit or broken.
struct CObjectInfo {
    float mass;
    float turnMass;
    float airResistance; // speed left after one time step
    float elasticity;
    float buoyancy;
    float uprootLimit; // impulse that knocks it loose
    float collisionDamageMultiplier;
    uint8_t collisionDamageEffect;
    uint8_t specialCollisionResponse;
    uint8_t cameraAvoids;
};

class CObject;

class CObjectData {
public:
    static CObjectInfo ms_aObjectInfo[NUMOBJECTINFO]; // by CBaseModelInfo::m_objectDataId

    // Reads the file and gives each model in it its entry. The models must be defined by then.
    static void Initialise(const char *path);

    // Nothing changes when the model has no entry.
    static void SetObjectData(int modelIndex, CObject &object);
};
