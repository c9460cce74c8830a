#pragma once

class CVehicle;

// Paper and leaves on the streets around the camera.
class CRubbish {
public:
    static constexpr int MAX_SHEETS = 64;

    static void Update();
    static void Render();
    static void StirUp(CVehicle *vehicle); // passing traffic throws them up
    static void SetVisibility(bool visible);
};
