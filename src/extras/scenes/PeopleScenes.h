#pragma once

// Small scenes of the debug menu, "People|...": who stands, walks or wanders before the camera.
class CPeopleScenes {
public:
    static void Init();    // once
    static void Process(); // once a frame, before the people move
};

void AddPeopleOrders(); // to everybody at once: PeopleOrders.cpp
