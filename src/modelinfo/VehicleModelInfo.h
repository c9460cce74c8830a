#pragma once

#include "core/Vector.h"
#include "modelinfo/ClumpModelInfo.h"

namespace rw {
struct Atomic;
struct Material;
} // namespace rw

const int NUM_VEHICLE_POSITIONS = 5;
const int MAX_VEHICLE_EXTRAS = 6;
const int MAX_PRIMARY_MATERIALS = 24; // the end mark included
const int MAX_SECONDARY_MATERIALS = 20;
const int MAX_VEHICLE_COLOURS = 8; // pairs

enum eVehicleKind : int32_t {
    VEHICLE_KIND_NONE = -1,
    VEHICLE_KIND_CAR,
    VEHICLE_KIND_BOAT,
    VEHICLE_KIND_TRAIN,
    VEHICLE_KIND_HELI,
    VEHICLE_KIND_PLANE,
    VEHICLE_KIND_BIKE
};

// Traffic is drawn by class.
enum eVehicleClass : uint8_t {
    VEHICLE_CLASS_NORMAL,
    VEHICLE_CLASS_POORFAMILY,
    VEHICLE_CLASS_RICHFAMILY,
    VEHICLE_CLASS_EXECUTIVE,
    VEHICLE_CLASS_WORKER,
    VEHICLE_CLASS_BIG,
    VEHICLE_CLASS_TAXI,
    VEHICLE_CLASS_MOPED,
    VEHICLE_CLASS_MOTORBIKE,
    VEHICLE_CLASS_LEISUREBOAT,
    VEHICLE_CLASS_WORKERBOAT,
    NUM_VEHICLE_CLASSES,
    VEHICLE_CLASS_IGNORE = 255 // never part of the traffic
};

// Places in the model; of a car.
enum eVehiclePosition {
    VEHICLE_POS_HEADLIGHTS,
    VEHICLE_POS_TAILLIGHTS,
    VEHICLE_POS_FRONTSEAT,
    VEHICLE_POS_BACKSEAT,
    VEHICLE_POS_EXHAUST
};

class CVehicleModelInfo : public CClumpModelInfo {
public:
    static int8_t ms_compsToUse[2]; // extras that the next vehicle must get; -2 for none asked
    static uint8_t ms_compsUsed[2]; // extras that the last one got; 255 for none

    uint8_t m_lastColour1 = 0;
    uint8_t m_lastColour2 = 0;
    char m_gameName[10] = ""; // text key of its name
    eVehicleKind m_vehicleKind = VEHICLE_KIND_NONE;
    float m_wheelScale = 0.0f; // diameter, m
    int16_t m_wheelModel = -1;
    int16_t m_handlingId = 0;
    int8_t m_numDoors = 0;
    eVehicleClass m_vehicleClass = VEHICLE_CLASS_NORMAL;
    uint8_t m_level = 0;
    uint8_t m_numExtras = 0;
    int16_t m_frequency = 0;
    CVector m_positions[NUM_VEHICLE_POSITIONS] = {};
    uint32_t m_compRules = 0;
    float m_bikeSteerAngle = 999.99f; // degrees

    // Lists end with null.
    rw::Material *m_primaryMaterials[MAX_PRIMARY_MATERIALS] = {};
    rw::Material *m_secondaryMaterials[MAX_SECONDARY_MATERIALS] = {};
    uint8_t m_colours1[MAX_VEHICLE_COLOURS] = {};
    uint8_t m_colours2[MAX_VEHICLE_COLOURS] = {};
    uint8_t m_numColours = 0;
    uint8_t m_lastColourIndex = 0;
    uint8_t m_appliedColour1 = 255;
    uint8_t m_appliedColour2 = 255;
    rw::Atomic *m_extras[MAX_VEHICLE_EXTRAS] = {};

    CVehicleModelInfo() : CClumpModelInfo(MITYPE_VEHICLE) {}
};
