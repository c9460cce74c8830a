#pragma once
#include "check/Bodies.h"

// How people fit into vehicles: where the game puts them, and what they then touch.
namespace democity {

struct Cabin {
    const ReadDefinition *definition = nullptr;
    ReadModel model;
    float ground = 0; // the road, below the model's origin
    Vec3 frontSeat, backSeat;
    float seatGap = 0;
    uint32_t flags = 0;             // of its handling
    std::vector<std::string> doors; // door_lf, door_rf, door_lr, door_rr, as far as it has them
};

inline bool IsLeft(const std::string &door) { return door[5] == 'l'; }
inline bool IsFront(const std::string &door) { return door[6] == 'f'; }

class Riders {
public:
    explicit Riders(const ReadFolder &folder);

    Cabin Open(const ReadDefinition &vehicle, const Bytes &file) const;
    const ReadMotion &Motion(const std::string &name) const;
    const ReadModel &Person(int id) const; // 0 is the player

    // Where people sit, in the vehicle's space, and the motion in which they do.
    Vec3 SeatOf(const Cabin &cabin, const std::string &door) const;
    const char *SittingAt(const Cabin &cabin, const std::string &door) const;
    // Where they stand while they use a door; 0 is the edge of the seat, 1 outside.
    Vec3 DoorPlace(const Cabin &cabin, const std::string &door, float outside) const;

    // The vehicle's triangles with doors turned by so many degrees. Left out: damaged, far and extra parts.
    struct Part {
        const ReadAtomic *shape;
        Matrix place;
    };
    std::vector<Part> PartsOf(const Cabin &cabin, const std::string &openDoor = "", float degrees = 0) const;

    // Metres between the top of a seated head and the roof; 9 without a roof.
    float RoomAboveHead(const Cabin &cabin, const std::string &door, int person) const;
    // From the palm of who opens a door to its handle, while the door is still shut.
    float HandToHandle(const Cabin &cabin, const std::string &door) const;
    // How much of the person the door swings through, in vertices of trunk, head and legs at the worst moment.
    int SweptByDoor(const Cabin &cabin, const std::string &door) const;

private:
    struct Handling {
        float seatGap;
        uint32_t flags;
    };
    std::map<std::string, Handling> m_handling;
    ReadMotions m_motions;
    std::map<int, ReadModel> m_people;
    ReadModel m_wheels;
};

// Says for each vehicle what does not fit.
void CheckRiders(const ReadFolder &folder, const Riders &riders);

} // namespace democity
