#pragma once

#include "art/Shape.h"
#include "city/Furniture.h"

// All things that stand in more than one place, made one after the other. They keep their numbers while they keep their
// order.
namespace democity {

constexpr Rgba WARM{ 255, 214, 150, 255 }, COOL{ 226, 236, 255, 255 }; // lamps

inline Solid Post(float x, float y, float radius, float height, uint8_t surface = SURFACE_METAL) {
    Solid solid;
    solid.boxes.push_back({ { x - radius, y - radius, 0 }, { x + radius, y + radius, height }, surface });
    return solid;
}

inline Solid BoxSolid(const Mesh &mesh, uint8_t surface = SURFACE_METAL) {
    Solid solid;
    solid.boxes.push_back({ mesh.Low(), mesh.High(), surface });
    return solid;
}

class Catalogue {
public:
    std::vector<FurnitureModel> models;

    void Make();

private:
    FurnitureModel &Add(const std::string &name, float distance, Shape shape, Solid solid, Physics physics = {});
    void AddLamps();
    void AddTrafficLight();
    void AddStreetThings();
    void AddHydrantAndBins();
    void AddMachines();

    // Lamps show the words of the evening on it.
    void AddEventBoard();
    void AddClockDial();
    void AddKiosk();
    void AddPosterColumn();
    void AddTrafficCone();

    // What the police lays before cars, one piece of it; mines for the road and for the water.
    void AddTraps();
    void AddRoadBarrier();

    // For cars that want to fly; it rises along y.
    void AddJumpRamp();

    // A shelter at a tram stop. Its panes are things of their own, so that they can break.
    void AddTramStop();
    void AddSign(const char *name, PropCell face, float height);
    void AddSeats();
    void AddMarket();
    void AddHarbourThings();

    void AddFreighter();
    void AddQuayChain();
    void AddMonument();
    void AddBeachThings();

    // They swing up and inwards under the ceiling; x looks into the hall. They are found by name.
    void AddGarageDoors();
    void AddCampsite();
    void AddTrees();
};

} // namespace democity
