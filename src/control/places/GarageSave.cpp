#include "control/places/Garages.h"
#include "core/debug/Debug.h"
#include "core/files/SaveBuffer.h"
#include "core/world/World.h"
#include "entities/Entity.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>

static const uint32_t SAVE_SIZE = 7876;

// One description saves and loads.
struct GarageWriter {
    CSaveWriter &out;
    void operator()(const auto &...value) { (out.Write(value), ...); }
    void Gap(uint32_t size) { out.WriteZeros(size); }
};
struct GarageReader {
    CSaveReader &in;
    void operator()(auto &...value) { (in.Read(value), ...); }
    void Gap(uint32_t size) { in.Skip(size); }
};

static void Exchange(auto &s) {
    using G = CGarages;
    uint32_t bombsAreFree = G::BombsAreFree, respraysAreFree = G::RespraysAreFree;
    s(G::NumGarages, bombsAreFree, respraysAreFree, G::CarsCollected, G::BankVansCollected, G::PoliceCarsCollected,
      G::CarTypesCollected, G::LastTimeHelpMessage);
    G::BombsAreFree = bombsAreFree != 0;
    G::RespraysAreFree = respraysAreFree != 0;
    for(int car = 0; car < NUM_STORED_CARS; car++)
        for(auto &cars : G::aCarsInSafeHouses) {
            CStoredCar &c = cars[car];
            s(c.Model, c.Pos, c.Forward, c.Proofs, c.Colour1, c.Colour2, c.Radio, c.Extra1, c.Extra2, c.BombType);
            s.Gap(2);
        }
    for(CGarage &g : G::aGarages) {
        s(g.Type, g.DoorState, g.MaxCars, g.Reserved3, g.CloseWithoutCar, g.Deactivated, g.ResprayDone);
        s.Gap(1);
        s(g.TargetModel);
        s.Gap(8);
        s(g.Door1PoolByte, g.Door2PoolByte, g.Door1IsDummy, g.Door2IsDummy, g.RefreshDoorsPending, g.RotatingDoor,
          g.LeaveCamera);
        s.Gap(1);
        s(g.BaseX, g.BaseY, g.BaseZ, g.Dir1X, g.Dir1Y, g.Dir2X, g.Dir2Y, g.TopZ, g.Len1, g.Len2, g.MinX, g.MaxX, g.MinY,
          g.MaxY, g.DoorPos, g.DoorOpenHeight, g.Door1BaseX, g.Door1BaseY, g.Door2BaseX, g.Door2BaseY, g.Door1BaseZ,
          g.Door2BaseZ, g.Timer, g.Collected60s);
        s.Gap(47);
    }
    s.Gap(536);
}

void CGarages::Save(uint8_t *buffer, uint32_t *size) {
    *size = SAVE_SIZE;
    CloseHideOutGaragesBeforeSave();
    CSaveWriter writer(buffer);
    GarageWriter s{ writer };
    Exchange(s);
    writer.Finish(SAVE_SIZE);
}

void CGarages::Load(uint8_t *buffer, uint32_t size) {
    kx7_check(size == SAVE_SIZE, "size == 7876", "src/control/Garages", __LINE__, "Load");
    CloseHideOutGaragesBeforeSave();
    for(CGarage &garage : aGarages)
        SetReference(garage.TargetCar, nullptr);
    CSaveReader reader(buffer, size);
    GarageReader s{ reader };
    Exchange(s);
    reader.Finish();
    NumGarages = std::min<uint32_t>(NumGarages, NUM_GARAGES);
    for(CGarage &garage : aGarages) {
        const bool isPlace = CWorld::CanBePlace(CVector(garage.BaseX, garage.BaseY, garage.BaseZ)) &&
                             CWorld::CanBePlace(CVector(garage.Len1, garage.Len2, garage.TopZ)) &&
                             CWorld::CanBePlace(CVector(garage.MinX, garage.MinY, garage.DoorPos)) &&
                             CWorld::CanBePlace(CVector(garage.MaxX, garage.MaxY, garage.DoorOpenHeight)) &&
                             CWorld::CanBePlace(CVector(garage.Dir1X, garage.Dir1Y, garage.Door1BaseZ)) &&
                             CWorld::CanBePlace(CVector(garage.Dir2X, garage.Dir2Y, garage.Door2BaseZ)) &&
                             CWorld::CanBePlace(CVector(garage.Door1BaseX, garage.Door1BaseY, 0.0f)) &&
                             CWorld::CanBePlace(CVector(garage.Door2BaseX, garage.Door2BaseY, 0.0f));
        if(garage.Type > GarageHideout12 || !isPlace)
            garage.Type = GarageNone;
        if(garage.DoorState > DoorClosedOnCar)
            garage.DoorState = DoorClosed;
        garage.Door1 = garage.Door2 = nullptr;
        if(garage.Type == GarageNone)
            continue;
        garage.RefreshDoorPointers(true);
        if(garage.Type == GarageCrusher)
            garage.TurnCrusherLid();
        else
            garage.UpdateDoorsHeight();
    }
    MessageStartTime = MessageEndTime = 0;
    bCamShouldBeOutisde = false;
}
