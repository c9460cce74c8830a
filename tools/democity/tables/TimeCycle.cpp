#include "tables/TimeCycle.h"
#include "base/Format.h"

#include "base/Vector.h"

#include <algorithm>
#include <iterator>

namespace democity {

// One moment of a clear day. The sun rises at a quarter past five and sets at a quarter to seven.
// Buildings show their baked light plus the ambient light, so that alone makes their day and night.
struct Moment {
    float hour;
    Vec3 ambient, sun;
    Vec3 skyTop, skyBottom;
    Vec3 sunCore, sunCorona;
    Vec3 lowClouds, cloudTop, cloudBottom;
    Vec3 water;
    float waterAlpha;
    float lamps; // 0 by day, 1 at night: coronas and light on the ground
};

// A table to be read down its columns.
// clang-format off
static const Moment clearDay[] = {
    //hour    ambient            sun                sky top           sky bottom         sun core           sun corona         low clouds         cloud top          cloud bottom       water              alpha lamps
    { 0,      { 14, 17, 34 },    { 10, 14, 34 },    { 4, 8, 24 },     { 14, 22, 44 },    { 0, 0, 0 },       { 0, 0, 0 },       { 16, 20, 34 },    { 14, 18, 32 },    { 8, 10, 22 },     { 18, 28, 44 },    205,  1 },
    { 4.5f,   { 17, 21, 40 },    { 12, 16, 38 },    { 8, 15, 40 },    { 34, 40, 66 },    { 0, 0, 0 },       { 0, 0, 0 },       { 34, 36, 54 },    { 30, 33, 52 },    { 16, 19, 36 },    { 24, 36, 54 },    205,  1 },
    { 5.5f,   { 52, 50, 66 },    { 90, 62, 50 },    { 42, 66, 112 },  { 214, 142, 112 }, { 255, 176, 110 }, { 255, 120, 60 },  { 206, 134, 112 }, { 228, 164, 140 }, { 120, 92, 110 },  { 76, 80, 98 },    200,  0.7f },
    { 6.5f,   { 88, 84, 92 },    { 172, 132, 92 },  { 76, 116, 172 }, { 236, 196, 160 }, { 255, 216, 160 }, { 255, 170, 96 },  { 232, 190, 160 }, { 246, 214, 186 }, { 170, 148, 156 }, { 92, 112, 128 },  195,  0.1f },
    { 8,      { 108, 110, 117 }, { 216, 190, 150 }, { 76, 134, 204 }, { 190, 212, 226 }, { 255, 240, 208 }, { 255, 214, 150 }, { 214, 218, 222 }, { 250, 244, 234 }, { 190, 196, 206 }, { 74, 118, 138 },  190,  0 },
    { 12,     { 126, 128, 134 }, { 244, 232, 206 }, { 58, 122, 206 }, { 176, 212, 236 }, { 255, 252, 236 }, { 255, 236, 190 }, { 220, 228, 236 }, { 255, 255, 255 }, { 200, 210, 222 }, { 56, 112, 138 },  190,  0 },
    { 16,     { 120, 120, 121 }, { 240, 214, 172 }, { 64, 126, 204 }, { 190, 212, 226 }, { 255, 246, 216 }, { 255, 222, 160 }, { 222, 222, 222 }, { 255, 250, 240 }, { 198, 200, 208 }, { 62, 112, 134 },  190,  0 },
    { 17.75f, { 96, 84, 80 },    { 236, 168, 104 }, { 74, 112, 176 }, { 244, 196, 146 }, { 255, 214, 140 }, { 255, 150, 70 },  { 238, 184, 144 }, { 252, 212, 172 }, { 178, 142, 142 }, { 100, 108, 122 }, 195,  0.1f },
    { 18.75f, { 74, 62, 74 },    { 170, 92, 62 },   { 54, 66, 122 },  { 240, 132, 84 },  { 255, 150, 80 },  { 255, 84, 40 },   { 220, 120, 92 },  { 238, 148, 112 }, { 118, 78, 104 },  { 92, 76, 96 },    200,  0.6f },
    { 19.75f, { 38, 38, 60 },    { 50, 42, 62 },    { 24, 34, 78 },   { 116, 84, 106 },  { 0, 0, 0 },       { 0, 0, 0 },       { 96, 72, 94 },    { 90, 72, 98 },    { 44, 38, 66 },    { 42, 48, 72 },    205,  1 },
    { 21,     { 20, 23, 44 },    { 16, 20, 44 },    { 8, 14, 40 },    { 34, 38, 66 },    { 0, 0, 0 },       { 0, 0, 0 },       { 32, 34, 52 },    { 26, 30, 50 },    { 14, 17, 34 },    { 24, 34, 54 },    205,  1 },
};
// clang-format on

// What a weather does to the clear day.
struct Weather {
    const char *name;
    float grey;  // how far colours go to their own grey
    float light; // what is left of the sky's light
    float sun;   // what is left of the sun
    Vec3 tint;
    float farClip, fogStart;
    int shadows; // 0 to 255
    float sunSize;
};

static const Weather weathers[] = {
    { "sunny", 0.00f, 1.00f, 1.00f, { 1, 1, 1 }, 1150, 260, 150, 1.6f },
    { "cloudy", 0.55f, 0.92f, 0.45f, { 0.97f, 0.99f, 1.03f }, 950, 140, 70, 0.8f },
    { "rainy", 0.75f, 0.74f, 0.20f, { 0.92f, 0.98f, 1.06f }, 700, 30, 30, 0 },
    { "foggy", 0.85f, 0.88f, 0.15f, { 1.00f, 1.00f, 1.00f }, 420, -60, 20, 0 },
    { "extra sunny", -0.12f, 1.05f, 1.08f, { 1.02f, 1.00f, 0.97f }, 1250, 380, 170, 1.9f },
    { "stormy", 0.80f, 0.55f, 0.10f, { 0.88f, 0.97f, 1.10f }, 620, 10, 20, 0 },
};

static Vec3 Through(const Weather &weather, Vec3 colour, float light) {
    const float grey = 0.3f * colour.x + 0.59f * colour.y + 0.11f * colour.z;
    const Vec3 mixed = Mix(colour, Vec3{ grey, grey, grey }, weather.grey);
    return { mixed.x * weather.tint.x * light, mixed.y * weather.tint.y * light, mixed.z * weather.tint.z * light };
}

static Moment MomentAt(float hour) {
    size_t i = 0;
    while(i + 1 < std::size(clearDay) && clearDay[i + 1].hour <= hour)
        i++;
    const bool isLast = i + 1 == std::size(clearDay); // before midnight
    const Moment &a = clearDay[i], &b = clearDay[isLast ? 0 : i + 1];
    const float t = (hour - a.hour) / ((isLast ? 24 : b.hour) - a.hour);
    return { hour,
             Mix(a.ambient, b.ambient, t),
             Mix(a.sun, b.sun, t),
             Mix(a.skyTop, b.skyTop, t),
             Mix(a.skyBottom, b.skyBottom, t),
             Mix(a.sunCore, b.sunCore, t),
             Mix(a.sunCorona, b.sunCorona, t),
             Mix(a.lowClouds, b.lowClouds, t),
             Mix(a.cloudTop, b.cloudTop, t),
             Mix(a.cloudBottom, b.cloudBottom, t),
             Mix(a.water, b.water, t),
             Mix(a.waterAlpha, b.waterAlpha, t),
             Mix(a.lamps, b.lamps, t) };
}

static void Add(std::string &line, Vec3 c) {
    const auto whole = [](float v) { return int(Clamp(v, 0, 255) + 0.5f); };
    line += Format("%d %d %d ", whole(c.x), whole(c.y), whole(c.z));
}

static void Add(std::string &line, const char *format, float value) { line += Format(format, double(value)); }

// What the colour filter adds: 14 leaves a colour as it is. Warm light looks warmer, and nights are blue.
static Vec3 Tint(const Moment &m, const Weather &weather) {
    const Vec3 day = Mix(m.skyBottom, m.sun, 0.5f);
    const float grey = std::max((day.x + day.y + day.z) / 3, 1.0f);
    const Vec3 cast = (day * (1 / grey) - Vec3{ 1, 1, 1 }) * (weather.sun > 0.5f ? 14.0f : 5.0f);
    return Vec3{ 16, 16, 16 } + Vec3{ Clamp(cast.x, -6, 8), Clamp(cast.y, -6, 8), Clamp(cast.z, -6, 8) };
}

static std::string Line(const Moment &m, const Weather &weather) {
    // Where no lamp stands one still sees the kerb, and who comes along it.
    const Vec3 ambient = Through(weather, m.ambient, weather.light) + Vec3{ 7, 7, 8 } * m.lamps;
    const Vec3 objects =
        ambient * 1.12f + Vec3{ 14, 14, 16 } + Vec3{ 38, 36, 33 } * m.lamps; // they have no baked light
    const float shadow = float(weather.shadows) * (1 - 0.7f * m.lamps);
    // At night the lamps of the town light the clouds and the fog over it.
    const Vec3 glow = Vec3{ 30, 28, 27 } * (m.lamps * std::max(weather.grey, 0.0f));
    const auto sky = [&](Vec3 colour) { return Through(weather, colour, weather.light) + glow; };
    std::string line;
    // Two sets: with and without the colour filter, which brightens by itself.
    Add(line, ambient * 0.92f), Add(line, objects * 0.92f);
    Add(line, ambient), Add(line, objects);
    Add(line, Through(weather, m.sun, weather.sun));
    Add(line, sky(m.skyTop)), Add(line, sky(m.skyBottom));
    Add(line, m.sunCore * weather.sun), Add(line, m.sunCorona * weather.sun);
    Add(line, "%.1f ", weather.sunSize);
    Add(line, "%.1f ", 0.3f + 0.7f * m.lamps); // size of lamp sprites
    Add(line, "%.1f ", 0.2f + 0.8f * m.lamps); // and their brightness
    Add(line, "%.0f ", shadow), Add(line, "%.0f ", 60 + 100 * m.lamps), Add(line, "%.0f ", shadow * 0.8f);
    Add(line, "%.1f ", weather.farClip), Add(line, "%.1f ", weather.fogStart);
    Add(line, "%.1f ", m.lamps);
    Add(line, sky(m.lowClouds)), Add(line, sky(m.cloudTop)), Add(line, sky(m.cloudBottom));
    Add(line, Tint(m, weather));
    Add(line, Through(weather, m.water, weather.light));
    Add(line, "%.0f", m.waterAlpha);
    return line + "\n";
}

// Rooms keep the sky of the hour (a black sky top) and bring only their own light.
static std::string RoomLine(int number) {
    static const Vec3 lights[] = { { 150, 140, 120 }, { 130, 136, 150 }, { 170, 120, 90 },
                                   { 96, 104, 130 },  { 180, 170, 150 }, { 118, 113, 104 } };
    Moment m = MomentAt(12);
    m.ambient = lights[size_t(number) % std::size(lights)];
    m.skyTop = {};
    m.lamps = 0.5f;
    Weather inside = weathers[0];
    inside.shadows = 50; // the sun's direction still makes them
    return Line(m, inside);
}

std::string WriteTimeCycle() {
    std::string text = "// ambient, objects, both again without filter, sun, sky top and bottom, sun core and corona,\n"
                       "// sizes, shadows, far clip, fog start, lights on ground, clouds, trail, water\n";
    for(const Weather &weather : weathers) {
        text += std::string("// ") + weather.name + "\n";
        for(int hour = 0; hour < 24; hour++)
            text += Line(MomentAt(float(hour)), weather);
    }
    text += "// rooms\n";
    for(int number = 0; number < 24; number++)
        text += RoomLine(number);
    return text;
}

} // namespace democity
