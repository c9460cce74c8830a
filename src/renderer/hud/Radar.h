#pragma once

#include "core/math/Rgba.h"
#include "core/math/Vector2D.h"

#include <cstdint>

class CEntity;
class CSprite2d;

const int NUM_RADAR_BLIPS = 75;
const int NUM_RADAR_SPRITES = 41;

// Pictures of blips that the game itself uses; scripts know the others by number.
enum eRadarSprite : uint16_t {
    RADAR_SPRITE_NONE,
    RADAR_SPRITE_CENTRE,
    RADAR_SPRITE_ARROW,
    RADAR_SPRITE_NORTH,
    RADAR_SPRITE_WAYPOINT = 40
};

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
//
// The radar is a round map that turns with the camera. Its own space is the unit circle, with what lies ahead on top.
// The menu's map is drawn with the same functions: north up, and not cut off at the circle.
class CRadar {
public:
    static sRadarTrace ms_RadarTrace[NUM_RADAR_BLIPS];
    static int32_t TargetMarkerId; // the player's own mark on the map, -1 none
    static CVector TargetMarkerPos;

    // --- RadarBlips.cpp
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

    static CEntity *FindEntity(const sRadarTrace &trace); // its vehicle, of a ped who sits in one
    static int32_t GetActualBlipArrayIndex(int32_t blip); // -1 when it is gone
    static int32_t GetNewUniqueBlipIndex(int32_t slot);
    static uint32_t GetRadarTraceColour(uint32_t colour, bool bright); // 0xRRGGBBAA
    static void SetRadarMarkerState(int32_t slot, bool on);            // its entity knows that it is marked

    static void ToggleTargetMarker(float x, float y);
    static void Draw3dMarkers(); // once a frame, before the markers are drawn
    static void ShowRadarMarker(const CVector &position, uint32_t colour, float size);
    static bool m_showsMarkerLines; // for who writes missions; players see the arrow

    static void SaveAllRadarBlips(uint8_t *buffer, uint32_t *size);
    static void LoadAllRadarBlips(uint8_t *buffer, uint32_t size); // a block that cannot be right changes nothing

    // ---- The map: RadarMap.cpp. Its tiles are 8 x 8 pictures of 500 m; the nine round the player are in memory.
    static float m_radarRange; // m from the middle to the rim

    static void FindMapTiles(); // once the archives are known
    static void RemoveRadarSections();
    static void StreamRadarSections(const CVector &position);
    static void StreamRadarSections(int column, int row);
    static void CalculateCachedSinCos();
    static void InitFrontEndMap(); // before the menu's map is drawn
    static void DrawMap();
    static void DrawRadarMap();
    static void DrawRadarMask();
    static void DrawRadarSection(int column, int row);

    static void TransformRealWorldPointToRadarSpace(CVector2D &out, const CVector2D &in);
    static void TransformRadarPointToRealWorldSpace(CVector2D &out, const CVector2D &in);
    static void TransformRadarPointToScreenSpace(CVector2D &out, const CVector2D &in);
    static float LimitRadarPoint(CVector2D &point); // onto the circle; how far out it was

    // ---- What lies on it: RadarSigns.cpp. Positions are pixels, sizes units of the 640 x 480 layout.
    static void LoadTextures(); // from the current dictionary
    static void Shutdown();
    static void DrawBlips();
    static void DrawRadarSprite(uint16_t sprite, float x, float y, uint8_t alpha);
    static constexpr float SIGN_SIZE = 8.0f; // half a side; of a turned one half its diagonal
    static void DrawRotatingRadarSprite(CSprite2d &sprite, float x, float y, float angle, int alpha,
                                        float size = SIGN_SIZE);
    static void ShowRadarTrace(float x, float y, uint32_t size, const CRGBA &colour);
    static void ShowRadarTraceWithHeight(float x, float y, uint32_t size, const CRGBA &colour, float height);
    static uint8_t CalculateBlipAlpha(float distance);

    // The legend of the menu's map: what was drawn since InitFrontEndMap(), each sign once.
    static const int16_t LEGEND_TRACE = -2; // a plain mark; other entries are sprites
    static int16_t MapLegendList[NUM_RADAR_BLIPS];
    static int16_t MapLegendCounter;
    static void DrawLegend(int x, int y, int entry);

private:
    // --- RadarSigns.cpp
    static void DrawEntityBlip(sRadarTrace &trace);
    static void DrawCoordBlip(const sRadarTrace &trace);
    static void DrawBlip(const sRadarTrace &trace, const CVector &place);
    static void DrawYouAreHereSprite(float x, float y);
    static void AddToLegend(int16_t entry);

    static float cachedSin, cachedCos; // of the way the camera looks
    static CVector2D vec2DRadarOrigin;
};
