/*
 * Writes three text tables made of blocks, each block with a row per hour and a cell per weather.
 * Block walks the grid and asks a small function for each cell; Night and HasSun tell those
 * functions how dark and how bright it is, and Number or Colour turns the answer into text.
 */
#include "tables/TweakTables.h"
#include "base/Format.h"

#include "base/Vector.h"

#include <functional>

namespace democity {

static constexpr int NUM_HOURS = 24, NUM_WEATHERS = 7; // the last for rooms

// The same order as the weathers in TimeCycle.cpp, with ROOM as a seventh. The values are column
// numbers, so moving a name moves its column.
enum Sky { SUNNY, CLOUDY, RAINY, FOGGY, EXTRA_SUNNY, STORMY, ROOM };

// 0 by day, 1 at night; the lamps come on at seven.
static float Night(int hour) {
    static const float levels[NUM_HOURS] = { 1, 1, 1, 1, 1, 0.8f, 0.2f, 0,    0, 0, 0, 0,
                                             0, 0, 0, 0, 0, 0,    0.3f, 0.8f, 1, 1, 1, 1 };
    // The hour has to be 0 to 23, which is what Block hands out.
    return levels[hour];
}

static bool HasSun(int weather) { return weather == SUNNY || weather == EXTRA_SUNNY; }

// A row for each hour, a cell for each weather.
static std::string Block(const char *title, const std::function<std::string(int hour, int weather)> &cell) {
    std::string text = std::string("# ") + title + "\n";
    for(int hour = 0; hour < NUM_HOURS; hour++)
        for(int weather = 0; weather < NUM_WEATHERS; weather++)
            text += cell(hour, weather) + (weather + 1 < NUM_WEATHERS ? "\t" : "\n");
    return text;
}

static std::string Number(float value) { return Format("%.2f", double(value)); }

// Fractions are cut off: the sun's 235, 225, 205 at noon under clouds, times 0.45, become 105,
// 101, 92.
static std::string Colour(Vec3 c, int last) { return Format("%d, %d, %d, %d", int(c.x), int(c.y), int(c.z), last); }

static std::string Same(float value) {
    return Block("the same all day", [value](int, int) { return Number(value); });
}

void AddTweakTables(DataFolder &data) {
    const auto sun = [](int hour, int weather) {
        const Vec3 colour = Mix(Vec3{ 235, 225, 205 }, Vec3{ 90, 100, 130 }, Night(hour));
        return Colour(colour * (HasSun(weather) ? 1.0f : 0.45f), HasSun(weather) ? 100 : 60);
    };
    data.AddText("neo/carTweakingTable.dat", Block("least reflection: wet paint shines more", [](int, int weather) {
                                                 return Number(weather == RAINY || weather == STORMY ? 0.42f : 0.3f);
                                             }) + Block("how small highlights are", [](int hour, int) {
                                                 // The darker half holds for the hours 0 to 5 and 19
                                                 // to 23; at 18 the level is only 0.3.
                                                 return Number(Night(hour) > 0.5f ? 26.0f : 34.0f);
                                             }) + Block("light of the paint", [](int, int) {
                                                 return Colour({}, 0);
                                             }) + Block("highlights, and their share of the light", sun));
    data.AddText("neo/worldTweakingTable.dat", Block("light of the street lamps", [](int hour, int weather) {
                     // Rooms keep their column, so that the rows stay complete, but no street lamp
                     // shines in them.
                     return Number(weather == ROOM ? 0 : Night(hour));
                 }));
    const auto edge = [](int hour, int weather) {
        const Vec3 colour = Mix(Vec3{ 255, 246, 226 }, Vec3{ 200, 214, 255 }, Night(hour));
        return Colour(colour * (HasSun(weather) ? 1.0f : 0.8f), 255);
    };
    data.AddText("neo/rimTweakingTable.dat", Block("towards the viewer", [](int, int) { return Colour({}, 255); }) +
                                                 Block("round the edges", edge) + Same(0.6f) + Same(1.6f) + Same(3.0f));
}

} // namespace democity
