#include "check/Riders.h"
#include "base/MapCells.h"
#include "base/Problem.h"
#include "check/Mistakes.h"
#include <algorithm>

namespace democity {

constexpr float STANDING = 1.04f; // the origin of a person above the ground
enum { FLAG_NO_DOORS = 0x10, FLAG_BUS = 0x40, FLAG_LOW = 0x80, FLAG_SITS = 0x800, FLAG_HELICOPTER = 0x20000 };
// Parts that only show when a vehicle is damaged, far away, luckily made, or when its rotors turn.
static const char *const HIDDEN[] = { "_dam", "_vlo", "extra", "turning" };

Riders::Riders(const ReadFolder &folder) {
    for(const std::vector<std::string> &words : folder.Table("data/handling.cfg"))
        if(words.size() == 33)
            m_handling[words[0]] = { std::stof(words[23]), uint32_t(std::stoul(words[30], nullptr, 16)) };
    m_motions = ReadMotionFile(folder.Get("anim/ped.ifp"), "ped.ifp");
    for(const char *more :
        { "bikes.ifp", "bikev.ifp", "bikeh.ifp", "biked.ifp", "baseball.ifp", "knife.ifp", "chainsaw.ifp" })
        if(const auto file = folder.archive.find(more); file != folder.archive.end())
            m_motions.merge(ReadMotionFile(file->second, more));
    m_wheels = ReadModelFile(folder.Get("models/generic/wheels.dff"), "wheels.dff");
    for(const auto &[id, definition] : folder.definitions)
        if(definition.section == "peds")
            if(const auto file = folder.archive.find(definition.name + ".dff"); file != folder.archive.end())
                m_people.emplace(id, ReadModelFile(file->second, file->first));
}

const ReadMotion &Riders::Motion(const std::string &name) const {
    const auto found = m_motions.find(name);
    Require(found != m_motions.end(), "there is no motion %s", name.c_str());
    return found->second;
}

const ReadModel &Riders::Person(int id) const {
    const auto found = m_people.find(id);
    Require(found != m_people.end(), "there is no person %d", id);
    return found->second;
}

static const char *const DOORS[] = { "door_lf", "door_rf", "door_lr", "door_rr" };

Cabin Riders::Open(const ReadDefinition &vehicle, const Bytes &file) const {
    Cabin cabin;
    cabin.definition = &vehicle;
    cabin.model = ReadModelFile(file, vehicle.name);
    const std::vector<Matrix> places = cabin.model.Places(cabin.model.locals);
    const auto place = [&](const char *name) {
        const int frame = FindFrame(cabin.model, name);
        return frame < 0 ? Vec3() : places[size_t(frame)].pos;
    };
    cabin.frontSeat = place("ped_frontseat"), cabin.backSeat = place("ped_backseat");
    const std::string &kind = vehicle.words.at(3);
    cabin.ground = place(kind == "bike" ? "wheel_front" : "wheel_lf_dummy").z - std::stof(vehicle.words.at(12)) * 0.5f;
    const auto handling = m_handling.find(vehicle.words.at(4));
    Require(handling != m_handling.end(), "%s has no handling", vehicle.name.c_str());
    cabin.seatGap = handling->second.seatGap, cabin.flags = handling->second.flags;
    for(const char *door : DOORS)
        if(!(cabin.flags & FLAG_NO_DOORS) && FindFrame(cabin.model, std::string(door) + "_hi_ok") >= 0)
            cabin.doors.push_back(door);
    return cabin;
}

Vec3 Riders::SeatOf(const Cabin &cabin, const std::string &door) const {
    const Vec3 seat = IsFront(door) ? cabin.frontSeat : cabin.backSeat;
    return { IsLeft(door) ? -seat.x : seat.x, seat.y, seat.z };
}

const char *Riders::SittingAt(const Cabin &cabin, const std::string &door) const {
    const bool drives = door == "door_lf", isLow = cabin.flags & FLAG_LOW;
    if(cabin.definition->words.at(3) == "boat" && !(cabin.flags & FLAG_SITS))
        return "drive_boat";
    return drives ? isLow ? "car_lsit" : "car_sit" : isLow ? "car_sitplo" : "car_sitp";
}

Vec3 Riders::DoorPlace(const Cabin &cabin, const std::string &door, float outside) const {
    const Vec3 way = Motion(cabin.flags & FLAG_LOW ? "car_getinl_lhs" : "car_getin_lhs").end;
    const Vec3 seat = IsFront(door) ? cabin.frontSeat : cabin.backSeat;
    const float x = seat.x + outside * cabin.seatGap + way.x;
    return { IsLeft(door) ? -x : x, seat.y - way.y, cabin.ground + STANDING };
}

std::vector<Riders::Part> Riders::PartsOf(const Cabin &cabin, const std::string &openDoor, float degrees) const {
    std::vector<Matrix> locals = cabin.model.locals;
    if(const int frame = openDoor.empty() ? -1 : FindFrame(cabin.model, openDoor + "_dummy"); frame >= 0)
        locals[size_t(frame)] =
            Matrix::Turned(locals[size_t(frame)].pos, Radians(IsLeft(openDoor) ? -degrees : degrees));
    const std::vector<Matrix> places = cabin.model.Places(locals);
    std::vector<Part> parts;
    for(const ReadAtomic &atomic : cabin.model.atomics)
        if(std::none_of(std::begin(HIDDEN), std::end(HIDDEN),
                        [&](const char *part) { return atomic.frame.find(part) != std::string::npos; }))
            parts.push_back({ &atomic, places[size_t(atomic.frameNumber)] });
    const float size = std::stof(cabin.definition->words.at(12));
    for(const char *name : { "wheel_lf_dummy", "wheel_lb_dummy", "wheel_rf_dummy", "wheel_rb_dummy", "wheel_lm_dummy",
                             "wheel_rm_dummy" }) {
        const int frame = FindFrame(cabin.model, name);
        if(frame < 0 || (cabin.flags & FLAG_HELICOPTER))
            continue;
        const float side = name[6] == 'l' ? -1.0f : 1.0f; // their outer side looks to the right
        const Matrix place = {
            { size * side, 0, 0 }, { 0, size * side, 0 }, { 0, 0, size }, places[size_t(frame)].pos
        };
        parts.push_back({ &m_wheels.atomics.at(size > 0.8f ? 2 : 0), place });
    }
    return parts;
}

// The skin as it is seen in the vehicle, and which of it belongs to certain bones.
struct Posed {
    std::vector<Vec3> skin;
    std::vector<bool> isOf;
};
static Posed PoseIn(const ReadModel &person, const ReadMotion &motion, float time, Vec3 place,
                    std::initializer_list<const char *> bones) {
    const std::vector<Matrix> frames = PoseFrames(person, { { &motion, time } });
    Posed posed{ PoseSkin(person, frames), {} };
    std::vector<size_t> wanted;
    for(size_t i = 0; i < person.bones.size(); i++)
        for(const char *bone : bones)
            if(person.bones[i] == FindFrame(person, bone))
                wanted.push_back(i);
    const ReadSkin &skin = person.atomics[0].skin;
    for(size_t i = 0; i < posed.skin.size(); i++) {
        posed.skin[i] += place;
        posed.isOf.push_back(std::find(wanted.begin(), wanted.end(), skin.bones[i][0]) != wanted.end());
    }
    return posed;
}

float Riders::RoomAboveHead(const Cabin &cabin, const std::string &door, int person) const {
    const Posed sitting = PoseIn(Person(person), Motion(SittingAt(cabin, door)), 0, SeatOf(cabin, door), { "Head" });
    std::vector<Slope> roof;
    for(const Part &part : PartsOf(cabin))
        for(const ReadMesh &mesh : part.shape->meshes)
            for(size_t i = 0; i + 2 < mesh.indices.size(); i += 3) {
                const auto corner = [&](size_t k) {
                    return part.place.Point(part.shape->positions[mesh.indices[i + k]]);
                };
                roof.push_back({ corner(0), corner(1), corner(2) });
            }
    float room = 9;
    for(size_t i = 0; i < sitting.skin.size(); i++) {
        const Vec3 p = sitting.skin[i];
        if(!sitting.isOf[i])
            continue;
        float highest = -9;
        for(const Slope &slope : roof)
            highest = std::max(highest, slope.HeightAt(p.Flat()).value_or(highest));
        if(highest > SeatOf(cabin, door).z + 0.5f) // else it is the seat's back, and the sky
            room = std::min(room, highest - p.z);
    }
    return room;
}

// The outer side of a door, from below to above: how far out it reaches at each height.
struct DoorSide {
    static constexpr float STEP = 0.05f;
    Vec3 hinge, handle;
    float rear = 9, low = 9, high = -9;
    std::map<int, float> out;
};
static DoorSide SideOf(const Cabin &cabin, const std::string &door) {
    const std::vector<Matrix> places = cabin.model.Places(cabin.model.locals);
    const int frame = FindFrame(cabin.model, door + "_hi_ok");
    std::vector<Vec3> points;
    for(const ReadAtomic &atomic : cabin.model.atomics)
        if(atomic.frameNumber == frame)
            for(const Vec3 p : atomic.positions)
                points.push_back(places[size_t(frame)].Point(p));
    DoorSide side;
    side.hinge = places[size_t(FindFrame(cabin.model, door + "_dummy"))].pos;
    for(const Vec3 p : points)
        side.rear = std::min(side.rear, p.y), side.low = std::min(side.low, p.z), side.high = std::max(side.high, p.z);
    // What stands out furthest on the rear half is the handle; mirrors sit in front.
    const auto isRear = [&](Vec3 p) { return p.y < (side.rear + side.hinge.y) * 0.5f; };
    float furthest = 0;
    for(const Vec3 p : points)
        if(isRear(p)) {
            furthest = std::max(furthest, std::abs(p.x));
            float &out = side.out[int(p.z / DoorSide::STEP)];
            out = std::max(out, std::abs(p.x));
        }
    int count = 0;
    for(const Vec3 p : points)
        if(isRear(p) && std::abs(p.x) > furthest - 0.002f)
            side.handle += p, count++;
    side.handle = side.handle * (1 / float(count));
    return side;
}

constexpr float HAND_ON_DOOR = 0.41f, DOOR_OPEN = 0.89f; // seconds of the opening motion
constexpr float OPEN_DEGREES = 72;

float Riders::HandToHandle(const Cabin &cabin, const std::string &door) const {
    const ReadModel &person = Person(0);
    const bool left = IsLeft(door); // the hand next to the car
    const std::vector<Matrix> frames =
        PoseFrames(person, { { &Motion(left ? "car_open_lhs" : "car_open_rhs"), HAND_ON_DOOR } });
    const auto bone = [&](const char *name) { return frames[size_t(FindFrame(person, name))].pos; };
    const Vec3 palm = (bone(left ? "R Hand" : "L Hand") + bone(left ? "R Fingers" : "L Fingers")) * 0.5f;
    return (palm + DoorPlace(cabin, door, 1) - SideOf(cabin, door).handle).Length();
}

int Riders::SweptByDoor(const Cabin &cabin, const std::string &door) const {
    const DoorSide side = SideOf(cabin, door);
    const ReadMotion &motion = Motion(IsLeft(door) ? "car_open_lhs" : "car_open_rhs");
    int most = 0;
    for(float time = HAND_ON_DOOR; time < DOOR_OPEN; time += 0.02f) {
        const Posed person =
            PoseIn(Person(0), motion, time, DoorPlace(cabin, door, 1),
                   { "Pelvis", "Spine", "Spine1", "Neck", "Head", "L Thigh", "L Calf", "R Thigh", "R Calf" });
        const float degrees = OPEN_DEGREES * (time - HAND_ON_DOOR) / (DOOR_OPEN - HAND_ON_DOOR);
        const Matrix back = Matrix::Turned({}, Radians(IsLeft(door) ? degrees : -degrees));
        int inside = 0;
        for(size_t i = 0; i < person.skin.size(); i++) {
            const Vec3 p = back.Direction(person.skin[i] - side.hinge) + side.hinge; // as if the door were shut
            const auto out = side.out.find(int(p.z / DoorSide::STEP));
            inside += person.isOf[i] && p.y > side.rear && p.y < side.hinge.y && p.z > side.low && p.z < side.high &&
                      out != side.out.end() && std::abs(p.x) < out->second - 0.02f &&
                      std::abs(p.x) > out->second - 0.08f;
        }
        most = std::max(most, inside);
    }
    return most;
}

void CheckRiders(const ReadFolder &folder, const Riders &riders) {
    for(const auto &[id, definition] : folder.definitions) {
        const auto file = folder.archive.find(definition.name + ".dff");
        if(definition.section != "cars" || definition.words.at(3) != "car" || file == folder.archive.end())
            continue;
        const Cabin cabin = riders.Open(definition, file->second);
        const char *name = definition.name.c_str();
        for(const std::string &door : cabin.doors) {
            if(const float room = riders.RoomAboveHead(cabin, door, 0); room < 0.02f)
                Wrong("%s: who sits at %s sticks out of the roof by %.2f m", name, door.c_str(), double(-room));
            if(cabin.flags & FLAG_BUS) // nobody opens its doors by hand
                continue;
            if(const float reach = riders.HandToHandle(cabin, door); reach > 0.16f)
                Wrong("%s: the handle of %s is %.2f m from the hand", name, door.c_str(), double(reach));
            if(const int swept = riders.SweptByDoor(cabin, door); swept > 30)
                Wrong("%s: %s swings through whoever opens it (%d)", name, door.c_str(), swept);
        }
    }
}

} // namespace democity
