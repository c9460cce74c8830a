#include "core/camera/Camera.h"
#include "core/events/Fire.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "entities/Building.h"
#include "entities/Dummy.h"
#include "extras/debugmenu/debugmenu.h"
#include "extras/scenes/BeforeCamera.h"
#include "extras/scenes/EffectScenes.h"
#include "extras/scenes/people/PeopleScenes.h"
#include "extras/scenes/vehicles/VehicleScenes.h"
#include "objects/Object.h"
#include "objects/ParticleObject.h"
#include "peds/player/PlayerPed.h"
#include "renderer/effects/Glass.h"
#include "renderer/moving/MovingThings.h"
#include "renderer/water/WaterCannons.h"
#include "vehicles/base/Vehicle.h"

#include <cmath>

// Effects that something else starts: each entry is the cause.

// ---------------------------------------------------------------- glass

template <class T>
static void lookForPane(CPool<T> &pool, CEntity *&nearest) {
    const auto distance = [](const CEntity &e) { return (e.GetPosition() - TheCamera.GetPosition()).Magnitude(); };
    for(CEntity *entity : pool)
        if(CGlass::IsGlass(entity) && !CGlass::IsBroken(entity))
            if(!nearest || distance(*entity) < distance(*nearest))
                nearest = entity;
}

static CEntity *findNearestPane() {
    CEntity *pane = nullptr;
    lookForPane(*CPools::ms_pObjectPool, pane);
    lookForPane(*CPools::ms_pDummyPool, pane);
    lookForPane(*CPools::ms_pBuildingPool, pane);
    return pane;
}

static void crackPane() {
    if(CEntity *pane = findNearestPane())
        CGlass::WindowRespondsToSoftCollision(pane, 50.0f);
}

static void breakPane() {
    if(CEntity *pane = findNearestPane()) {
        const CVector way = TheCamera.GetForward();
        CGlass::WindowRespondsToCollision(pane, 200.0f, way * 0.15f, pane->GetPosition() + CVector(0.0f, 0.0f, 1.0f),
                                          false);
    }
}

// ---------------------------------------------------------------- water

static void breakHydrant() {
    const CVector still(0.0f, 0.0f, 0.0f);
    CParticleObject::AddObject(POBJECT_FIRE_HYDRANT, FindStage(9.0f), still, 0.0f, 0, CRGBA(0, 0, 0, 0), true);
}

static uint32_t jetStart;
static CVector nozzle, target;

// Five seconds of fire, then water from the side.
static void burnAndQuench() {
    const int FAMILY_CAR = 135;
    target = FindStage(13.0f);
    nozzle = FindStage(9.0f, 14.0f) + CVector(0.0f, 0.0f, 3.0f);
    if(CVehicle *car = CVehicleScenes::PutDown(FAMILY_CAR, target + CVector(0.0f, 0.0f, 1.0f), 1.0f))
        gFireManager.StartFire(car, nullptr, 0.8f, true);
    jetStart = Now() + 5000;
}

// ---------------------------------------------------------------- in the air

static bool showsPlanes;
static CVector middleOfSky;
static uint32_t takeOff;    // ms
static float angleFromHere; // radians: beyond the middle

static void letPlanesFly() {
    middleOfSky = FindStage(60.0f);
    takeOff = Now();
    angleFromHere = std::atan2(TheCamera.m_fForwardY2D, TheCamera.m_fForwardX2D);
}

// The banner is in the middle of the view after five seconds.
static void flyPlanes() {
    const float seconds = static_cast<float>(Now() - takeOff) / 1000.0f - 5.0f;
    const auto circle = [&](float radius, float speed, float height) {
        const float angle = angleFromHere + seconds * speed / radius;
        return middleOfSky + CVector(radius * std::cos(angle), radius * std::sin(angle), height);
    };
    CPlaneBanners::RegisterPoint(circle(45.0f, 18.0f, 30.0f), 4);
    CPlaneTrails::RegisterPoint(circle(250.0f, 60.0f, 120.0f), 5);
}

static void giveSword() {
    if(CPlayerPed *player = FindPlayerPed())
        CPeopleScenes::Arm(*player, WEAPONTYPE_KATANA, 1);
}

void CEffectScenes::InitCauses() {
    DebugMenuAddCmd("Effects", "The player has a sword", giveSword);
    DebugMenuAddCmd("Effects", "The nearest pane cracks", crackPane);
    DebugMenuAddCmd("Effects", "The nearest pane breaks", breakPane);
    DebugMenuAddCmd("Effects", "Water from a hydrant ahead", breakHydrant);
    DebugMenuAddCmd("Effects", "A car burns, then comes water", burnAndQuench);
    DebugMenuAddVarBool("Effects", "A banner and a trail overhead", &showsPlanes, letPlanesFly);
    DebugMenuAddInt32("Effects", "What the board at the ferry says", &CScrollBar::TonightsEvent, nullptr, 1, 0,
                      CScrollBar::NUM_EVENTS - 1, nullptr);
}

void CEffectScenes::ProcessCauses() {
    static const uint32_t SPRAYS = 6000; // ms
    if(showsPlanes)
        flyPlanes();
    if(jetStart != 0 && Now() - jetStart < SPRAYS) {
        CVector way = target + CVector(0.0f, 0.0f, 3.2f) - nozzle; // it falls on the way
        way.Normalise();
        CWaterCannons::UpdateOne(77, &nozzle, &way);
    }
}
