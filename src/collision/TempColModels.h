#pragma once

#include "collision/ColModel.h"

const int NUM_CUTSCENE_OBJECT_MODELS = 5;

// Collision of things whose models have none of their own: people, loose car parts, body parts, cutscene objects.
class CTempColModels {
public:
    static CColModel ms_colModelPed1;         // upright
    static CColModel ms_colModelPed2;         // lying or sitting
    static CColModel ms_colModelPedGroundHit; // lying, for shots and kicks; the pieces are parts of the body
    static CColModel ms_colModelBBox;
    static CColModel ms_colModelCutObj[NUM_CUTSCENE_OBJECT_MODELS];
    static CColModel ms_colModelDoor1;
    static CColModel ms_colModelBumper1;
    static CColModel ms_colModelPanel1;
    static CColModel ms_colModelBonnet1;
    static CColModel ms_colModelBoot1;
    static CColModel ms_colModelWheel1;
    static CColModel ms_colModelBodyPart1;
    static CColModel ms_colModelBodyPart2;
    static CColModel ms_colModelWeapon;

    static void Initialise(); // once, when the program starts
};
