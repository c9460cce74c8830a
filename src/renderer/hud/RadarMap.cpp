// The map of the radar: which tiles are in memory, how they are turned and cut.
#include "control/script/Script.h"
#include "core/camera/Camera.h"
#include "core/math/General.h"
#include "core/menu/MenuState.h"
#include "core/player/PlayerInfo.h"
#include "core/streaming/StreamIds.h"
#include "core/streaming/Streaming.h"
#include "renderer/hud/Hud.h"
#include "renderer/hud/Radar.h"
#include "renderer/hud/Sprite2d.h"
#include "renderer/scene/EffectStates.h"
#include "rw/RwHelper.h"
#include "rw/TxdStore.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

// Metres from the middle of the radar to its edge, the length that becomes 1 in radar space. It is
// divided by, so it must not be zero.
float CRadar::m_radarRange = 350.0f;
float CRadar::cachedSin, CRadar::cachedCos = 1.0f;
CVector2D CRadar::vec2DRadarOrigin = { 0.0f, 0.0f };

static const int NUM_TILES = 8;                            // each way
static const float TILE_SIZE = 500.0f, MAP_EDGE = 2000.0f; // m
// FindMapTiles has to fill this before it is read, because the zeros it starts with would pass for
// real slots.
static int tileSlots[NUM_TILES][NUM_TILES];                // by row from the north; of dictionaries, -1 for none

// ---------------------------------------------------------------- tiles

void CRadar::FindMapTiles() {
    for(int row = 0; row < NUM_TILES; row++)
        for(int column = 0; column < NUM_TILES; column++) {
            char name[16];
            // Counts along the rows: row 2, column 3 is "radar19", and the last tile is "radar63".
            snprintf(name, sizeof(name), "radar%02d", (row * NUM_TILES + column) % 100);
            tileSlots[row][column] = CTxdStore::ms_pTxdPool ? CTxdStore::FindTxdSlot(name) : -1;
        }
}

// Also true for a tile that is only requested or still being read, so it is not asked for twice
// and can be given up on the way. Callers must rule out -1 first, as it would pick an entry before
// those of the dictionaries.
static bool IsInMemory(int slot) {
    return CStreaming::ms_aInfoForModel[slot + STREAM_OFFSET_TXD].m_loadState != STREAMSTATE_NOTLOADED;
}

static void RequestMapSection(int slot) {
    if(slot != -1 && !IsInMemory(slot))
        CStreaming::RequestModel(slot + STREAM_OFFSET_TXD, STREAMFLAGS_KEEP | STREAMFLAGS_DEPENDENCY);
}

static void RemoveMapSection(int slot) {
    if(slot != -1 && IsInMemory(slot))
        CStreaming::RemoveModel(slot + STREAM_OFFSET_TXD);
}

void CRadar::RemoveRadarSections() {
    for(const auto &row : tileSlots)
        for(const int slot : row)
            RemoveMapSection(slot);
}

static void ClipRadarTileCoords(int &column, int &row) {
    column = std::clamp(column, 0, NUM_TILES - 1);
    row = std::clamp(row, 0, NUM_TILES - 1);
}

// Rows count from the north, so y is turned round: (100, 600) gives 4.2 and 2.8, hence column 4,
// row 2. A place beyond the map gets the nearest tile at the edge.
static void FindTile(const CVector2D &place, int &column, int &row) {
    column = static_cast<int>(std::floor((place.x + MAP_EDGE) / TILE_SIZE));
    row = static_cast<int>(std::floor((MAP_EDGE - place.y) / TILE_SIZE));
    ClipRadarTileCoords(column, row);
}

void CRadar::StreamRadarSections(const CVector &position) {
    if(CStreaming::ms_disableStreaming)
        return;
    int column, row;
    FindTile(position, column, row);
    StreamRadarSections(column, row);
}

// Keeps the given tile and its neighbours, nine at most and four in a corner of the map, and drops
// the others. It can run for each picture, since tiles already in the wanted state are left alone.
void CRadar::StreamRadarSections(int column, int row) {
    for(int y = 0; y < NUM_TILES; y++)
        for(int x = 0; x < NUM_TILES; x++)
            if(std::abs(x - column) <= 1 && std::abs(y - row) <= 1)
                RequestMapSection(tileSlots[y][x]);
            else
                RemoveMapSection(tileSlots[y][x]);
}

// ---------------------------------------------------------------- from the world to the screen

void CRadar::CalculateCachedSinCos() {
    if(MenuState.m_bDrawingMap) {
        cachedSin = 0.0f;
        cachedCos = 1.0f;
        return;
    }
    CVector ahead = TheCamera.GetForward();
    const bool isLookingElsewhere = TheCamera.GetLookDirection() != LOOKING_FORWARD;
    // While the player looks aside or back, the line from the camera to its target decides what is
    // up, not the direction of the look.
    if(isLookingElsewhere && TheCamera.GetActiveCam().Mode != MODE_1ST_PERSON && TheCamera.m_pTargetEntity)
        ahead = TheCamera.m_pTargetEntity->GetPosition() - TheCamera.GetPosition();
    const float angle = ahead.Heading();
    cachedSin = std::sin(angle);
    cachedCos = std::cos(angle);
}

// Moves, scales and then turns, so that a place within range ends at a length of at most 1. With a
// sine of 1 and a cosine of 0, a place one range to the west is first (-1, 0) and then (0, 1), the
// top of the radar.
void CRadar::TransformRealWorldPointToRadarSpace(CVector2D &out, const CVector2D &in) {
    const CVector2D way = (in - vec2DRadarOrigin) / m_radarRange;
    out = CVector2D(cachedCos * way.x + cachedSin * way.y, cachedCos * way.y - cachedSin * way.x);
}

// Undoes the steps of TransformRealWorldPointToRadarSpace in reverse order; a change to one needs
// the same change in the other.
void CRadar::TransformRadarPointToRealWorldSpace(CVector2D &out, const CVector2D &in) {
    const CVector2D way(cachedCos * in.x - cachedSin * in.y, cachedSin * in.x + cachedCos * in.y);
    out = way * m_radarRange + vec2DRadarOrigin;
}

void CRadar::TransformRadarPointToScreenSpace(CVector2D &out, const CVector2D &in) {
    const CMenuState &menu = MenuState;
    if(menu.m_bDrawingMap) {
        // The menu's picture shows a little more than the world, and not quite round its middle.
        const float size = menu.m_fMapSize, unit = 2.0f / 3.3613446f;
        // With these numbers the world's origin lands 0.234 of the size to the right of the
        // picture's centre and 0.067 above it.
        out.x = menu.m_fMapCentreX - size + size * (in.x + 1.8656723f) * 1.112f * unit;
        out.y = menu.m_fMapCentreY - size + size * (1.4006723f - in.y) * 1.119f * unit;
        return;
    }
    const CRect place = CHud::GetRadarPlace();
    out.x = place.left + (in.x + 1.0f) / 2.0f * (place.right - place.left);
    // Screen y grows downwards, so 1 in radar space is the top and -1 the bottom.
    out.y = place.top + (1.0f - in.y) / 2.0f * (place.bottom - place.top);
}

// Pulls a point outside the circle back to its edge but returns the length from before: (3, 4)
// becomes (0.6, 0.8) and gives 5. Callers use that to hide or fade what is far away.
float CRadar::LimitRadarPoint(CVector2D &point) {
    const float distance = point.Magnitude();
    if(distance > 1.0f && !MenuState.m_bDrawingMap)
        point = point / distance;
    return distance;
}

// Of a tile, from its north-western corner to the right.
static void GetTextureCorners(int column, int row, CVector2D *corners) {
    const float west = static_cast<float>(column) * TILE_SIZE - MAP_EDGE, east = west + TILE_SIZE;
    const float north = MAP_EDGE - static_cast<float>(row) * TILE_SIZE, south = north - TILE_SIZE;
    corners[0] = { west, north }, corners[1] = { east, north }, corners[2] = { east, south },
    corners[3] = { west, south };
}

// Runs from 0 to 1, from the north-western corner to the right and down. In column 4, row 2, whose
// corner is (0, 1000), the place (100, 600) gives (0.2, 0.8).
static void TransformRealWorldToTexCoordSpace(CVector2D &out, const CVector2D &in, int column, int row) {
    CVector2D corners[4];
    GetTextureCorners(column, row, corners);
    out = CVector2D(in.x - corners[0].x, corners[0].y - in.y) / TILE_SIZE;
}

// ---------------------------------------------------------------- cutting

static const int MAX_CORNERS = 8; // a square cut by a square

// What lies where a x + b y + c >= 0.
static int ClipPolyPlane(const CVector2D *in, int count, CVector2D *out, float a, float b, float c) {
    const auto measure = [&](const CVector2D &p) { return a * p.x + b * p.y + c; };
    int kept = 0;
    for(int i = 0; i < count; i++) {
        const CVector2D &from = in[i], &to = in[(i + 1) % count];
        const float start = measure(from), end = measure(to);
        // An edge that crosses the line adds the crossing before its end point, which keeps the
        // corners in order. The signs differ here, so the divisor cannot be zero. From 0.5 to -1.5
        // the crossing lies at 0.5 / 2, a quarter of the way.
        if((start >= 0.0f) != (end >= 0.0f) && kept < MAX_CORNERS)
            out[kept++] = from + (to - from) * (start / (start - end));
        if(end >= 0.0f && kept < MAX_CORNERS)
            out[kept++] = to;
    }
    return kept;
}

// Cuts at right, left, top and bottom in turn. Each cut adds at most one corner to a convex shape,
// so four become eight at most. The buffers alternate, and the even number of cuts leaves the
// result in `corners`.
static int ClipRadarPoly(CVector2D (&corners)[MAX_CORNERS], int count) {
    CVector2D other[MAX_CORNERS];
    count = ClipPolyPlane(corners, count, other, -1.0f, 0.0f, 1.0f);
    count = ClipPolyPlane(other, count, corners, 1.0f, 0.0f, 1.0f);
    count = ClipPolyPlane(corners, count, other, 0.0f, -1.0f, 1.0f);
    return ClipPolyPlane(other, count, corners, 0.0f, 1.0f, 1.0f);
}

// ---------------------------------------------------------------- drawing

static void DrawFan(int count) { RwIm2DRenderPrimitive(rw::PRIM_TRIFAN, CSprite2d::GetVertices(), count); }

void CRadar::DrawRadarSection(int column, int row) {
    if(column < 0 || row < 0 || column >= NUM_TILES || row >= NUM_TILES)
        return;
    const TxdDef *txd = tileSlots[row][column] == -1 ? nullptr : CTxdStore::GetSlot(tileSlots[row][column]);
    RwTexture *texture = txd && txd->texDict ? GetFirstTexture(txd->texDict) : nullptr;
    const bool isIndoors = CTheScripts::bPlayerIsInTheStatium; // the map would show its roof
    // A tile whose dictionary has not arrived yet is left out; indoors no picture is needed, as it
    // is drawn plain grey.
    if(!texture && !isIndoors)
        return;

    CVector2D corners[MAX_CORNERS];
    GetTextureCorners(column, row, corners);
    for(int i = 0; i < 4; i++)
        TransformRealWorldPointToRadarSpace(corners[i], CVector2D(corners[i]));
    const int count = ClipRadarPoly(corners, 4);
    if(count < 3)
        return;
    float xy[2 * MAX_CORNERS], uv[2 * MAX_CORNERS];
    // Cutting has moved the corners, so each one is taken back to the world to find which part of
    // the picture belongs there.
    for(int i = 0; i < count; i++) {
        CVector2D world, screen, coords;
        TransformRadarPointToRealWorldSpace(world, corners[i]);
        TransformRealWorldToTexCoordSpace(coords, world, column, row);
        TransformRadarPointToScreenSpace(screen, corners[i]);
        xy[2 * i] = screen.x, xy[2 * i + 1] = screen.y;
        uv[2 * i] = coords.x, uv[2 * i + 1] = coords.y;
    }
    CEffectStates::SetTexture(isIndoors ? nullptr : texture);
    CSprite2d::SetVertices(count, xy, uv, isIndoors ? CRGBA(204, 204, 204) : CRGBA(255, 255, 255));
    DrawFan(count);
}

// The corners outside the circle get the depth of the glass. The map lies a little behind it, so they stay free.
void CRadar::DrawRadarMask() {
    const int NUM_POINTS = 7; // of a quarter circle
    CEffectStates::SetRaster(nullptr);
    CEffectStates::Set(rwSTATEZWRITE, true);
    // Zero of the new colour and all of the old: the shapes change the depth and leave the picture
    // as it is.
    CEffectStates::Set(rwSTATESRCBLEND, rw::BLEND_ZERO);
    CEffectStates::Set(rwSTATEDESTBLEND, rw::BLEND_ONE);
    for(const CVector2D &corner :
        { CVector2D(1.0f, 1.0f), CVector2D(-1.0f, 1.0f), CVector2D(-1.0f, -1.0f), CVector2D(1.0f, -1.0f) }) {
        float xy[2 * (NUM_POINTS + 1)];
        const auto set = [&](int i, const CVector2D &point) {
            CVector2D screen;
            TransformRadarPointToScreenSpace(screen, point);
            xy[2 * i] = screen.x, xy[2 * i + 1] = screen.y;
        };
        set(0, corner);
        // Seven points 15 degrees apart, fanned out from the square's corner, fill what lies
        // between it and the circle. For (-1, 1) they run from (-1, 0) to (0, 1).
        for(int i = 0; i < NUM_POINTS; i++) {
            const float angle = static_cast<float>(i) * HALFPI / (NUM_POINTS - 1);
            set(i + 1, CVector2D(corner.x * std::cos(angle), corner.y * std::sin(angle)));
        }
        CSprite2d::SetMaskVertices(NUM_POINTS + 1, xy);
        DrawFan(NUM_POINTS + 1);
    }
    // Has to come before the tiles are drawn, which would stay invisible with the blending of the
    // mask.
    CEffectStates::Set(rwSTATEZWRITE, false);
    CEffectStates::SetBlend(CEffectStates::BLEND_OVER);
}

void CRadar::DrawRadarMap() {
    const CEffectStates states(CEffectStates::BLEND_OVER);
    DrawRadarMask();
    const CVector origin(vec2DRadarOrigin.x, vec2DRadarOrigin.y, 0.0f);
    StreamRadarSections(origin);
    CEffectStates::Set(rwSTATETEXTUREADDRESS, rw::Texture::CLAMP);
    CEffectStates::Set(rwSTATEVERTEXALPHA, false);
    int column, row;
    FindTile(origin, column, row);
    // These are the tiles that StreamRadarSections has just asked for. They suffice up to a range
    // of 350: the corners of the turned square are then 495 m away, less than one tile.
    for(int y = row - 1; y <= row + 1; y++)
        for(int x = column - 1; x <= column + 1; x++)
            DrawRadarSection(x, y);
}

// Who drives fast wants to see further.
static float FindRange() {
    const float SLOW = 0.3f, FAST = 0.9f; // m a time step
    const float NEAR_RANGE = 120.0f, FAR_RANGE = 350.0f;
    const CVehicle *vehicle = FindPlayerVehicle();
    const float speed = vehicle ? FindPlayerSpeed().Magnitude() : 0.0f;
    // Halfway, at a speed of 0.6, this gives 235 m. On foot the speed counts as zero, which gives
    // 120.
    return NEAR_RANGE + std::clamp((speed - SLOW) / (FAST - SLOW), 0.0f, 1.0f) * (FAR_RANGE - NEAR_RANGE);
}

void CRadar::DrawMap() {
    if(TheCamera.m_bWideScreenOn || !CHud::m_Wants_To_Draw_Hud)
        return;
    // Turn, range and origin must be set before the tiles are drawn, and they stay set for the
    // signs that follow.
    CalculateCachedSinCos();
    m_radarRange = FindRange();
    vec2DRadarOrigin = FindPlayerCentreOfWorld_NoSniperShift();
    DrawRadarMap();
}

void CRadar::InitFrontEndMap() {
    // m_bDrawingMap must be set already, or the map would turn with the camera. The emptied legend
    // fills again as the signs are drawn.
    CalculateCachedSinCos();
    m_radarRange = 1190.0f;
    vec2DRadarOrigin = CVector2D(0.0f, 0.0f);
    MapLegendCounter = 0;
}
