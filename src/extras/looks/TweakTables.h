#pragma once

// Values that follow the hour and the weather, from small text tables that the data folder may bring.
namespace CustomPipes {

const int TWEAK_HOURS = 24;
const int TWEAK_WEATHERS = 7; // the last for places with colours of their own

struct Color {
    float r, g, b, a;
};

class InterpolatedValue {
public:
    virtual ~InterpolatedValue() = default;
    virtual void Read(const char *cell, int hour, int weather) = 0; // a cell that says nothing changes nothing
};

class InterpolatedFloat : public InterpolatedValue {
public:
    explicit InterpolatedFloat(float value);
    void Read(const char *cell, int hour, int weather) override;
    float Get(); // worked out once in a second of the game's clock

    float table[TWEAK_HOURS][TWEAK_WEATHERS];
    float curTime = NO_SECOND;
    float curVal = 0.0f;

    static constexpr float NO_SECOND = 61.0f;
};

class InterpolatedColor : public InterpolatedValue {
public:
    explicit InterpolatedColor(const Color &value);
    void Read(const char *cell, int hour, int weather) override; // four numbers from 0 to 255
    Color Get();

    Color table[TWEAK_HOURS][TWEAK_WEATHERS];
    float curTime = InterpolatedFloat::NO_SECOND;
    Color curVal = {};
};

class InterpolatedLight : public InterpolatedColor {
public:
    using InterpolatedColor::InterpolatedColor;
    void Read(const char *cell, int hour, int weather) override; // the fourth number is a percentage
};

// Reads one block: a row for each hour, a cell for each weather, with tabs between them. Answers where the next begins.
const char *ReadTweakValueTable(const char *text, InterpolatedValue &value);

// --- Paint of vehicles
extern InterpolatedFloat Fresnel;
extern InterpolatedFloat Power;
extern InterpolatedLight DiffColor;
extern InterpolatedLight SpecColor;
// --- Light maps
extern InterpolatedFloat WorldLightmapBlend;
// --- Light round people
extern InterpolatedColor RampStart;
extern InterpolatedColor RampEnd;
extern InterpolatedFloat Offset;
extern InterpolatedFloat Scale;
extern InterpolatedFloat Scaling;

void ReadVehicleTweakTable();
void ReadWorldTweakTable();
void ReadRimTweakTable();

} // namespace CustomPipes
