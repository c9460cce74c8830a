#include "extras/scenes/vehicles/AirScenes.h"

#include "control/paths/PathFind.h"
#include "core/camera/Camera.h"
#include "core/debug/Debug.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "core/streaming/Streaming.h"
#include "core/world/World.h"
#include "entities/Building.h"
#include "extras/debugmenu/debugmenu.h"
#include "extras/pictures/FlyCamera.h"
#include "extras/scenes/BeforeCamera.h"
#include "extras/scenes/vehicles/VehicleScenes.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/air/Heli.h"
#include "vehicles/air/Plane.h"
#include "vehicles/places/Cranes.h"
#include "weapons/WeaponInfo.h"

#include <cmath>
#include <initializer_list>

// ---------------------------------------------------------------- beside it

static CEntity *watched; // registered

static bool FliesByClock(const CVehicle *vehicle) { return vehicle && (vehicle->IsPlane() || vehicle->IsHeli()); }

static void WatchNext() {
    const int size = CPools::ms_pVehiclePool->GetSize();
    const int first = watched ? CPools::ms_pVehiclePool->GetJustIndex(watched) + 1 : 0;
    for(int i = 0; i < size; i++) {
        CVehicle *vehicle = CPools::ms_pVehiclePool->GetSlot((first + i) % size);
        if(!FliesByClock(vehicle))
            continue;
        SetReference(watched, vehicle);
        CFlyCamera::Hold(true);
        kx7_debug("[DBG]: watching vehicle %d\n", vehicle->m_modelIndex);
        return;
    }
}

static void LookAt(const CVector &from, const CVector &to) {
    const CVector way = to - from;
    CFlyCamera::Place(from, way.Heading(), std::atan2(way.z, way.Magnitude2D()));
}

void CAirScenes::Process() {
    if(!watched)
        return;
    const float distance = watched->GetBoundRadius() * 2.2f;
    CVector behind = watched->GetForward() * -1.0f + watched->GetRight() * 0.6f;
    behind.z = 0.35f;
    behind.Normalise();
    LookAt(watched->GetPosition() + behind * distance, watched->GetPosition());
}

// ---------------------------------------------------------------- hits

static CVehicle *FindNearestAircraft() {
    return FindNearest(*CPools::ms_pVehiclePool, TheCamera.GetPosition(),
                       [](const CVehicle &vehicle) { return FliesByClock(&vehicle); });
}

static void HitNearest() {
    const CVehicle *nearest = FindNearestAircraft();
    if(!nearest)
        return;
    const CVector place = nearest->GetPosition();
    CHeli::TestRocketCollision(&place);
    CPlane::TestRocketCollision(&place);
}

// The player stands at its right side, with a gun that is fixed there.
static void ManGun() {
    CPlayerPed *player = FindPlayerPed();
    CVehicle *aircraft = FindNearestAircraft();
    if(!player || !aircraft)
        return;
    if(player->m_attachedTo)
        return player->DettachPedFromEntity();
    const int model = CWeaponInfo::GetWeaponInfo(WEAPONTYPE_M60)->m_nModelId;
    CStreaming::LoadNow(model);
    const float side = aircraft->GetColModel()->boundingBox.max.x;
    player->AttachPedToEntity(aircraft, CVector(std::min(side, 2.5f), 0.0f, 1.0f), 3, HALFPI, WEAPONTYPE_M60);
}

// ---------------------------------------------------------------- a crane at work

static const CCrane *FindNearestCrane() {
    const CCrane *nearest = nullptr;
    float distance = INFINITY;
    for(const CCrane &crane : CCranes::aCranes) {
        if(!crane.m_pCraneEntity)
            continue;
        const float away = (crane.m_pCraneEntity->GetPosition() - TheCamera.GetPosition()).Magnitude2D();
        if(away < distance) {
            distance = away;
            nearest = &crane;
        }
    }
    return nearest;
}

// Its arm reaches a ring of places. A car is put where nothing stands, at the height of the quay; it goes to the
// highest free place, as far from the streets as there is one: a deck.
static void LoadShip() {
    const int NUM_PLACES = 48, CAR = 135;
    const float REACH = 15.5f, CAR_RADIUS = 2.3f, ROAD = 300.0f; // m
    const CCrane *crane = FindNearestCrane();
    if(!crane)
        return kx7_debug("[DBG]: there is no crane\n");
    const CVector axis = crane->m_pCraneEntity->GetPosition();
    const int node = ThePaths.FindNodeClosestToCoors(axis, PATH_CAR, ROAD);
    const CVector land = node >= 0 ? ThePaths.m_pathNodes[node].GetPosition() : axis;

    CVector car = axis, deck = axis;
    float bestCar = -INFINITY, bestDeck = -INFINITY;
    for(int i = 0; i < NUM_PLACES; i++) {
        const float angle = static_cast<float>(i) * TWOPI / NUM_PLACES;
        CVector place = axis + CVector(std::cos(angle), std::sin(angle), 0.0f) * REACH;
        bool isFound = false;
        place.z = CWorld::FindGroundZFor3DCoord(place.x, place.y, axis.z - 1.0f, &isFound);
        const CVector above = place + CVector(0.0f, 0.0f, CAR_RADIUS + 0.2f);
        if(!isFound ||
           CWorld::TestSphereAgainstWorld(above, CAR_RADIUS, nullptr, BUILDINGS | VEHICLES | OBJECTS | DUMMIES))
            continue;
        if(place.z < land.z - 2.0f)
            continue; // the sea bed
        const float away = (place - land).Magnitude2D();
        if(away > bestDeck) {
            bestDeck = away;
            deck = place;
        }
        if(-away > bestCar && place.z < land.z + 1.5f) { // on the ground, not on a container
            bestCar = -away;
            car = place;
        }
    }
    CVehicle *vehicle = CVehicleScenes::PutDown(CAR, car + CVector(0.0f, 0.0f, 1.0f), 0.0f);
    if(!vehicle || bestCar == -INFINITY)
        return kx7_debug("[DBG]: the crane has nothing to lift\n");
    const float AREA = 4.0f, HEIGHT = 1.6f, HEADING = 1.57f; // m, m, radians
    CCranes::ActivateCrane(car.x - AREA, car.x + AREA, car.y - AREA, car.y + AREA, deck.x, deck.y, deck.z + HEIGHT,
                           HEADING, false, false, axis.x, axis.y);
    kx7_debug("[DBG]: crane at %.0f %.0f lifts from %.1f %.1f %.1f to %.1f %.1f %.1f\n", axis.x, axis.y, car.x, car.y,
              car.z, deck.x, deck.y, deck.z);
}

void CAirScenes::Init() {
    const char *const PAGE = "Air and cranes";
    DebugMenuAddCmd(PAGE, "Fly beside the next aircraft", WatchNext);
    DebugMenuAddCmd(PAGE, "Let it fly on", [] {
        SetReference(watched, nullptr);
        CFlyCamera::Hold(false);
    });
    DebugMenuAddCmd(PAGE, "A rocket hits the nearest one", HitNearest);
    DebugMenuAddCmd(PAGE, "At a gun on the nearest one, and off", ManGun);
    DebugMenuAddCmd(PAGE, "A helicopter for the script, or none", [] { CHeli::ActivateHeli(!CHeli::ScriptHeliOn); });
    DebugMenuAddCmd(PAGE, "Light planes for missions", [] {
        CPlane::CreateIncomingCesna();
        CPlane::CreateDropOffCesna();
    });
    DebugMenuAddCmd(PAGE, "Nobody hurts the player", [] {
        if(CPlayerPed *player = FindPlayerPed())
            player->bBulletProof = player->bExplosionProof = player->bFireProof = player->bMeleeProof = true;
    });
    DebugMenuAddCmd(PAGE, "The nearest crane loads a ship", LoadShip);
}
