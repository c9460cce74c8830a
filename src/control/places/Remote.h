#pragma once

// A toy that the player drives from afar, with the controls of a car.
class CRemote {
public:
    static void GivePlayerRemoteControlledCar(float x, float y, float z, float heading, int model); // radians
    static void TakeRemoteControlledCarFromPlayer(bool blowUp);
};
