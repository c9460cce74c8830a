#include "extras/scenes/PlaceScenes.h"

#include "control/places/Garages.h"
#include "control/places/Phones.h"
#include "control/places/Pickups.h"
#include "core/player/PlayerInfo.h"
#include "core/streaming/Streaming.h"
#include "core/world/World.h"
#include "extras/debugmenu/debugmenu.h"
#include "extras/scenes/BeforeCamera.h"
#include "extras/scenes/vehicles/VehicleScenes.h"
#include "modelinfo/ModelIndices.h"
#include "peds/player/PlayerPed.h"
#include "renderer/hud/Radar.h"
#include "text/Text.h"
#include "vehicles/base/Vehicle.h"

#include <cmath>
#include <limits>

static CGarage *FindNearestGarage() {
    CGarage *nearest = nullptr;
    float distance = std::numeric_limits<float>::max();
    for(CGarage &garage : CGarages::aGarages) {
        const float its = (garage.GetCentre() - FindPlayerCoors()).Magnitude2D();
        if(garage.Type == GarageNone || its >= distance)
            continue;
        nearest = &garage;
        distance = its;
    }
    return nearest;
}

// As a mission does that wants it there.
static void WantPlayersCar() {
    if(CGarage *garage = FindNearestGarage())
        CGarages::SetTargetCarForMissonGarage(static_cast<int16_t>(garage - CGarages::aGarages), FindPlayerVehicle());
}

// In his car, or in a new one, some way before the door.
static void DriveUp() {
    const int SEDAN = 135;
    const float AWAY = 14.0f; // m from the middle
    const CGarage *garage = FindNearestGarage();
    if(!garage)
        return;
    CVector way = CVector(garage->Door1BaseX, garage->Door1BaseY, 0.0f) - garage->GetCentre();
    way.z = 0.0f;
    way.Normalise();
    const CVector place = garage->GetCentre() + way * AWAY + CVector(0.0f, 0.0f, 1.5f);
    CVehicle *car = FindPlayerVehicle();
    if(!car)
        CVehicleScenes::DriveAtOnce(car = CVehicleScenes::PutDown(SEDAN, place, 0.0f));
    if(!car)
        return;
    car->Teleport(place);
    car->SetHeading(std::atan2(way.x, -way.y)); // towards the door
    car->m_vecMoveSpeed = car->m_vecTurnSpeed = ZERO_VECTOR;
}

static void OpenOrClose() {
    CGarage *garage = FindNearestGarage();
    if(garage && (garage->DoorState == DoorOpen || garage->DoorState == DoorOpening))
        garage->CloseThisGarage();
    else if(garage)
        garage->OpenThisGarage();
}

static void LetPhoneRing() {
    const CVector place = FindPlayerCoors();
    int phone = -1;
    float distance = 20.0f; // m: one that a mission has already
    for(int i = 0; i < gPhoneInfo.m_nScriptPhonesMax; i++)
        if(const float its = (gPhoneInfo.m_aPhones[i].m_vecPos - place).Magnitude2D(); its < distance) {
            phone = i;
            distance = its;
        }
    if(phone < 0)
        phone = gPhoneInfo.GrabPhone(place.x, place.y);
    gPhoneInfo.SetPhoneMessage_Repeatedly(phone, TheText.Get("PHONE1"), TheText.Get("PHONE2"), nullptr, nullptr,
                                          nullptr, nullptr);
}

// Things that missions throw down, a few steps before him.
static void Throw(int model, uint8_t type, uint32_t quantity, float ahead) {
    CPickups::GenerateNewOne(FindPlayerCoors() + GetViewOnMap() * ahead, model, type, quantity, 0, false, nullptr);
}

// With what carries him.
static void GoToMark() {
    CEntity *player = FindPlayerEntity();
    if(CRadar::TargetMarkerId == -1 || !player)
        return;
    CVector place = CRadar::TargetMarkerPos;
    CStreaming::LoadSceneCollision(place);
    CStreaming::LoadScene(place);
    place.z = CWorld::FindGroundZForCoord(place.x, place.y) + player->GetDistanceFromCentreOfMassToBaseOfModel();
    player->Teleport(place);
}

void CPlaceScenes::Init() {
    DebugMenuAddCmd("Game", "Teleport to map waypoint", GoToMark);
    DebugMenuAddCmd("Places", "$10000", [] { FindPlayerInfo().m_nMoney += 10000; });
    DebugMenuAddCmd("Places", "The nearest garage waits for his car", WantPlayersCar);
    DebugMenuAddCmd("Places", "Drive up to the nearest garage", DriveUp);
    DebugMenuAddCmd("Places", "Open or close the nearest garage", OpenOrClose);
    DebugMenuAddCmd("Places", "The nearest phone has a message", LetPhoneRing);
    DebugMenuAddCmd("Places", "Money before him", [] { Throw(MI_MONEY, PICKUP_MONEY, 100, 4.0f); });
    DebugMenuAddCmd("Places", "A mine before him", [] { Throw(MI_CARMINE, PICKUP_MINE_INACTIVE, 0, 12.0f); });
    DebugMenuAddCmd("Places", "A package falls", [] { Throw(MI_COLLECTABLE1, PICKUP_PACKAGE_FALLING, 0, 12.0f); });
}
