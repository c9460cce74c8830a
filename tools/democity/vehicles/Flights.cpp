#include "vehicles/Flights.h"
#include "base/Format.h"
#include "base/Vector.h"
#include <algorithm>
#include <cmath>

namespace democity {

constexpr float ON_GROUND = 0; // below 14 the game takes a point for part of the airfield, whose ground is at 14

// Round the airfield's taxiway and along its runway to the east. An airliner needs 500 m to take off and as much to
// slow down, so both lie on the same runway.
static const std::vector<Vec3> airliners = {
    { 560, -310, ON_GROUND }, { 380, -310, ON_GROUND }, { 200, -310, ON_GROUND }, { 163, -325, ON_GROUND },
    { 163, -360, ON_GROUND }, { 200, -375, ON_GROUND }, { 400, -375, ON_GROUND }, { 610, -375, ON_GROUND },
    { 800, -375, 50 },        { 1050, -330, 110 },      { 1250, -100, 160 },      { 1280, 250, 200 },
    { 1100, 600, 220 },       { 700, 800, 230 },        { 100, 850, 230 },        { -500, 800, 220 },
    { -1000, 600, 200 },      { -1280, 250, 180 },      { -1250, -100, 150 },     { -1000, -340, 120 },
    { -600, -375, 85 },       { -200, -375, 60 },       { 90, -375, 28 },         { 170, -375, ON_GROUND },
    { 400, -375, ON_GROUND }, { 590, -375, ON_GROUND }, { 628, -360, ON_GROUND }, { 622, -322, ON_GROUND },
};

// Over the bay and along the beaches, where one can read what they pull.
static const std::vector<Vec3> lightPlanes = {
    { -300, 230, 60 }, { 100, 250, 55 }, { 350, 480, 65 },   { 650, 400, 75 },   { 760, 100, 80 }, { 760, -300, 80 },
    { 450, -560, 75 }, { 0, -560, 80 },  { -450, -520, 85 }, { -750, -250, 80 }, { -740, 80, 70 }, { -560, 220, 60 },
};

// From the harbour over the new quarter, higher than its towers.
static const std::vector<Vec3> helicopters = {
    { 150, 180, 90 },  { 420, 170, 110 },   { 600, 20, 130 },   { 560, -200, 130 }, { 300, -300, 120 },
    { 50, -330, 110 }, { -250, -320, 105 }, { -450, -180, 95 }, { -420, 60, 85 },   { -180, 190, 80 },
};

static Vec3 Curve(Vec3 a, Vec3 b, Vec3 c, Vec3 d, float t) {
    return (b * 2 + (c - a) * t + (a * 2 - b * 5 + c * 4 - d) * (t * t) + (b * 3 - a - c * 3 + d) * (t * t * t)) * 0.5f;
}

static std::string Write(const std::vector<Vec3> &course) {
    std::string lines = std::to_string(course.size()) + "\n";
    for(const Vec3 p : course)
        lines += Format("%.1f %.1f %.1f\n", double(p.x), double(p.y), double(p.z));
    return lines;
}

// Soft curves through the points, in steps short enough that nobody sees a corner.
static std::vector<Vec3> Smoothed(const std::vector<Vec3> &points) {
    constexpr float STEP = 20;
    std::vector<Vec3> course;
    const size_t n = points.size();
    for(size_t i = 0; i < n; i++) {
        const Vec3 from = points[i], to = points[(i + 1) % n];
        const int steps = std::max(1, int((to - from).Length() / STEP));
        for(int k = 0; k < steps; k++) {
            Vec3 p = Curve(points[(i + n - 1) % n], from, to, points[(i + 2) % n], float(k) / float(steps));
            if(from.z == ON_GROUND && to.z == ON_GROUND)
                p.z = ON_GROUND;
            course.push_back(p);
        }
    }
    return course;
}

// A round of any length takes the game as long, so short ones are flown several times: four and five times, or some of
// the craft, which start evenly spread over the whole way, would fly inside each other.
static std::vector<Vec3> Laps(const std::vector<Vec3> &round, int count) {
    std::vector<Vec3> points;
    for(int i = 0; i < count; i++)
        points.insert(points.end(), round.begin(), round.end());
    return points;
}

// Airliners go round twice more, each time higher, before they land.
static std::vector<Vec3> LongFlight() {
    const auto isHigh = [](Vec3 p) { return p.z >= 100; };
    const auto first = std::find_if(airliners.begin(), airliners.end(), isHigh);
    const auto last = std::find_if_not(first, airliners.end(), isHigh);
    std::vector<Vec3> points(airliners.begin(), last);
    for(const float higher : { 40.0f, 80.0f }) {
        for(const Vec3 over : { Vec3(-500, -390, 130), Vec3(0, -400, 135), Vec3(500, -400, 140) })
            points.push_back(over + Vec3(0, 0, higher));
        for(auto p = first; p != last; p++)
            points.push_back(*p + Vec3(0, 0, std::next(p) == last && higher > 40 ? 0 : higher));
    }
    points.insert(points.end(), last, airliners.end());
    return points;
}

void AddFlights(DataFolder &data) {
    data.AddText("DATA/paths/flight.dat", Write(Smoothed(LongFlight())));
    data.AddText("DATA/paths/flight2.dat", Write(Smoothed(Laps(lightPlanes, 4))));
    // Ways that scripts send things along: the ferry to her quay, the tall ship to the first buoy, and the ship that
    // comes in past the light.
    const std::vector<Vec3> ships[] = {
        { { -150, 620, 6 }, { -60, 470, 6 }, { 30, 330, 6 }, { 70, 230, 6 }, { 75, 172, 6 } },
        { { -76, 150, 5.5f }, { -90, 190, 5.5f }, { -130, 240, 5.5f }, { -150, 290, 5.5f } },
        { { 900, 640, 6 }, { 720, 520, 6 }, { 560, 450, 6 }, { 440, 440, 6 }, { 300, 430, 6 }, { 60, 420, 6 } },
    };
    for(int i = 0; i < 3; i++)
        data.AddText(Format("DATA/paths/spath%d.dat", i), Write(ships[i]));
    std::vector<Vec3> round = Smoothed(Laps(helicopters, 5));
    round.push_back(helicopters[0]); // the game leaves out the way from the last point of this one to the first
    data.AddText("DATA/paths/flight3.dat", Write(round));
}

} // namespace democity
