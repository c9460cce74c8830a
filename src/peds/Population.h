#pragma once

class CObject;

// Who and what fills the streets around the player.
class CPopulation {
public:
    // Puts a dummy where the map had placed the object, and deletes the object. It stays when no dummy is free.
    static void ConvertToDummyObject(CObject *object);
};
