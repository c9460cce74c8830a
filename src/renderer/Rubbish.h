#pragma once

class CVehicle;

// Paper and leaves on the streets.
class CRubbish {
public:
    static void Update();
    static void StirUp(CVehicle *vehicle); // passing traffic throws them up
    static void SetVisibility(bool visible);
};
