// What saved games keep of every kind of vehicle.

#include "core/files/SaveBuffer.h"
#include "core/math/General.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>

namespace {

#pragma pack(push, 1)
// The entity's flags stand behind the place, the autopilot before the rest.
struct SavedPlace {
    uint8_t zeros1[4];
    float right[3];
    uint8_t zeros2[4];
    float forward[3];
    uint8_t zeros3[4];
    float up[3];
    uint8_t zeros4[4];
    float pos[3];
    uint8_t zeros5[16];
};

struct SavedVehicle {
    uint8_t colour1, colour2;
    uint8_t zeros1[2];
    int16_t alarmState;
    uint8_t zeros2[42];
    uint8_t maxPassengers;
    uint8_t zeros3[3];
    float spareFloats[4];
    uint8_t zeros4[8];
    float steerAngle, gasPedal, brakePedal;
    eVehicleCreator createdBy;
    uint8_t flags; // the first byte of them
    uint8_t zeros5[10];
    float health;
    uint8_t gear;
    uint8_t zeros6[3];
    float changeGearTime;
    uint8_t zeros7[12];
    uint32_t timeOfDeath;
    uint8_t zeros8[2];
    int16_t bombTimer;
    uint8_t zeros9[12];
    eCarLock doorLock;
    uint8_t zeros10[108];
};
#pragma pack(pop)

const uint32_t ENTITY_FLAGS_SIZE = 8, ZEROS_BEHIND_FLAGS = 208;
static_assert(sizeof(SavedPlace) + ENTITY_FLAGS_SIZE + ZEROS_BEHIND_FLAGS + AUTOPILOT_SAVE_SIZE +
                  sizeof(SavedVehicle) ==
              VEHICLE_SAVE_SIZE);

// Duties end with the game: the counts of those who are on one begin anew.
const uint8_t DUTY_FLAGS = 0x6;

void Store(float (&row)[3], const CVector &v) {
    row[0] = v.x;
    row[1] = v.y;
    row[2] = v.z;
}

} // namespace

void CVehicle::Save(CSaveWriter &writer) const {
    SavedPlace place = {};
    Store(place.right, GetRight());
    Store(place.forward, GetForward());
    Store(place.up, GetUp());
    Store(place.pos, GetPosition());
    writer.Write(place);
    SaveEntityFlags(writer);
    writer.WriteZeros(ZEROS_BEHIND_FLAGS);
    AutoPilot.Save(writer);

    SavedVehicle s = {};
    s.colour1 = m_currentColour1;
    s.colour2 = m_currentColour2;
    s.alarmState = m_alarmState;
    s.maxPassengers = m_maxPassengers;
    std::ranges::copy(m_fSpareFloats, s.spareFloats);
    s.steerAngle = m_fSteerAngle;
    s.gasPedal = m_fGasPedal;
    s.brakePedal = m_fBrakePedal;
    s.createdBy = m_createdBy;
    s.flags = static_cast<uint8_t>(m_vehicleFlags & ~DUTY_FLAGS);
    s.health = m_fHealth;
    s.gear = m_nCurrentGear;
    s.changeGearTime = m_fChangeGearTime;
    s.timeOfDeath = m_timeOfDeath;
    s.bombTimer = m_bombTimer;
    s.doorLock = m_doorLock;
    writer.Write(s);
}

void CVehicle::Load(CSaveReader &reader) {
    const SavedPlace place = reader.Get<SavedPlace>();
    const auto row = [](const float(&v)[3]) { return CVector(v[0], v[1], v[2]); };
    m_matrix.right = row(place.right);
    m_matrix.forward = row(place.forward);
    m_matrix.up = row(place.up);
    m_matrix.pos = row(place.pos);
    LoadEntityFlags(reader);
    reader.Skip(ZEROS_BEHIND_FLAGS);
    AutoPilot.Load(reader);

    const SavedVehicle s = reader.Get<SavedVehicle>();
    m_currentColour1 = s.colour1;
    m_currentColour2 = s.colour2;
    m_alarmState = s.alarmState;
    m_maxPassengers = std::min<uint8_t>(s.maxPassengers, MAX_PASSENGERS);
    std::ranges::copy(s.spareFloats, m_fSpareFloats);
    // One of these that is no number would soon be the vehicle's speed and place.
    m_fSteerAngle = TakeBetween(s.steerAngle, -PI, PI, 0.0f);
    m_fGasPedal = TakeBetween(s.gasPedal, -1.0f, 1.0f, 0.0f);
    m_fBrakePedal = TakeBetween(s.brakePedal, 0.0f, 1.0f, 0.0f);
    m_createdBy = s.createdBy;
    m_vehicleFlags = (m_vehicleFlags & (~0xFFu | DUTY_FLAGS)) | (s.flags & ~DUTY_FLAGS);
    m_fHealth = TakeBetween(s.health, -1.0e6f, 1.0e6f, 1000.0f);
    m_nCurrentGear = std::min<uint8_t>(s.gear, NUM_GEARS - 1);
    m_fChangeGearTime = TakeBetween(s.changeGearTime, -1000.0f, 1000.0f, 0.0f);
    m_timeOfDeath = s.timeOfDeath;
    m_bombTimer = s.bombTimer;
    m_doorLock = s.doorLock <= CARLOCK_SKIP_SHUT_DOORS ? s.doorLock : CARLOCK_UNLOCKED;
}
