#pragma once

#include "control/replay/Replay.h"
#include "core/math/CompressedMatrix.h"
#include "core/math/Matrix.h"

#include <array>
#include <cstring>

// What a replay is made of, in memory and in its file. Packets follow each other without a gap; a buffer ends with
// PACKET_END. Each frame has a general packet, clock, weather and time, then vehicles, people and traces, and ends with
// two more. Particles may stand between frames.
enum eReplayPacket : uint8_t {
    PACKET_END,
    PACKET_VEHICLE,
    PACKET_BIKE,
    PACKET_PED_HEADER, // once in each buffer, so that every buffer can be the first
    PACKET_PED_UPDATE,
    PACKET_GENERAL,
    PACKET_CLOCK,
    PACKET_WEATHER,
    PACKET_END_OF_FRAME,
    PACKET_TIMER,
    PACKET_BULLET_TRACE,
    PACKET_PARTICLE,
    PACKET_MISC,
    NUM_PACKETS
};

// What a number of the world is multiplied by for its place in a packet.
namespace PacketScale {
const float HEALTH = 0.25f;
const float PEDAL = 100.0f;
const float SPEED = 8000.0f; // m in a time step: only good for a crawl
const float SMALL = 50.0f;   // radians of steering and leaning, springs, the propeller's speed
const float HALF_TURN = 128.0f, HALF_TURN_OF_DOOR = 127.0f; // for an angle of pi
const float PARTICLE_PLACE = 4.0f, PARTICLE_WAY = 120.0f;
} // namespace PacketScale

// The people of a mission share a few models, and later that of one can be somebody else's. This tells them apart; of
// everybody else it is 0.
std::array<uint8_t, 3> FindWho(int model);

#pragma pack(push, 1)

struct tVehiclePacket {
    uint8_t type, slot;
    uint8_t health;
    int8_t gasPedal;
    CCompressedMatrixNotAligned matrix;
    uint8_t pad[2];
    int8_t frontDoors[2]; // left, right
    uint16_t model;
    uint32_t panels; // as its damage manager has them
    int8_t moveSpeed[3];
    int8_t steerOrGun; // of a tank the turret
    uint8_t suspension[4];
    uint8_t wheels[4];
    uint8_t missingDoors; // a bit each ...
    uint8_t colours[2];
    uint8_t isScorched;
    int8_t propeller; // of a seaplane
    uint8_t vehicleType;
    uint8_t extras[2]; // 255 for none
};
const uint8_t VEHICLE_ENGINE_OFF = 0x80, VEHICLE_BRAKES = 0x40; // ... beside the missing doors

struct tBikePacket {
    uint8_t type, slot;
    uint8_t health;
    int8_t gasPedal;
    CCompressedMatrixNotAligned matrix;
    uint8_t pad[2];
    uint8_t extras; // four bits each, 15 for none
    uint8_t state;  // VEHICLE_ENGINE_OFF, VEHICLE_BRAKES
    uint16_t model;
    int8_t moveSpeed[3];
    int8_t steer;
    uint8_t suspension[4];
    uint8_t wheels[4];
    uint8_t colours[2];
    int8_t renderLean;
    int8_t lean;
};

struct tPedHeaderPacket {
    uint8_t type, slot;
    uint16_t model;
    uint8_t pedType;
    std::array<uint8_t, 3> who; // FindWho()
};

struct tPedUpdatePacket;

#pragma pack(pop)

// What a ped does, roughly.
const float LONGEST_STORED_TIME = 4.0f, HIGHEST_STORED_SPEED = 3.0f, MOST_STORED_BLEND = 2.0f; // s; as 255
struct CStoredAnimationState {
    uint8_t animId, time, speed, groupId;
    uint8_t secondAnimId, secondTime, secondSpeed, secondGroupId, secondBlend;
    uint8_t partialAnimId, partialTime, partialSpeed, partialBlend, partialGroupId;
};
static_assert(sizeof(CStoredAnimationState) == 14);

#pragma pack(push, 1)

struct tPedUpdatePacket {
    uint8_t type, slot;
    int8_t heading;
    uint8_t vehicle; // slot + 1; 0 on foot
    CStoredAnimationState anims;
    uint8_t pad[2];
    CCompressedMatrixNotAligned matrix;
    uint8_t pad2[2];
    int16_t weaponModel; // in his hand; -1 for none
    uint8_t animGroup;
    uint8_t isVisible;
};

struct tGeneralPacket {
    uint8_t type;
    uint8_t isInRemoteCar;
    uint8_t pad[6];
    CMatrixRows camera;
    uint8_t pad2[16];
    CVector player;
    uint8_t pad3[4];
};

struct tClockPacket {
    uint8_t type, hours, minutes, pad;
};

struct tWeatherPacket {
    uint8_t type, oldWeather, newWeather, pad;
    float interpolation;
};

struct tEndOfFramePacket {
    uint8_t type, pad[3];
};

struct tTimerPacket {
    uint8_t type, pad[3];
    uint32_t time; // ms
};

struct tBulletTracePacket {
    uint8_t type, pad[2], index;
    CVector start, end;
};

struct tParticlePacket {
    uint8_t type, particle;
    int8_t direction[3];
    uint8_t colour[4];
    uint8_t pad;
    int16_t position[3];
    float size;
};

struct tMiscPacket {
    uint8_t type, pad[3];
    uint32_t shakeStart;
    float shakeForce;
    uint8_t area;
    uint8_t specialCameras; // 1 surveillance, 2 lift
    uint8_t pad2[2];
};

#pragma pack(pop)

static_assert(sizeof(tVehiclePacket) == 52 && sizeof(tBikePacket) == 44 && sizeof(tPedHeaderPacket) == 8);
static_assert(sizeof(tPedUpdatePacket) == 44 && sizeof(tGeneralPacket) == 104 && sizeof(tClockPacket) == 4);
static_assert(sizeof(tWeatherPacket) == 8 && sizeof(tEndOfFramePacket) == 4 && sizeof(tTimerPacket) == 8);
static_assert(sizeof(tBulletTracePacket) == 28 && sizeof(tParticlePacket) == 20 && sizeof(tMiscPacket) == 16);

// The packet at a place of the ring, which goes on behind it.
template <class Packet>
Packet TakePacket(CAddressInReplayBuffer &at) {
    Packet packet;
    memcpy(static_cast<void *>(&packet), at.m_base + at.m_offset, sizeof(packet));
    at.m_offset += sizeof(packet);
    return packet;
}

inline uint8_t PeekPacket(const CAddressInReplayBuffer &at) { return at.m_base[at.m_offset]; }

inline CAddressInReplayBuffer StartOfReplayBuffer(int slot) {
    return { 0, CReplay::Buffers[slot], static_cast<uint8_t>(slot) };
}

bool IsParticleOfWeather(int type); // made anew in a replay, not recorded
