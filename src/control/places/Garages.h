// control/places: garages and other places that do something.
#pragma once

class CGarages {
public:
    static bool IsModelIndexADoor(int model);
};
