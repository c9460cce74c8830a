#pragma once
#include "vehicles/Shapes.h"
#include "vehicles/Vehicles.h"

namespace democity {

inline const Colours EVERYDAY = { { 4, 4 },   { 12, 12 }, { 20, 20 }, { 1, 1 },
                                  { 30, 30 }, { 40, 40 }, { 52, 52 }, { 8, 8 } };
inline const Colours BRIGHT = { { 16, 16 }, { 24, 24 }, { 36, 36 }, { 1, 1 }, { 58, 58 }, { 45, 45 } };
inline const Colours DARK = { { 0, 0 }, { 6, 6 }, { 42, 42 }, { 22, 22 }, { 33, 33 } };
inline const Colours YELLOW = { { 20, 20 } }, POLICE_BLUE = { { 30, 1 } }, ARMY_GREEN = { { 42, 42 } };

// Which vehicles there are. The numbers carry behaviour in the game: 137 puts out fires, 150 is a taxi, 162 a tank, and
// only certain numbers may be bikes. What players read is ours.
class Fleet {
public:
    std::vector<Vehicle> vehicles;

    Fleet() {
        AddFamilyCars();
        AddFastCars();
        AddOpenCars();
        AddWorkers();
        AddHelpers();
        AddSmallOnes();
        AddBikes();
        AddBoats();
        AddAircraft();
    }

private:
    // What nobody meets in traffic has the class "ignore".
    void Add(const char *kind, int id, const char *name, const char *handling, const char *key, const char *text,
             const char *carClass, int frequency, const Colours &colours, Built built, uint32_t extraRules = 0) {
        const uint32_t flags = HandlingFlags(handling);
        const char *doors = flags & VAN ? "van" : flags & BUS ? "coach" : "null"; // how people use them
        vehicles.push_back(
            { id, name, kind, handling, key, text, doors, carClass, frequency, colours, std::move(built), extraRules });
    }
    template <typename... Rest>
    void AddCar(Rest... rest) {
        Add("car", std::move(rest)...);
    }

    void AddFamilyCars();
    void AddFastCars();
    void AddOpenCars(); // for the beach, with their roofs at home
    void AddWorkers();
    void AddHelpers(); // police, ambulance, fire brigade and army
    void AddSmallOnes();
    void AddBikes();
    void AddBoats();
    void AddAircraft();
};

} // namespace democity
