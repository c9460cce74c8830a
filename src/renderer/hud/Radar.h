#pragma once

#include "core/math/Rgba.h"
#include "core/math/Vector2D.h"

#include <cstdint>

const int NUM_RADAR_BLIPS = 75;

enum eBlipType : int32_t { BLIP_NONE, BLIP_CAR, BLIP_CHAR, BLIP_OBJECT, BLIP_COORD, BLIP_CONTACT_POINT };

enum eBlipDisplay : uint16_t {
    BLIP_DISPLAY_NEITHER,
    BLIP_DISPLAY_MARKER_ONLY, // in the world
    BLIP_DISPLAY_BLIP_ONLY,   // on the radar
    BLIP_DISPLAY_BOTH
};

// Something that the radar shows.
struct sRadarTrace {
    uint32_t m_nColor; // up to 6 by number, else 0xRRGGBBAA
    eBlipType m_eBlipType;
    int32_t m_nEntityHandle; // of cars, people and objects; -1 none
    CVector2D m_vec2DPos;    // of the others
    CVector m_vecPos;        // of the marker in the world
    uint16_t m_BlipIndex;    // reuse count
    bool m_bDim;
    bool m_bInUse;
    bool m_bShortRange; // only inside the circle
    float m_Radius;     // of the marker
    int16_t m_wScale;
    eBlipDisplay m_eBlipDisplay;
    uint16_t m_eRadarSprite; // 0 none
};

// The radar and its blips. A blip's handle holds its slot and the slot's reuse count: an old one changes nothing.
class CRadar {
public:
    static sRadarTrace ms_RadarTrace[NUM_RADAR_BLIPS];
    static int32_t TargetMarkerId; // the player's own mark on the map, -1 none
    static CVector TargetMarkerPos;

    static void Initialise();

    // -1 when all are in use.
    static int32_t SetEntityBlip(eBlipType type, int32_t handle, uint32_t colour, eBlipDisplay display);
    static int32_t SetCoordBlip(eBlipType type, CVector position, uint32_t colour, eBlipDisplay display);
    static int32_t SetShortRangeCoordBlip(eBlipType type, CVector position, uint32_t colour, eBlipDisplay display);
    static void ClearBlip(int32_t blip);
    static void ClearBlipForEntity(eBlipType type, int32_t handle);

    static void ChangeBlipColour(int32_t blip, uint32_t colour);
    static void ChangeBlipBrightness(int32_t blip, int32_t isDim); // 1 dim
    static void ChangeBlipScale(int32_t blip, int16_t scale);
    static void ChangeBlipDisplay(int32_t blip, eBlipDisplay display);
    static void SetBlipSprite(int32_t blip, uint16_t sprite);

    static int32_t GetActualBlipArrayIndex(int32_t blip); // -1 when it is gone
    static int32_t GetNewUniqueBlipIndex(int32_t slot);
    static uint32_t GetRadarTraceColour(uint32_t colour, bool bright); // 0xRRGGBBAA
    static void SetRadarMarkerState(int32_t slot, bool on);            // its entity knows that it is marked

    static void ToggleTargetMarker(float x, float y);
    static void Draw3dMarkers(); // once a frame, before the markers are drawn
    static void ShowRadarMarker(const CVector &position, uint32_t colour, float size);

    static void SaveAllRadarBlips(uint8_t *buffer, uint32_t *size);
    static void LoadAllRadarBlips(uint8_t *buffer, uint32_t size); // a block that cannot be right changes nothing
};
