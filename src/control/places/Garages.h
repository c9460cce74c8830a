#pragma once

class CGarages {
public:
    static bool IsModelIndexADoor(int model);
};
