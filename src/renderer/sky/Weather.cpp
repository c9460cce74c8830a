#include "renderer/sky/Weather.h"

#include "animation/CutsceneMgr.h"
#include "audio/RzAudio.h"
#include "collision/ColPoint.h"
#include "control/replay/Replay.h"
#include "core/camera/Camera.h"
#include "core/game/Clock.h"
#include "core/game/Game.h"
#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "core/math/General.h"
#include "core/math/Random.h"
#include "core/player/PlayerInfo.h"
#include "core/player/Stats.h"
#include "core/world/World.h"
#include "core/world/ZoneCull.h"
#include "peds/player/PlayerPed.h"
#include "renderer/effects/Particle.h"
#include "renderer/effects/SpecialFX.h"
#include "renderer/sky/TimeCycle.h"
#include "skel/Skeleton.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <cmath>

int16_t CWeather::OldWeatherType = WEATHER_EXTRA_SUNNY;
int16_t CWeather::NewWeatherType = WEATHER_EXTRA_SUNNY;
int16_t CWeather::ForcedWeatherType = WEATHER_NOT_FORCED;
int32_t CWeather::WeatherTypeInList;
float CWeather::InterpolationValue;
float CWeather::Rain;
float CWeather::WetRoads;
float CWeather::Foggyness;
float CWeather::CloudCoverage;
float CWeather::ExtraSunnyness;
float CWeather::SunGlare;
float CWeather::Rainbow;
float CWeather::Wind;
float CWeather::WindClipped;
float CWeather::TrafficLightBrightness;
uint8_t CWeather::LightningFlash;
uint8_t CWeather::LightningBurst;
uint32_t CWeather::LightningStart;
uint32_t CWeather::LightningFlashLastChange;
uint32_t CWeather::LightningDuration;
uint32_t CWeather::WhenToPlayLightningSound;
uint8_t CWeather::bScriptsForceRain;
int32_t CWeather::SoundHandle = NO_AUDIO_ENTITY;

static const int HOURS_IN_LIST = 64;
static const int STEAM_FRAMES = 800; // that the ground steams after rain

static bool hasRained;
int32_t CWeather::StreamAfterRainTimer = STEAM_FRAMES;

// One weather an hour. Later in the story the storms stay away.
static const int8_t WeatherTypesList[2][HOURS_IN_LIST] = {
    { 4, 4, 4, 4, 4, 4, 4, 4, 0, 0, 0, 4, 4, 4, 0, 0, 0, 4, 4, 1, 5, 5, 1, 0, 4, 4, 4, 4, 4, 4, 4, 4,
      4, 4, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 5, 5, 5, 1, 0, 0, 0, 0, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4 },
    { 4, 4, 4, 4, 4, 4, 4, 4, 0, 0, 0, 4, 4, 4, 0, 0, 0, 4, 4, 4, 4, 0, 0, 4, 4, 4, 4, 4, 4, 4, 4, 4,
      4, 4, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 2, 2, 2, 2, 1, 0, 0, 0, 0, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4 },
};
static const float Windyness[NUM_WEATHERS] = { 0.25f, 0.7f, 1.0f, 0.0f, 0.0f, 2.0f };

static bool isWet(int16_t weather) { return weather == WEATHER_RAINY || weather == WEATHER_STORMY; }
static bool isClear(int16_t weather) { return weather == WEATHER_SUNNY || weather == WEATHER_EXTRA_SUNNY; }
static bool isWeather(int type) { return type >= 0 && type < NUM_WEATHERS; }

// ---------------------------------------------------------------- which weather

void CWeather::Init() {
    OldWeatherType = NewWeatherType = WEATHER_EXTRA_SUNNY;
    InterpolationValue = 0.0f;
    WhenToPlayLightningSound = 0;
    WeatherTypeInList = 0;
    ForcedWeatherType = WEATHER_NOT_FORCED;
    bScriptsForceRain = false;
    SoundHandle = RzAudio.CreateEntity(AUDIOTYPE_WEATHER, nullptr);
    if(SoundHandle >= 0)
        RzAudio.SetEntityStatus(SoundHandle, true);
}

void CWeather::ForceWeather(int16_t type) {
    if(isWeather(type))
        ForcedWeatherType = type;
}

void CWeather::ForceWeatherNow(int16_t type) {
    if(isWeather(type))
        OldWeatherType = NewWeatherType = ForcedWeatherType = type;
}

void CWeather::ReleaseWeather() { ForcedWeatherType = WEATHER_NOT_FORCED; }

void CWeather::PassTime() {
    const float hourFraction = (CClock::ms_nGameClockSeconds / 60.0f + CClock::ms_nGameClockMinutes) / 60.0f;
    if(InterpolationValue > hourFraction) { // a new hour
        OldWeatherType = NewWeatherType;
        if(ForcedWeatherType >= 0)
            NewWeatherType = ForcedWeatherType;
        else {
            WeatherTypeInList = (WeatherTypeInList + 1) & (HOURS_IN_LIST - 1);
            NewWeatherType = WeatherTypesList[CStats::NoMoreHurricanes ? 1 : 0][WeatherTypeInList];
        }
    }
    InterpolationValue = hourFraction;
}

// ---------------------------------------------------------------- lightning

void CWeather::UpdateLightning() {
    const uint32_t now = Now();
    if(OldWeatherType != WEATHER_RAINY || NewWeatherType != WEATHER_RAINY)
        LightningFlash = LightningBurst = false;
    else {
        const uint32_t chance = myrand();
        if(!LightningBurst) {
            LightningFlash = LightningBurst = (chance & 0xFFFF) < 200;
            if(LightningBurst) {
                LightningStart = CTimer::GetEffectFrameNumber();
                LightningFlashLastChange = now;
            }
        } else if(chance & 0xE0) {
            if(now - LightningFlashLastChange > 50) {
                const bool flash = (myrand() & 0xFFFF) < 0x7FFF;
                if(flash != LightningFlash)
                    LightningFlashLastChange = now;
                LightningFlash = flash;
            }
        } else {
            LightningBurst = LightningFlash = false;
            LightningDuration = std::min(CTimer::GetEffectFrameNumber() - LightningStart, 20u);
            WhenToPlayLightningSound = now + (20 - LightningDuration) * 150; // the longer, the nearer
        }
    }
    if(WhenToPlayLightningSound && now > WhenToPlayLightningSound) {
        RzAudio.PlayOneShot(SoundHandle, SOUND_THUNDER, LightningDuration);
        CPad::GetPad(0)->StartShake(40 * LightningDuration + 100, 2 * LightningDuration + 80);
        WhenToPlayLightningSound = 0;
    }
}

bool CWeather::IsFlashSeen() { return LightningFlash && !(CCullZones::CurrentFlags_Camera & CULLZONE_ROOFED); }

// ---------------------------------------------------------------- what follows from it

void CWeather::UpdateQuantities() {
    const float i = InterpolationValue;
    const int16_t before = OldWeatherType, after = NewWeatherType;
    const auto share = [=](bool isBefore, bool isAfter) { return (isBefore ? 1.0f - i : 0.0f) + (isAfter ? i : 0.0f); };
    const int hour = CClock::ms_nGameClockHours;
    const float minutes = CClock::ms_nGameClockMinutes / 60.0f;

    WetRoads = share(isWet(before), isWet(after));
    Rain = isWet(after) ? 0.5f : 0.0f;
    CloudCoverage = share(!isClear(before), !isClear(after));
    Foggyness = share(before == WEATHER_FOGGY, after == WEATHER_FOGGY);
    ExtraSunnyness = share(before == WEATHER_EXTRA_SUNNY, after == WEATHER_EXTRA_SUNNY);
    const bool hasRainbow = before == WEATHER_CLOUDY && isClear(after) && i < 0.5f && hour > 6 && hour < 21;
    Rainbow = hasRainbow ? 1.0f - std::fabs(i - 0.25f) : 0.0f;

    SunGlare = ExtraSunnyness;
    if(SunGlare > 0.0f) {
        SunGlare = std::clamp(SunGlare * std::min(7.0f * CTimeCycle::GetVectorToSun().z, 1.0f), 0.0f, 1.0f);
        if(!CSpecialFX::bSnapShotActive)
            SunGlare *= 1.0f - 0.007f * (myrand() & 31);
    }

    Wind = i * Windyness[after] + (1.0f - i) * Windyness[before];
    WindClipped = std::min(Wind, 1.0f);
    const float night = hour < 6 || hour > 20 ? 1.0f : hour == 6 ? 1.0f - minutes : hour == 20 ? minutes : 0.0f;
    TrafficLightBrightness = std::max({ WetRoads, Foggyness, Rain, night });
}

// ---------------------------------------------------------------- rain and heat in the air

static bool isRoofed() { return (CCullZones::CurrentFlags_Camera | CCullZones::CurrentFlags_Player) & CULLZONE_ROOFED; }

// Half of the places lie anywhere around, the other half where the camera looks.
static float somewhereAround() {
    const int chance = myrand();
    if(chance & 1)
        return (myrand() & 0xFF) * TWOPI / 256.0f;
    return TheCamera.m_fOrientation + ((chance & 0xFE) - 128) / 160.0f;
}

void CWeather::AddRain() {
    if(isRoofed())
        return;
    CVehicle *vehicle = FindPlayerVehicle();
    if(TheCamera.GetLookingLRBFirstPerson() && vehicle && vehicle->CarHasRoof()) {
        CParticle::RemovePSystem(PARTICLE_SCREEN_DROP);
        return;
    }
    if(Rain > 0.0f) {
        hasRained = true;
        StreamAfterRainTimer = STEAM_FRAMES;
    } else if(hasRained) {
        if(StreamAfterRainTimer < 1) {
            hasRained = false;
            StreamAfterRainTimer = STEAM_FRAMES;
        } else {
            AddStreamAfterRain();
            StreamAfterRainTimer--;
        }
    }
    if(Wind > 1.1f)
        AddSplashesDuringHurricane();
    if(Rain <= 0.1f)
        return;

    const int width = std::max(RsGlobal.width, 5), height = std::max(RsGlobal.height, 5);
    const CVector still(0.0f, 0.0f, 0.0f), &camera = TheCamera.GetPosition();
    for(int round = 0; round < static_cast<int>(Rain * 5.0f); round++) {
        const int rows[] = { myrand() % (height / 5), height / 5 + myrand() % (height * 3 / 10), 0 };
        for(const int y : rows)
            CParticle::AddParticle(PARTICLE_SCREEN_DROP, CVector(myrand() % width, y, 0.0f), still);

        const float angle = somewhereAround();
        const float distance = std::max(10.0f * Rain, 40.0f) / 2.0f * (myrand() & 0xFF) / 255.0f;
        const CVector above(camera.x + distance * std::sin(angle), camera.y + distance * std::cos(angle), 40.0f);
        for(int i = 0; i < static_cast<int>(Rain * 2.0f) + 15; i++) {
            const CVector drop = above + CVector(myrand() % 31 - 15, myrand() % 31 - 15, 0.0f);
            const tParticleType type = myrand() & 1 ? PARTICLE_RAIN_SPLASH : PARTICLE_RAIN_DRIP;
            CColPoint ground; // of each drop: roofs, kerbs and quays lie side by side
            CEntity *entity = nullptr;
            if(CWorld::ProcessVerticalLine(drop, -40.0f, ground, entity, BUILDINGS | DUMMIES))
                CParticle::AddParticle(type, ground.point, still);
        }
    }
}

static CVector steamSource() {
    CVehicle *vehicle = FindPlayerVehicle();
    return vehicle ? vehicle->GetPosition() : TheCamera.GetPosition();
}

// Twenty puffs on the ground around the camera.
static void addGroundSteam(float height, const CVector &speed, uint8_t alpha) {
    const CVector &camera = TheCamera.GetPosition();
    for(int i = 0; i < 20; i++) {
        const float angle = somewhereAround(), distance = (myrand() & 0xFF) / 255.0f + myrand() % 41 - 10;
        const CVector place(camera.x + distance * std::sin(angle), camera.y + distance * std::cos(angle), height);
        CParticle::AddParticle(PARTICLE_GROUND_STEAM, place, speed, nullptr, 0.0f, CRGBA(255, 255, 255, alpha));
    }
}

void CWeather::AddSplashesDuringHurricane() {
    const CVector source = steamSource();
    bool found = false;
    const float ground = CWorld::FindGroundZFor3DCoord(source.x, source.y, source.z, &found);
    if(found)
        addGroundSteam(ground + 0.1f, CVector(-0.002f, -0.002f, 0.015f), 0x20);
}

void CWeather::AddStreamAfterRain() {
    if(CClock::ms_nGameClockHours < 7 || CClock::ms_nGameClockHours > 17) {
        hasRained = false;
        StreamAfterRainTimer = STEAM_FRAMES;
        return;
    }
    const CVector source = steamSource();
    bool found = false;
    const float ground = CWorld::FindGroundZFor3DCoord(source.x, source.y, source.z, &found);
    addGroundSteam(found ? ground + 0.2f : source.z + 0.75f, CVector(0.0f, 0.0f, 0.015f), 0x18);
}

void CWeather::AddHeatHaze() {
    const int16_t mode = TheCamera.GetActiveCam().Mode;
    if(mode == MODE_TOP_DOWN || mode == MODE_TOP_DOWN_PED)
        return;
    const float top = TheCamera.GetLookingForwardFirstPerson() ? 0.25f : 0.4f;
    const float y = RsGlobal.height * (top + (0.9f - top) * (myrand() & 0xFF) / 255.0f);
    CParticle::AddParticle(PARTICLE_HEAT_HAZE, CVector(RsGlobal.width * 0.5f, y, 100.0f), ZERO_VECTOR);
}

void CWeather::AddBeastie() {
    if(FindPlayerVehicle() || CTimer::GetEffectFrameNumber() % 10 != 0 || (myrand() & 5) == 0)
        return;
    const int direction = myrand() & 1023;
    const float sine = CParticle::m_SinTable[direction], cosine = CParticle::m_CosTable[direction];
    const float distance = 60.0f + 30.0f * (myrand() & 0xFF) / 255.0f, up = 7.5f + 22.5f * (myrand() & 0xFF) / 255.0f;
    const CVector offset(distance * (sine - cosine), distance * (sine + cosine), up);
    CParticle::AddParticle(PARTICLE_INSECT, TheCamera.GetPosition() + offset, ZERO_VECTOR);
}

void CWeather::Update() {
    if(!CReplay::IsPlayingBack())
        PassTime();
    if(CPad::GetPad(1)->NewState.RightShock && !CPad::GetPad(1)->OldState.RightShock)
        OldWeatherType = NewWeatherType = (NewWeatherType + 1) % NUM_WEATHERS;
    const uint32_t frames = CTimer::GetEffectFrames();
    for(uint32_t i = 0; i < frames; i++)
        UpdateLightning();
    UpdateQuantities();
    for(uint32_t i = 0; i < frames; i++)
        AddToAir();
}

void CWeather::AddToAir() {
    AddRain();
    if(!isClear(NewWeatherType) || CGame::currArea != AREA_MAIN_MAP || CCutsceneMgr::ms_running)
        return;
    CPlayerPed *const player = FindPlayerPed();
    const int hour = CClock::ms_nGameClockHours;
    const bool isLowAtNoon = FindPlayerCoors().z < 7.5f && hour >= 7 && hour <= 17;
    if(CTimer::GetEffectFrameNumber() % 8 == 0 && player && (isLowAtNoon || !player->CheckIfInTheAir()))
        AddHeatHaze();
    AddBeastie();
}

// ---------------------------------------------------------------- rotors

static const float MODIFIER_RANGE = 100.0f; // m from the camera

int32_t CWindModifiers::Number;
CWindModifiers::Modifier CWindModifiers::Array[MAX_MODIFIERS];

void CWindModifiers::RegisterOne(CVector position, int type) {
    if(Number < MAX_MODIFIERS && (position - TheCamera.GetPosition()).Magnitude() < MODIFIER_RANGE)
        Array[Number++] = { position, type };
}

bool CWindModifiers::FindWindModifier(CVector position, float *x, float *y) {
    float pushX = 0.0f, pushY = 0.0f;
    bool found = false;
    for(int i = 0; i < Number; i++) {
        const CVector way = position - Array[i].position;
        const float height = std::fabs(way.z + 15.0f), distance = way.Magnitude();
        if(Array[i].type != 1 || height >= 40.0f || distance >= 50.0f || distance == 0.0f)
            continue;
        const float nearness = distance < 20.0f ? 1.0f : 1.0f - (distance - 20.0f) / 30.0f;
        const float strength = 0.5f * nearness * (1.0f - height / 40.0f);
        pushX = way.x * strength / distance;
        pushY = way.y * strength / distance;
        found = true;
    }
    if(found) {
        const float flutter = 1.0f + 0.0035f * ((myrand() & 31) - 16);
        *x += pushX * flutter;
        *y += pushY * flutter;
    }
    return found;
}
