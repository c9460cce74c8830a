#include "control/places/Garages.h"

#include "audio/RzAudio.h"
#include "control/replay/Replay.h"
#include "core/camera/Camera.h"
#include "core/debug/Debug.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "renderer/hud/HudLayout.h"
#include "text/Messages.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <cmath>
#include <cstring>

CGarage CGarages::aGarages[NUM_GARAGES];
uint32_t CGarages::NumGarages;
bool CGarages::BombsAreFree, CGarages::RespraysAreFree;
int32_t CGarages::CarsCollected, CGarages::BankVansCollected, CGarages::PoliceCarsCollected;
uint32_t CGarages::CarTypesCollected[NUM_COLLECTIONS];
int32_t CGarages::CrushedCarId = -1;
uint32_t CGarages::LastTimeHelpMessage;
CStoredCar CGarages::aCarsInSafeHouses[NUM_HIDEOUTS][NUM_STORED_CARS];
bool CGarages::bCamShouldBeOutisde;
int32_t CGarages::hGarages = NO_AUDIO_ENTITY;
CVector CGarages::SoundPlace(0.0f, 0.0f, 0.0f);
char CGarages::MessageIDString[8];
int32_t CGarages::MessageNumberInString = -1, CGarages::MessageNumberInString2 = -1;
uint32_t CGarages::MessageStartTime, CGarages::MessageEndTime;

void CGarages::Init() {
    CrushedCarId = -1;
    MessageStartTime = MessageEndTime = 0;
    for(CGarage &garage : aGarages) {
        SetReference(garage.TargetCar, nullptr);
        garage = CGarage();
    }
    NumGarages = 0;
    BombsAreFree = RespraysAreFree = bCamShouldBeOutisde = false;
    CarsCollected = BankVansCollected = PoliceCarsCollected = 0;
    std::fill(std::begin(CarTypesCollected), std::end(CarTypesCollected), 0u);
    LastTimeHelpMessage = 0;
    for(auto &cars : aCarsInSafeHouses)
        std::fill(std::begin(cars), std::end(cars), CStoredCar());
    hGarages = RzAudio.CreateEntity(AUDIOTYPE_GARAGE, &SoundPlace);
    if(hGarages >= 0)
        RzAudio.SetEntityStatus(hGarages, 1);
}

void CGarages::Shutdown() {
    NumGarages = 0;
    for(CGarage &garage : aGarages)
        SetReference(garage.TargetCar, nullptr);
    if(hGarages >= 0)
        RzAudio.DestroyEntity(hGarages);
    hGarages = NO_AUDIO_ENTITY;
}

void CGarages::Update() {
    const float CLOSE = 40.0f; // m
    static uint32_t GarageToBeTidied;
    if(CReplay::IsPlayingBack())
        return;
    bCamShouldBeOutisde = false;
    TheCamera.m_pGarageForCamera = TheCamera.m_pGarageToAvoidFirstPerson = nullptr;
    for(CGarage &garage : aGarages)
        if(garage.Type != GarageNone)
            garage.Update();
    if(!CTimer::IsTurn(0, 16, 12) || NumGarages == 0)
        return;
    GarageToBeTidied = (GarageToBeTidied + 1) % NumGarages;
    CGarage &garage = aGarages[GarageToBeTidied];
    const CVector way = TheCamera.GetPosition() - garage.GetCentre();
    if(garage.Type == GarageNone)
        return;
    if(std::abs(way.x) < CLOSE && std::abs(way.y) < CLOSE)
        garage.TidyUpGarageClose();
    else
        garage.TidyUpGarage();
}

// ---------------------------------------------------------------- for scripts

int16_t CGarages::AddOne(float x1, float y1, float z1, float x2, float y2, float x3, float y3, float z2, uint8_t type,
                         int32_t targetModel) {
    if(!kx7_check(NumGarages < NUM_GARAGES, "0", "src/control/Garages", __LINE__, "AddOne"))
        return -1;
    CGarage &garage = aGarages[NumGarages];
    SetReference(garage.TargetCar, nullptr);
    garage = CGarage();
    const auto [minX, maxX] = std::minmax({ x1, x2, x3, x2 + x3 - x1 });
    const auto [minY, maxY] = std::minmax({ y1, y2, y3, y2 + y3 - y1 });
    garage.MinX = minX, garage.MaxX = maxX, garage.MinY = minY, garage.MaxY = maxY;
    garage.BaseX = x1, garage.BaseY = y1, garage.BaseZ = z1, garage.TopZ = z2;
    CVector edge1(x2 - x1, y2 - y1, 0.0f), edge2(x3 - x1, y3 - y1, 0.0f);
    garage.Len1 = edge1.Magnitude();
    garage.Len2 = edge2.Magnitude();
    edge1.Normalise();
    edge2.Normalise();
    garage.Dir1X = edge1.x, garage.Dir1Y = edge1.y, garage.Dir2X = edge2.x, garage.Dir2Y = edge2.y;
    garage.Type = type;
    garage.TargetModel = static_cast<uint32_t>(targetModel);
    garage.Door1BaseZ = garage.Door2BaseZ = z1;
    garage.RefreshDoorPointers(true);
    if(const CEntity *door = garage.Door1) {
        const CVector &place = door->GetPosition();
        garage.Door1BaseX = place.x, garage.Door1BaseY = place.y, garage.Door1BaseZ = place.z;
    }
    if(const CEntity *door = garage.Door2) {
        const CVector &place = door->GetPosition();
        garage.Door2BaseX = place.x, garage.Door2BaseY = place.y, garage.Door2BaseZ = place.z;
    }
    garage.DoorOpenHeight = garage.Door1 ? FindDoorHeightForMI(garage.Door1->m_modelIndex) : 4.0f;
    kx7_check(type != GarageNone && type <= GarageHideout12, "false", "src/control/Garages", __LINE__, "AddOne");
    if(type == GarageCrusher) {
        garage.DoorState = DoorOpen;
        garage.DoorPos = HALFPI;
        garage.TurnCrusherLid();
    } else {
        if(type >= GarageBombShop1 && type <= GarageRespray) {
            garage.DoorState = DoorOpen;
            garage.DoorPos = garage.DoorOpenHeight;
        }
        garage.UpdateDoorsHeight();
    }
    return static_cast<int16_t>(NumGarages++);
}

CGarage *CGarages::Find(int garage) { return garage >= 0 && garage < NUM_GARAGES ? &aGarages[garage] : nullptr; }

void CGarages::ChangeGarageType(int index, uint8_t type, int32_t targetModel) {
    if(CGarage *garage = Find(index)) {
        garage->Type = type;
        garage->TargetModel = static_cast<uint32_t>(targetModel);
        garage->DoorState = DoorClosed;
    }
}

void CGarages::SetGarageDoorToRotate(int index) {
    CGarage *garage = Find(index);
    if(!garage || garage->RotatingDoor)
        return;
    garage->RotatingDoor = 1;
    garage->DoorOpenHeight = garage->DoorOpenHeight / 2.0f - 0.1f;
    garage->DoorPos = std::min(garage->DoorPos, garage->DoorOpenHeight);
    garage->UpdateDoorsHeight();
}

void CGarages::SetLeaveCameraForThisGarage(int index) {
    if(CGarage *garage = Find(index))
        garage->LeaveCamera = 1;
}

bool CGarages::IsGarageOpen(int index) {
    const CGarage *garage = Find(index);
    return garage && (garage->DoorState == DoorOpen || garage->DoorState == DoorOpenUntilPlayerLeaves);
}

bool CGarages::IsGarageClosed(int index) {
    const CGarage *garage = Find(index);
    return garage && garage->DoorState == DoorClosed;
}

bool CGarages::HasCarBeenDroppedOffYet(int16_t index) {
    const CGarage *garage = Find(index);
    return garage && garage->DoorState == DoorClosedOnCar;
}

bool CGarages::HasResprayHappened(int index) {
    CGarage *garage = Find(index);
    const bool hasHappened = garage && garage->ResprayDone;
    if(garage)
        garage->ResprayDone = 0;
    return hasHappened;
}

void CGarages::SetTargetCarForMissonGarage(int16_t index, CVehicle *car) {
    CGarage *garage = Find(index);
    if(!kx7_check(garage, "garage >= 0 && garage < NUM_GARAGES", "src/control/Garages", __LINE__,
                  "SetTargetCarForMissonGarage"))
        return;
    SetReference(garage->TargetCar, car);
    if(car && garage->DoorState == DoorClosedOnCar)
        garage->DoorState = DoorClosed;
}

// ---------------------------------------------------------------- who is where

template <class Test>
static bool IsAny(Test test) {
    return std::any_of(std::begin(CGarages::aGarages), std::end(CGarages::aGarages),
                       [&](const CGarage &garage) { return garage.Type != GarageNone && test(garage); });
}

bool CGarages::IsPointWithinAnyGarage(const CVector &point) {
    return IsAny([&](const CGarage &garage) { return garage.IsPointInside(point); });
}

bool CGarages::IsPointWithinHideOutGarage(const CVector &point) {
    return IsAny([&](const CGarage &garage) { return garage.IsHideout() && garage.IsPointInside(point); });
}

bool CGarages::IsPointInAGarageCameraZone(const CVector &point) {
    return IsAny([&](const CGarage &garage) { return garage.IsPointInside(point, 0.5f); });
}

bool CGarages::FindCameraPoint(const CGarage *garage, CVector &inside, float &roof) {
    if(!garage)
        return false;
    inside = garage->GetCentre();
    roof = garage->TopZ;
    return true;
}

void CGarages::PlayerArrestedOrDied() {
    for(CGarage &garage : aGarages)
        if(garage.Type != GarageNone)
            garage.PlayerArrestedOrDied();
    MessageStartTime = MessageEndTime = 0;
}

// ---------------------------------------------------------------- the message

// Many ask in every frame: the text then stays, and does not begin anew.
void CGarages::TriggerMessage(const char *key, int32_t number, uint16_t duration, int32_t number2) {
    const uint32_t now = Now(), APPEARS = 500; // ms
    const bool isShown = now >= MessageStartTime && now < MessageEndTime &&
                         strncmp(key, MessageIDString, sizeof(MessageIDString) - 1) == 0;
    if(isShown && now - MessageStartTime <= APPEARS)
        return;
    MessageStartTime = isShown ? now - APPEARS : now;
    MessageEndTime = MessageStartTime + duration;
    strncpy(MessageIDString, key, sizeof(MessageIDString) - 1);
    MessageIDString[sizeof(MessageIDString) - 1] = 0;
    MessageNumberInString = number;
    MessageNumberInString2 = number2;
}

void CGarages::PrintMessages() {
    if(Now() <= MessageStartTime || Now() >= MessageEndTime)
        return;
    CFont::DrawFonts();
    SetFont(1, 1.2f, 1.5f, CRGBA(27, 89, 130, 255));
    CFont::SetJustifyOff();
    SetCentred(ScreenX(590.0f));
    const bool hasNumbers = MessageNumberInString >= 0 || MessageNumberInString2 >= 0;
    wchar text[CMessages::STRING_SIZE];
    CMessages::InsertNumberInString(TheText.Get(MessageIDString), MessageNumberInString, MessageNumberInString2, -1, -1,
                                    -1, -1, text);
    CFont::PrintString(static_cast<float>(RsGlobal.width) / 2.0f, ScreenY(hasNumbers ? 110.0f : 140.0f), text);
}
