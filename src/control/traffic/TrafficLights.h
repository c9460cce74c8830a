#pragma once

#include <cstdint>

class CEntity;
class CVehicle;

enum eCarLight { CARLIGHT_GREEN, CARLIGHT_AMBER, CARLIGHT_RED, CARLIGHT_DARK };
enum ePedLight { PEDLIGHT_WALK, PEDLIGHT_HURRY, PEDLIGHT_WAIT }; // who waits starts at PEDLIGHT_WALK only

// The city's traffic lights. There are two phases for cars, which take turns, and a time in which only pedestrians go.
// All lights follow the game's clock and keep nothing: lights of one phase switch together in the whole city.
class CTrafficLights {
public:
    static bool bGreenLightsCheat;

    // Once the network is built: each light object on the map marks the roads and crossings that it governs.
    static void ScanForLightsOnMap();

    static eCarLight LightForCars1(); // for traffic: never dark, and green in a storm
    static eCarLight LightForCars2();
    static eCarLight LightForCars1_Visual(); // for the lamps
    static eCarLight LightForCars2_Visual();
    static ePedLight LightForPeds();

    static int FindTrafficLightType(const CEntity *light); // the phase that it shows: 1 or 2

    // Whether who drives along the link to the node has a light before him that is not green.
    static bool IsLinkClosed(uint32_t link, int node);
    // Whether the vehicle is just before a light of its route that is not green; with alwaysStop: before any light.
    static bool ShouldCarStopForLight(const CVehicle *vehicle, bool alwaysStop);
    static bool ShouldCarStopForBridge(const CVehicle *) { return false; } // no bridge of the city opens for ships

    static void DisplayActualLight(CEntity *light); // its lamps, for this frame
};

// On the map: (x1, y1)-(x2, y2) against (x3, y3)-(x4, y4). Two pieces of one line count as crossing, touching or not.
bool DoesLineSegmentIntersect(float x1, float y1, float x2, float y2, float x3, float y3, float x4, float y4);
