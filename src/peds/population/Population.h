// peds/population: who walks the streets, and where people appear.
#pragma once

#include <cstdint>

class CDummyObject;
class CObject;
class CPed;

const int NUM_PED_GROUPS = 67;
const int PED_GROUP_SIZE = 16;

// Who and what fills the streets around the player.
class CPopulation {
public:
    static int32_t ms_pPedGroups[NUM_PED_GROUPS][PED_GROUP_SIZE]; // models that a zone may show, -1 for none
    static inline int32_t MaxNumberOfPedsInUse = 25;              // outdoors; the player's settings move both
    static inline int32_t MaxNumberOfPedsInUseInterior = 40;
    static int32_t NumTarvoYarbCops; // of the special police, that are about

    static void LoadPedGroups(); // "DATA\\PEDGRP.DAT"

    static void RemovePed(CPed *ped); // out of the world, and deletes him

    // --- Street furniture is an object near the player, and a dummy that only marks its place elsewhere.
    // A dummy stays one when no object is free, or while somebody stands in its place.
    static void ConvertToRealObject(CDummyObject *dummy);
    static bool TestSafeForRealObject(CDummyObject *dummy);
    // Puts a dummy where the map had placed the object, and deletes the object. It stays when no dummy is free.
    static void ConvertToDummyObject(CObject *object);
    static bool TestRoomForDummyObject(CObject *object);
    static void ConvertAllObjectsToDummyObjects();
    static void ManageObjects(); // once a frame: the next of 32 slices of both pools; also ends the life of debris
};
