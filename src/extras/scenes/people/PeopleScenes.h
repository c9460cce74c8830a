#pragma once

class CPed;
class CVector;

// Small scenes of the debug menu, "People|...": who stands, walks or wanders before the camera.
class CPeopleScenes {
public:
    static void Init();    // once
    static void Process(); // once a frame, before the people move

    static CPed *Add(int n, CVector place); // one of the people who live here, on the ground there; null without room
};

void AddPeopleOrders(); // to everybody at once: PeopleOrders.cpp
