#pragma once

#include "anims/Poses.h"
#include "vehicles/Car.h"

// Cars are cut across at many places. Each cut is a line from the middle of the floor round the side to the middle of
// the top; between two cuts lies a strip, and each field of it belongs to the part that covers that place.
namespace democity {

class CarBuilder {
public:
    CarBuilder(const CarShape &shape, CarPlaces &places) : s(shape), m_places(places) {}

    Shell Build();

private:
    const CarShape &s;
    CarPlaces &m_places;
    Shell m_shell;
    std::vector<float> m_cuts;

    enum Row { FLOOR_MIDDLE, FLOOR_EDGE, SILL, LOWER, CREASE, SHOULDER, EDGE, TOP, MIDDLE, NUM_ROWS };

    float Front() const { return s.length * 0.5f; }
    float Rear() const { return -s.length * 0.5f; }
    std::vector<float> Axles() const;
    float ArchRadius() const { return s.wheel * 0.5f + 0.055f; }

    void MakeCuts();

    // Half of the width.
    float Plan(float y) const;
    float Belt(float y) const;
    float Floor(float y) const;
    float Arch(float y) const;
    Vec3 Point(int row, float y) const;
    bool InCabin(float y) const;

    // Which part covers a field; left and right have their own doors and wings.
    CarPart PartAt(int row, float y, bool left) const;
    void Body();

    // The faces at both ends, with their own rounding.
    void Ends();
    void WheelWells();

    // Windows, pillars and roof.
    float RoofHalf() const { return s.width * 0.5f * s.roof; }
    Vec3 LowEdge(float y) const { return Point(EDGE, y); }
    Vec3 RoofEdge(float y) const;
    void Cabin();
    void Roof();
    float WindowsEnd() const; // at the rear, along the edge of the body
    void SideWindows();
    void Screen(CarPart part, float low, float high, float bend, bool front);
    void OpenTop();
    void Inside();
    void Seats();
    void Dashboard();
    void Lining();
    void PickupBed();

    // Each door takes its piece of the lining along when it opens.
    void InnerSides(float x, float rear, float front, float low, float high);
    static constexpr float SEAT_ROW = 0.90f; // m from one row of seats to the next
    float SeatX() const { return s.width * 0.5f - 0.44f; }
    float SeatY() const { return s.doorMiddle + s.seatAhead; }
    float SeatTop() const { return Hips() - 0.12f + (s.lowSeat ? 0.02f : 0); }
    float DashY() const { return std::min(SeatY() + 0.72f, s.screenLow - 0.06f); }
    float Hips() const { return (s.lowSeat ? SIT_LOW : SIT_CAR).hips.z + s.seatUp; } // of who sits

    void Bumpers();
    void Lamps();
    void HandlesAndMirrors();
    void SideSign();

    // Dark lines where doors, bonnet and boot end.
    void ShutLines();
    Vec3 ExhaustEnd() const { return { -0.45f, Rear() - 0.05f, s.floor + 0.05f }; }
    void Places();

    // From seventy metres on: a few cuts, painted windows, wheels as discs.
    void FarVersion();
};

} // namespace democity
