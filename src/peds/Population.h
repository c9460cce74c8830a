#pragma once

#include <cstdint>

class CObject;

const int NUM_PED_GROUPS = 67;
const int PED_GROUP_SIZE = 16;

// Who and what fills the streets around the player.
class CPopulation {
public:
    static int32_t ms_pPedGroups[NUM_PED_GROUPS][PED_GROUP_SIZE]; // models that a zone may show, -1 for none
    static int32_t NumTarvoYarbCops;                              // of the special police, that are about

    static void LoadPedGroups(); // "DATA\\PEDGRP.DAT"

    // Puts a dummy where the map had placed the object, and deletes the object. It stays when no dummy is free.
    static void ConvertToDummyObject(CObject *object);
};
