#pragma once

class CVehicle;

class cAudioManager {
public:
    void PlayerJustGotInCar();
    void PlayerJustLeftCar();
};

extern cAudioManager AudioManager;
