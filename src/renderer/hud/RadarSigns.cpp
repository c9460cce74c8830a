// The signs on the radar and on the menu's map, and the map's legend.
#include "core/camera/Camera.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/menu/MenuState.h"
#include "core/player/PlayerInfo.h"
#include "entities/Entity.h"
#include "renderer/hud/Hud.h"
#include "renderer/hud/HudLayout.h"
#include "renderer/hud/Radar.h"
#include "renderer/hud/Sprite2d.h"
#include "renderer/scene/EffectStates.h"
#include "rw/RwHelper.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <cstring>

// Only the first MapLegendCounter entries count, and AddToLegend keeps them free of duplicates.
int16_t CRadar::MapLegendList[NUM_RADAR_BLIPS];
int16_t CRadar::MapLegendCounter;

static CSprite2d RadarSprites[NUM_RADAR_SPRITES];
// In the legend: of the first plain mark, and of one that looks different; 0xRRGGBBAA.
static uint32_t ArrowBlipColour1, ArrowBlipColour2;

// The names are those of the data files.
static const char *const spriteNames[] = {
    nullptr,      "radar_centre", "arrow",        "radar_north", "radar_avery", "radar_biker",   "radar_cortez",
    "radar_diaz", "radar_kent",   "radar_lawyer", "radar_phil",  "bikers",      "boatyard",      "club",
    "cubans",     "filmstudio",   "gun",          "haitians",    "hardware",    "radar_save",    "radar_strip",
    "icecream",   "kcabs",        "lovefist",     "printworks",  "property",    "SunYard",       "spray",
    "tshirt",     "ririv",        "phone",        "RWildstyle",  "RFlash",      "RKchat",        "RFever",
    "RVRock",     "RQXPR",        "REspantoso",   "REmotion",    "RWave",       "radar_waypoint"
};
// The place in the list is the number of the sprite. This checks the count but not the order, so a
// new sprite must go to the same place in both.
static_assert(std::size(spriteNames) == NUM_RADAR_SPRITES);

// A red frame with a black edge, for data files that are older than the mark.
static RwTexture *MakeWaypointTexture() {
    const int SIZE = 16;
    // In memory the bytes run red, green, blue, alpha, so on a little-endian machine the number
    // reads 0xAABBGGRR, the reverse of the blip colours.
    const uint32_t black = 0xFF000000, red = 0xFF4D48FF, clear = 0;
    RwImage *image = RwImageCreate(SIZE, SIZE, 32);
    if(!image)
        return nullptr;
    RwImageAllocatePixels(image);
    for(int y = 0; y < SIZE; y++)
        for(int x = 0; x < SIZE; x++) {
            // Distances to the nearest side make the four quarters mirror each other. A row
            // through the middle starts with two black pixels, one red and one black, and is clear
            // from the fifth on. Three pixels at each corner are left out to round it.
            const int a = std::min(x, SIZE - 1 - x), b = std::min(y, SIZE - 1 - y);
            uint32_t colour = black;
            if(a <= 3) {
                if(a + b <= 1)
                    colour = clear;
                else if((a == 2 && b >= 2) || (a >= 2 && b == 2))
                    colour = red;
            } else if(b != 0 && b != 1 && b != 3)
                colour = b == 2 ? red : clear;
            // Goes by the stride, because a row of the image may be longer than its pixels.
            memcpy(RwImageGetPixels(image) + y * RwImageGetStride(image) + x * 4, &colour, sizeof(colour));
        }
    RwTexture *texture = MakeTexture(image);
    if(texture)
        RwTextureSetFilterMode(texture, rw::Texture::LINEAR);
    return texture;
}

void CRadar::LoadTextures() {
    // Starts at 1 because sprite 0 means none and has no name.
    for(int i = 1; i < NUM_RADAR_SPRITES; i++)
        RadarSprites[i].SetTexture(spriteNames[i]);
    if(!RadarSprites[RADAR_SPRITE_WAYPOINT].m_pTexture)
        RadarSprites[RADAR_SPRITE_WAYPOINT].m_pTexture = MakeWaypointTexture();
}

void CRadar::Shutdown() {
    for(CSprite2d &sprite : RadarSprites)
        sprite.Delete();
}

// ---------------------------------------------------------------- one sign

void CRadar::DrawRadarSprite(uint16_t sprite, float x, float y, uint8_t alpha) {
    // A sign without a picture does not get into the legend either.
    if(sprite == RADAR_SPRITE_NONE || sprite >= NUM_RADAR_SPRITES || !RadarSprites[sprite].m_pTexture)
        return;
    const float halfWidth = ScreenX(SIGN_SIZE), halfHeight = ScreenY(SIGN_SIZE);
    // The waypoint does not fade with distance as other signs do.
    const uint8_t shown = sprite == RADAR_SPRITE_WAYPOINT ? 255 : alpha;
    RadarSprites[sprite].Draw(CRect(x - halfWidth, y - halfHeight, x + halfWidth, y + halfHeight),
                              CRGBA(255, 255, 255, shown));
    AddToLegend(static_cast<int16_t>(sprite));
}

// `size` reaches from the middle to a corner, not to a side. Corners start 45 degrees below
// `angle` and go on counterclockwise. The lengths are scaled after the turn, so the sign keeps its
// shape at any angle.
void CRadar::DrawRotatingRadarSprite(CSprite2d &sprite, float x, float y, float angle, int alpha, float size) {
    const auto corner = [&](float quarters) {
        const float a = angle - HALFPI / 2.0f + quarters * HALFPI;
        return CVector2D(x + std::cos(a) * ScreenX(size), y - std::sin(a) * ScreenY(size));
    };
    const CVector2D lowRight = corner(0.0f), highRight = corner(1.0f), highLeft = corner(2.0f), lowLeft = corner(3.0f);
    sprite.Draw(lowLeft.x, lowLeft.y, lowRight.x, lowRight.y, highLeft.x, highLeft.y, highRight.x, highRight.y,
                CRGBA(255, 255, 255, static_cast<uint8_t>(alpha)));
}

static void DrawSquare(float x, float y, float size, const CRGBA &colour) {
    CSprite2d::DrawRect(CRect(x - ScreenX(size), y - ScreenY(size), x + ScreenX(size), y + ScreenY(size)), colour);
}

// `up` is 1 for one that points up, -1 for down.
static void DrawTriangle(float x, float y, float size, float up, const CRGBA &colour) {
    const float tip = y - up * ScreenY(size), base = y + up * ScreenY(size);
    // The tip is given twice, which makes a triangle of the four corners.
    CSprite2d::Draw2DPolygon(x - ScreenX(size), base, x + ScreenX(size), base, x, tip, x, tip, colour);
}

void CRadar::ShowRadarTrace(float x, float y, uint32_t size, const CRGBA &colour) {
    if(!CHud::m_Wants_To_Draw_Hud || TheCamera.m_bWideScreenOn)
        return;
    const float half = static_cast<float>(size);
    // The black square goes first and is one unit larger all round, which leaves an edge. It takes
    // the alpha of the colour so that both fade alike.
    DrawSquare(x, y, half + 1.0f, CRGBA(0, 0, 0, colour.a));
    DrawSquare(x, y, half, colour);
}

// `height` is that of the place above the player. From -4 to 2 it is a square, at 3 a triangle
// that points up, at -5 one that points down.
void CRadar::ShowRadarTraceWithHeight(float x, float y, uint32_t size, const CRGBA &colour, float height) {
    const float ABOVE = 2.0f, BELOW = -4.0f; // m
    if(height <= ABOVE && height >= BELOW) {
        ShowRadarTrace(x, y, size, colour);
        return;
    }
    if(!CHud::m_Wants_To_Draw_Hud || TheCamera.m_bWideScreenOn)
        return;
    const float up = height > ABOVE ? 1.0f : -1.0f, half = static_cast<float>(size);
    DrawTriangle(x, y, half + 4.0f, up, CRGBA(0, 0, 0, colour.a));
    // Moved half a unit towards the base, which leaves 2.7 units of black at the tip and 1.7 at
    // the base.
    DrawTriangle(x, y + up * ScreenY(0.5f), half + 1.8f, up, colour);
}

// Takes the length from before LimitRadarPoint shortened it. Up to the edge a sign is opaque, at
// 5.5 ranges it has 191, and from 10 on it stays at 128, so it never vanishes.
uint8_t CRadar::CalculateBlipAlpha(float distance) {
    if(distance <= 1.0f || MenuState.m_bDrawingMap)
        return 255;
    const float far = std::min((distance - 1.0f) / 9.0f, 1.0f);
    return static_cast<uint8_t>(far * 128.0f + (1.0f - far) * 255.0f);
}

// ---------------------------------------------------------------- all of them

static CRGBA ToRgba(uint32_t colour) {
    return CRGBA(static_cast<uint8_t>(colour >> 24), static_cast<uint8_t>(colour >> 16),
                 static_cast<uint8_t>(colour >> 8), static_cast<uint8_t>(colour));
}

bool CRadar::m_showsMarkerLines;

void CRadar::DrawEntityBlip(sRadarTrace &trace) {
    const CEntity *entity = FindEntity(trace);
    if(!entity)
        return;
    const bool hasMarker =
        trace.m_eBlipDisplay == BLIP_DISPLAY_MARKER_ONLY || trace.m_eBlipDisplay == BLIP_DISPLAY_BOTH;
    if(hasMarker && m_showsMarkerLines && !MenuState.m_bDrawingMap) {
        ShowRadarMarker(entity->GetPosition(), GetRadarTraceColour(trace.m_nColor, !trace.m_bDim), trace.m_Radius);
        // Shrinks with each drawing, not with time: from 5 down to 1 in about 40 pictures, then it
        // starts again. This is why the trace is not const here.
        trace.m_Radius -= 0.1f;
        if(trace.m_Radius < 1.0f)
            trace.m_Radius = 5.0f;
    }
    DrawBlip(trace, entity->GetPosition());
}

void CRadar::DrawCoordBlip(const sRadarTrace &trace) {
    DrawBlip(trace, CVector(trace.m_vec2DPos.x, trace.m_vec2DPos.y, trace.m_vecPos.z));
}

void CRadar::DrawBlip(const sRadarTrace &trace, const CVector &place) {
    if(trace.m_eBlipDisplay != BLIP_DISPLAY_BLIP_ONLY && trace.m_eBlipDisplay != BLIP_DISPLAY_BOTH)
        return;
    const bool isMap = MenuState.m_bDrawingMap;
    const uint32_t colour = GetRadarTraceColour(trace.m_nColor, !trace.m_bDim);
    CVector2D point, screen;
    TransformRealWorldPointToRadarSpace(point, place);
    // Must come before the step to the screen, so that a far sign sticks to the edge. The distance
    // still tells how far away it really is.
    const float distance = LimitRadarPoint(point);
    if(trace.m_bShortRange && distance > 1.0f && !isMap)
        return;
    TransformRadarPointToScreenSpace(screen, point);
    if(trace.m_eRadarSprite != RADAR_SPRITE_NONE) {
        DrawRadarSprite(trace.m_eRadarSprite, screen.x, screen.y, CalculateBlipAlpha(distance));
        return;
    }
    const float height = place.z - FindPlayerCentreOfWorld_NoSniperShift().z;
    // A negative scale would turn into a huge size without the sign, so it counts as zero.
    const uint32_t size = static_cast<uint32_t>(std::max<int16_t>(trace.m_wScale, 0));
    ShowRadarTraceWithHeight(screen.x, screen.y, size, ToRgba(colour), isMap ? 0.0f : height);
    if(isMap) {
        const auto end = MapLegendList + MapLegendCounter;
        // Has to look before AddToLegend below enters the mark. The first plain mark sets the
        // first colour and makes the second black; a later one of another colour replaces the
        // second. Red, red, green thus blinks red and green, and red alone blinks red and black.
        if(std::find(MapLegendList, end, int16_t(LEGEND_TRACE)) == end) {
            ArrowBlipColour1 = colour;
            ArrowBlipColour2 = 0x000000FF;
        } else if(colour != ArrowBlipColour1)
            ArrowBlipColour2 = colour;
        AddToLegend(LEGEND_TRACE);
    }
}

void CRadar::DrawBlips() {
    const bool isMap = MenuState.m_bDrawingMap;
    if(!isMap && (!CHud::m_Wants_To_Draw_Hud || TheCamera.m_bWideScreenOn))
        return;
    const CEffectStates states(CEffectStates::BLEND_OVER, false);
    CEffectStates::Set(rwSTATETEXTUREADDRESS, rw::Texture::CLAMP);
    CVector2D screen;
    if(!isMap) {
        CVector2D north;
        // Two ranges north of the origin is outside the circle whatever the range, so
        // LimitRadarPoint puts the sign right on the edge, turned with the map.
        TransformRealWorldPointToRadarSpace(north, vec2DRadarOrigin + CVector2D(0.0f, 2.0f * m_radarRange));
        LimitRadarPoint(north);
        TransformRadarPointToScreenSpace(screen, north);
        DrawRadarSprite(RADAR_SPRITE_NORTH, screen.x, screen.y, 255);
    }
    for(sRadarTrace &trace : ms_RadarTrace) {
        if(!trace.m_bInUse)
            continue;
        if(trace.m_eBlipType == BLIP_CAR || trace.m_eBlipType == BLIP_CHAR || trace.m_eBlipType == BLIP_OBJECT)
            DrawEntityBlip(trace);
        else
            DrawCoordBlip(trace);
    }
    // Drawing of filled shapes turns the depth test on again.
    CEffectStates::Set(rwSTATEZTEST, false);
    CEffectStates::Set(rwSTATEVERTEXALPHA, true);
    if(isMap) {
        CVector2D own;
        // The menu's map is centred on the world and not on the player, so the player's place has
        // to be worked out here.
        TransformRealWorldPointToRadarSpace(own, FindPlayerCentreOfWorld_NoSniperShift());
        TransformRadarPointToScreenSpace(screen, own);
        DrawYouAreHereSprite(screen.x, screen.y);
        return;
    }
    TransformRadarPointToScreenSpace(screen, CVector2D(0.0f, 0.0f));
    // Gets back the angle by which the map is turned. The player's heading must be lessened by it,
    // or the arrow would be turned twice.
    const float cameraAngle = std::atan2(cachedSin, cachedCos);
    if(RadarSprites[RADAR_SPRITE_CENTRE].m_pTexture)
        DrawRotatingRadarSprite(RadarSprites[RADAR_SPRITE_CENTRE], screen.x, screen.y,
                                FindPlayerHeading() - cameraAngle, 255);
}

// ---------------------------------------------------------------- the menu's map

static bool IsBlinkOn() { return CTimer::m_snTimeInMillisecondsPauseMode & 512; }

// Does nothing outside the menu's map. A sign already listed is not added again, and one too many
// for the list is dropped.
void CRadar::AddToLegend(int16_t entry) {
    if(!MenuState.m_bDrawingMap || entry == RADAR_SPRITE_CENTRE || entry == RADAR_SPRITE_NORTH)
        return;
    const auto end = MapLegendList + MapLegendCounter;
    if(std::find(MapLegendList, end, entry) == end && MapLegendCounter < NUM_RADAR_BLIPS)
        MapLegendList[MapLegendCounter++] = entry;
}

void CRadar::DrawYouAreHereSprite(float x, float y) {
    const uint32_t BLINKS = 1000, HIDDEN = 150; // ms: it draws the eye, and is there whenever one looks for it
    // Hidden for the first 150 ms of each second: at 2100 the rest is 100 and the arrow is gone,
    // at 2150 it is back.
    const bool isShown = CTimer::m_snTimeInMillisecondsPauseMode % BLINKS >= HIDDEN;
    if(isShown && RadarSprites[RADAR_SPRITE_ARROW].m_pTexture)
        DrawRotatingRadarSprite(RadarSprites[RADAR_SPRITE_ARROW], x, y, FindPlayerHeading(), 255, 1.5f * SIGN_SIZE);
    // Entered even while the arrow is hidden, so that its line in the legend does not blink along.
    AddToLegend(RADAR_SPRITE_ARROW);
}

// `x` is the middle of the sign and `y` the top of the text. The font is not set up here, so the
// caller's settings apply.
void CRadar::DrawLegend(int x, int y, int entry) {
    const float textX = static_cast<float>(x) + ScreenX(14.0f), top = static_cast<float>(y);
    const float middle = top + ScreenY(6.0f);
    const CEffectStates states(CEffectStates::BLEND_OVER, false);
    // IsBlinkOn changes every 512 ms, so the two colours take turns.
    if(entry == LEGEND_TRACE)
        DrawSquare(static_cast<float>(x), middle, 3.0f, ToRgba(IsBlinkOn() ? ArrowBlipColour1 : ArrowBlipColour2));
    else if(entry > RADAR_SPRITE_NONE && entry < NUM_RADAR_SPRITES && RadarSprites[entry].m_pTexture)
        RadarSprites[entry].Draw(CRect(static_cast<float>(x) - ScreenX(SIGN_SIZE), middle - ScreenY(SIGN_SIZE),
                                       static_cast<float>(x) + ScreenX(SIGN_SIZE), middle + ScreenY(SIGN_SIZE)),
                                 CRGBA(255, 255, 255));
    char key[16];
    // Sprite 5 has the key "LG_05", and the plain mark shares "LG_00", which no sprite uses.
    snprintf(key, sizeof(key), "LG_%02d", entry == LEGEND_TRACE ? 0 : std::clamp(entry, 0, 99));
    CFont::PrintString(textX, top, TheText.Get(entry == RADAR_SPRITE_ARROW ? "MAP_YAH" : key));
}
