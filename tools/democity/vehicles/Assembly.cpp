/*
 * Turns a built vehicle into a model of named frames with meshes hung on them. MakeVehicleModel
 * picks one assembling function by the vehicle's kind, and that function fills a single Assembly,
 * whose model is taken out at the end. Shapes and places arrive measured from the road, while the
 * model's root lies at the vehicle's own height, so positions are shifted as frames and parts are
 * added. A frame must exist before something can hang on it, because children name their parent by
 * its index.
 */
#include "vehicles/Vehicles.h"

namespace democity {

// Puts the parts of a vehicle on frames with the names that the game looks for.
class Assembly {
public:
    // Frame 0 is the root and has no parent, hence -1. It must come first, since the default
    // parent of 0 elsewhere refers to it. The vehicle is held by reference and has to outlive the
    // Assembly.
    explicit Assembly(const Vehicle &v) : m_v(v), m_shell(v.built.shell), m_base{ 0, 0, v.built.places.height } {
        m_model.frames.push_back({ v.name, -1, {}, {} });
    }

    // Takes a position over the road and stores it relative to the parent. With a height of 0.55,
    // a fork at 0.90 below the root is stored at 0.35, and an axle at 0.30 below that fork at
    // -0.60. For a parent other than the root, the caller must pass the same parentOnRoad that
    // placed it, or the child ends up shifted.
    int Frame(const std::string &name, Vec3 onRoad, int parent = 0, Vec3 parentOnRoad = {}) {
        m_model.frames.push_back(
            { name, parent, Matrix::At(parent == 0 ? onRoad - m_base : onRoad - parentOnRoad), {} });
        return int(m_model.frames.size()) - 1;
    }
    // A place left at exactly zero counts as unset and gets no frame.
    void Place(const std::string &name, Vec3 onRoad) {
        if(!(onRoad == Vec3()))
            Frame(name, onRoad);
    }
    void SeatsAndLights() {
        const CarPlaces &p = m_v.built.places;
        Place("ped_frontseat", p.frontSeat), Place("ped_backseat", p.backSeat), Place("headlights", p.headlights);
        Place("taillights", p.taillights), Place("exhaust", p.exhaust);
    }
    // The part itself, on a frame of its own below its parent.
    void Shape(const std::string &name, uint8_t part, int parent, Vec3 origin, float dent = 0) {
        // Below the root the given origin is ignored and the root's height is used, so callers
        // there pass {}. Below another frame, origin has to be that frame's position over the
        // road.
        if(m_shell.Has(part))
            m_model.Add(name, m_shell.Part(part, parent == 0 ? m_base : origin, dent), parent);
    }
    // The part on the very frame that the game looks for.
    void Own(const std::string &name, uint8_t part, Vec3 onRoad) {
        if(m_shell.Has(part))
            m_model.Add(name, m_shell.Part(part, onRoad), 0, Matrix::At(onRoad - m_base));
    }
    // Extras come from a shell of their own, so a part number here is looked up apart from the
    // main shell.
    void Extra(const std::string &name, uint8_t part) {
        const Shell &extras = m_v.built.extras;
        if(extras.Has(part))
            m_model.Add(name, extras.Part(part, m_base), 0);
    }
    // A part that opens or breaks: whole and damaged.
    void Opening(const std::string &name, uint8_t part) {
        // Without the part, not even the dummy frame is made.
        if(!m_shell.Has(part))
            return;
        const Vec3 hinge = m_v.built.places.hinges[part];
        const int frame = Frame(name + "_dummy", hinge);
        // Both versions share one hinge frame, so they swing about the same point; only the dent
        // differs.
        Shape(name + "_hi_ok", part, frame, hinge);
        Shape(name + "_hi_dam", part, frame, hinge, 0.09f);
    }
    // Moves the model out, so this has to be the last call on an Assembly.
    Model Take() { return std::move(m_model); }

private:
    const Vehicle &m_v;
    const Shell &m_shell;
    Vec3 m_base;
    Model m_model;
};

static void AssembleCar(Assembly &a, const Vehicle &v) {
    const CarPlaces &p = v.built.places;
    a.Shape("chassis_hi", CHASSIS, 0, {});
    a.Shape("glass_hi", GLASSWORK, 0, {});
    a.Shape("chassis_vlo", FAR_VERSION, 0, {});
    // These names follow the order of built.wheels: right front, right back, left front, left
    // back.
    const char *const wheels[] = { "wheel_rf_dummy", "wheel_rb_dummy", "wheel_lf_dummy", "wheel_lb_dummy" };
    for(int i = 0; i < 4; i++)
        a.Frame(wheels[i], v.built.wheels[i]);
    // Only one middle wheel is stored, the right one; the left is its mirror image. Zero means
    // that there is no middle axle.
    if(const Vec3 middle = v.built.middleWheel; !(middle == Vec3()))
        a.Frame("wheel_rm_dummy", middle), a.Frame("wheel_lm_dummy", Mirror(middle));
    if(v.Is(HELICOPTER)) {
        // Rotors at rest and turning, where cars have parts that open.
        const auto rotor = [&](const char *dummy, const char *name, CarPart part) {
            // The dummy frame is made as an argument, before Shape looks for the part, so it
            // exists even when the shell lacks that part.
            a.Shape(name, part, a.Frame(dummy, p.hinges[part]), p.hinges[part]);
        };
        rotor("bonnet_dummy", "toprotor", BONNET), rotor("windscreen_dummy", "toprotor_turning", WINDSCREEN);
        rotor("boot_dummy", "rearrotor", BOOT), rotor("bump_rear_dummy", "rearrotor_turning", BUMPER_REAR);
    } else {
        const std::pair<const char *, CarPart> parts[] = {
            { "bonnet", BONNET },         { "boot", BOOT },       { "bump_front", BUMPER_FRONT },
            { "bump_rear", BUMPER_REAR }, { "wing_lf", WING_LF }, { "wing_rf", WING_RF },
            { "wing_lr", WING_LR },       { "wing_rr", WING_RR }, { "door_lf", DOOR_LF },
            { "door_rf", DOOR_RF },       { "door_lr", DOOR_LR }, { "door_rr", DOOR_RR },
            { "windscreen", WINDSCREEN },
        };
        for(const auto &[name, part] : parts)
            a.Opening(name, part);
    }
    a.SeatsAndLights();
    a.Extra("extra1", EXTRA_1), a.Extra("extra2", EXTRA_2);
}

static void AssembleBike(Assembly &a, const CarPlaces &p) {
    const auto &h = p.hinges;
    const Vec3 base = { 0, 0, p.height };
    // This frame stands at the root's own position, as both lie at the same height. It gives fork,
    // arm and bars a common parent, and its index is not 0, so their offsets are taken from base.
    const int chassis = a.Frame("chassis_dummy", base);
    a.Shape("body_hi", BIKE_BODY, chassis, base);
    const int fork = a.Frame("forks_front", h[BIKE_FORK], chassis, base),
              arm = a.Frame("forks_rear", h[BIKE_ARM], chassis, base);
    a.Shape("fork_hi", BIKE_FORK, fork, h[BIKE_FORK]), a.Shape("arm_hi", BIKE_ARM, arm, h[BIKE_ARM]);
    // The wheel hangs on the fork and not on the chassis, so it follows when the fork turns. Its
    // offset is therefore measured from the fork's hinge.
    const int front = a.Frame("wheel_front", h[BIKE_WHEEL_FRONT], fork, h[BIKE_FORK]),
              rear = a.Frame("wheel_rear", h[BIKE_WHEEL_REAR], arm, h[BIKE_ARM]);
    a.Shape("wheelf_hi", BIKE_WHEEL_FRONT, front, h[BIKE_WHEEL_FRONT]);
    a.Shape("wheelr_hi", BIKE_WHEEL_REAR, rear, h[BIKE_WHEEL_REAR]);
    // Shares the fork as parent with the wheel, so it steers but does not roll.
    const int guard = a.Frame("mudguard", h[BIKE_MUDGUARD], fork, h[BIKE_FORK]),
              bars = a.Frame("handlebars", h[BIKE_BARS], chassis, base);
    a.Shape("guard_hi", BIKE_MUDGUARD, guard, h[BIKE_MUDGUARD]), a.Shape("bars_hi", BIKE_BARS, bars, h[BIKE_BARS]);
    a.Shape("chassis_vlo", BIKE_FAR, 0, {});
    a.SeatsAndLights();
}

static void AssembleBoat(Assembly &a, const CarPlaces &p) {
    a.Shape("boat_hi", CHASSIS, 0, {});
    // Masts and wings are the same from afar, where the hull has its rough version.
    a.Shape("boat_top_hi", BOAT_TOP, 0, {}), a.Shape("boat_top_vlo", BOAT_TOP, 0, {});
    // The only boat part with its own origin, taken from its hinge; the others use the root's.
    a.Own("boat_moving_hi", BOAT_ENGINE, p.hinges[BOAT_ENGINE]);
    a.Shape("windscreen_hi_ok", WINDSCREEN, 0, {});
    a.Shape("boat_vlo", FAR_VERSION, 0, {});
    a.Place("ped_frontseat", p.frontSeat);
}

static void AssemblePoliceHelicopter(Assembly &a, const CarPlaces &p) {
    const int chassis = a.Frame("chassis_dummy", { 0, 0, p.height });
    a.Shape("body", CHASSIS, chassis, { 0, 0, p.height });
    // Each part sits on a frame of its own, and it is the frame's name that tells them apart,
    // since the meshes are all called "shape".
    const auto part = [&](const char *name, CarPart which, Vec3 at) { a.Shape("shape", which, a.Frame(name, at), at); };
    part("toprotor", BONNET, p.hinges[BONNET]), part("backrotor", BOOT, p.hinges[BOOT]);
    // These origins are fixed here in metres over the road, unlike the rotors, whose places come
    // from the hinges.
    part("tail", WING_LR, { 0, -4.9f, 2.0f });
    part("skid_left", WING_LF, { -1.0f, 0, 0.3f }), part("skid_right", WING_RF, { 1.0f, 0, 0.3f });
}

static void AssemblePlane(Assembly &a, const CarPlaces &p) {
    a.Shape("plane_hi", CHASSIS, 0, {});
    a.Shape("plane_lo", CHASSIS, 0, {}); // from 60 to 150 m
    a.Shape("plane_vlo", FAR_VERSION, 0, {});
    // For planes the places of lights and seat serve as the positions of three lights.
    a.Place("light_left", p.headlights), a.Place("light_right", p.taillights);
    a.Place("light_tailplane", p.frontSeat);
}

Model MakeVehicleModel(const Vehicle &v) {
    Assembly a(v);
    const CarPlaces &p = v.built.places;
    // A std::string makes the comparisons below compare text. A kind that matches none of the four
    // names is assembled as a plane.
    const std::string kind = v.kind;
    if(kind == "car")
        AssembleCar(a, v);
    else if(kind == "bike")
        AssembleBike(a, p);
    else if(kind == "boat")
        AssembleBoat(a, p);
    else if(kind == "heli")
        AssemblePoliceHelicopter(a, p);
    else
        AssemblePlane(a, p);
    return a.Take();
}

} // namespace democity
