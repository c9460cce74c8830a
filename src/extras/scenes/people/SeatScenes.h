#pragma once

// Every way into a vehicle and out of it, before the camera, from the page "Doors" of the debug menu.
class CSeatScenes {
public:
    static void Init();
};
