// What the radar shows, and the arrows over it in the world.
#include "control/script/Script.h"
#include "core/camera/Camera.h"
#include "core/debug/Debug.h"
#include "core/files/SaveBuffer.h"
#include "core/pools/Pools.h"
#include "core/world/World.h"
#include "objects/Object.h"
#include "peds/body/Ped.h"
#include "renderer/effects/3dMarkers.h"
#include "renderer/hud/Radar.h"
#include "vehicles/base/Vehicle.h"

#include <array>

sRadarTrace CRadar::ms_RadarTrace[NUM_RADAR_BLIPS];
int32_t CRadar::TargetMarkerId = -1;
CVector CRadar::TargetMarkerPos = { 0.0f, 0.0f, 0.0f };

static CEntity *FindMarked(const sRadarTrace &trace) {
    switch(trace.m_eBlipType) {
    case BLIP_CAR: return CPools::GetVehicle(trace.m_nEntityHandle);
    case BLIP_CHAR: return CPools::GetPed(trace.m_nEntityHandle);
    case BLIP_OBJECT: return CPools::GetObject(trace.m_nEntityHandle);
    default: return nullptr;
    }
}

// The cab that waits after a death is not saved, its mark is.
static bool MarksNobody(const sRadarTrace &trace) {
    const bool isOnEntity =
        trace.m_eBlipType == BLIP_CAR || trace.m_eBlipType == BLIP_CHAR || trace.m_eBlipType == BLIP_OBJECT;
    return isOnEntity && !FindMarked(trace);
}

CEntity *CRadar::FindEntity(const sRadarTrace &trace) {
    CEntity *entity = FindMarked(trace);
    if(const CPed *ped = As<CPed>(entity)) {
        if(ped->m_bInVehicle && ped->m_pMyVehicle)
            return ped->m_pMyVehicle;
    }
    return entity;
}

void CRadar::SetRadarMarkerState(int32_t slot, bool on) {
    if(CEntity *entity = FindMarked(ms_RadarTrace[slot]))
        entity->bHasRadarBlip = on;
}

// ---------------------------------------------------------------- made and cleared

static void Free(int32_t slot) {
    CRadar::SetRadarMarkerState(slot, false);
    sRadarTrace &trace = CRadar::ms_RadarTrace[slot];
    trace.m_bInUse = false;
    trace.m_eBlipType = BLIP_NONE;
    trace.m_eBlipDisplay = BLIP_DISPLAY_NEITHER;
    trace.m_eRadarSprite = 0;
}

void CRadar::Initialise() {
    TargetMarkerId = -1;
    for(int32_t slot = 0; slot < NUM_RADAR_BLIPS; slot++) {
        if(CPools::ms_pPedPool)
            Free(slot);
        ms_RadarTrace[slot] = {};
        ms_RadarTrace[slot].m_BlipIndex = 1;
    }
    m_radarRange = 350.0f;
    FindMapTiles();
}

int32_t CRadar::GetNewUniqueBlipIndex(int32_t slot) {
    uint16_t &index = ms_RadarTrace[slot].m_BlipIndex;
    index = index >= 65533 ? 1 : index + 1;
    return static_cast<int32_t>(static_cast<uint32_t>(index) << 16 | static_cast<uint32_t>(slot));
}

int32_t CRadar::GetActualBlipArrayIndex(int32_t blip) {
    const int32_t slot = blip & 0xFFFF;
    if(blip == -1 || slot >= NUM_RADAR_BLIPS)
        return -1;
    return ms_RadarTrace[slot].m_BlipIndex == static_cast<uint32_t>(blip) >> 16 ? slot : -1;
}

static int32_t Add(const sRadarTrace &trace) {
    for(int32_t slot = 0; slot < NUM_RADAR_BLIPS; slot++) {
        if(CRadar::ms_RadarTrace[slot].m_bInUse)
            continue;
        const uint16_t index = CRadar::ms_RadarTrace[slot].m_BlipIndex;
        CRadar::ms_RadarTrace[slot] = trace;
        CRadar::ms_RadarTrace[slot].m_BlipIndex = index;
        CRadar::SetRadarMarkerState(slot, true);
        return CRadar::GetNewUniqueBlipIndex(slot);
    }
    return -1;
}

int32_t CRadar::SetEntityBlip(eBlipType type, int32_t handle, uint32_t, eBlipDisplay display) {
    sRadarTrace trace{};
    trace.m_nColor = 4;
    trace.m_eBlipType = type;
    trace.m_nEntityHandle = handle;
    trace.m_bInUse = true;
    trace.m_Radius = 1.0f;
    trace.m_wScale = 1;
    trace.m_eBlipDisplay = display;
    return Add(trace);
}

int32_t CRadar::SetCoordBlip(eBlipType type, CVector position, uint32_t, eBlipDisplay display) {
    sRadarTrace trace{};
    trace.m_nColor = 5;
    trace.m_eBlipType = type;
    trace.m_vec2DPos = position;
    trace.m_vecPos = position;
    trace.m_bInUse = true;
    trace.m_Radius = 1.0f;
    trace.m_wScale = 1;
    trace.m_eBlipDisplay = display;
    return Add(trace);
}

int32_t CRadar::SetShortRangeCoordBlip(eBlipType type, CVector position, uint32_t colour, eBlipDisplay display) {
    const int32_t blip = SetCoordBlip(type, position, colour, display);
    if(blip != -1)
        ms_RadarTrace[blip & 0xFFFF].m_bShortRange = true;
    return blip;
}

void CRadar::ClearBlip(int32_t blip) {
    const int32_t slot = GetActualBlipArrayIndex(blip);
    if(slot >= 0)
        Free(slot);
}

void CRadar::ClearBlipForEntity(eBlipType type, int32_t handle) {
    for(int32_t slot = 0; slot < NUM_RADAR_BLIPS; slot++)
        if(ms_RadarTrace[slot].m_eBlipType == type && ms_RadarTrace[slot].m_nEntityHandle == handle)
            Free(slot);
}

// The player's own mark. The first slot is left to the missions.
void CRadar::ToggleTargetMarker(float x, float y) {
    if(TargetMarkerId != -1) {
        ClearBlip(TargetMarkerId);
        TargetMarkerId = -1;
        return;
    }
    int32_t slot = NUM_RADAR_BLIPS - 1;
    while(slot > 0 && ms_RadarTrace[slot].m_bInUse)
        slot--;
    if(slot == 0)
        return;
    sRadarTrace &trace = ms_RadarTrace[slot];
    const uint16_t index = trace.m_BlipIndex;
    trace = {};
    trace.m_BlipIndex = index;
    trace.m_nColor = 3;
    trace.m_eBlipType = BLIP_COORD;
    trace.m_vec2DPos = CVector2D(x, y);
    trace.m_vecPos = TargetMarkerPos = CVector(x, y, 0.0f);
    trace.m_bDim = true;
    trace.m_bInUse = true;
    trace.m_Radius = 1.0f;
    trace.m_wScale = 5;
    trace.m_eBlipDisplay = BLIP_DISPLAY_BLIP_ONLY;
    trace.m_eRadarSprite = RADAR_SPRITE_WAYPOINT;
    TargetMarkerId = GetNewUniqueBlipIndex(slot);
}

// ---------------------------------------------------------------- changed

template <class T>
static void Change(int32_t blip, T sRadarTrace::*field, T value) {
    const int32_t slot = CRadar::GetActualBlipArrayIndex(blip);
    if(slot >= 0)
        CRadar::ms_RadarTrace[slot].*field = value;
}

void CRadar::ChangeBlipColour(int32_t blip, uint32_t colour) { Change(blip, &sRadarTrace::m_nColor, colour); }
void CRadar::ChangeBlipBrightness(int32_t blip, int32_t isDim) { Change(blip, &sRadarTrace::m_bDim, isDim == 1); }
void CRadar::ChangeBlipScale(int32_t blip, int16_t scale) { Change(blip, &sRadarTrace::m_wScale, scale); }
void CRadar::SetBlipSprite(int32_t blip, uint16_t sprite) { Change(blip, &sRadarTrace::m_eRadarSprite, sprite); }
void CRadar::ChangeBlipDisplay(int32_t blip, eBlipDisplay display) {
    Change(blip, &sRadarTrace::m_eBlipDisplay, display);
}

uint32_t CRadar::GetRadarTraceColour(uint32_t colour, bool bright) {
    static const uint32_t colours[][2] = {
        // dim, bright
        { 0x7F0000FF, 0x712B49FF }, { 0x007F00FF, 0x5FA06AFF }, { 0x00007FFF, 0x80A7F3FF }, { 0x7F7F7FFF, 0xE1E1E1FF },
        { 0x7F7F00FF, 0xFFFF00FF }, { 0x7F007FFF, 0xFF00FFFF }, { 0x007F7FFF, 0x00FFFFFF },
    };
    return colour < std::size(colours) ? colours[colour][bright] : colour;
}

// ---------------------------------------------------------------- in the world

static void PlaceArrow(const CEntity *entity) {
    const float ABOVE_HEAD = 1.5f, ABOVE_ROOF = 1.0f; // m
    const float height = entity->IsPed() ? ABOVE_HEAD : entity->GetBoundRadius() * 0.5f + ABOVE_ROOF;
    C3dMarkers::PlaceMarker({ .type = MARKERTYPE_ARROW,
                              .position = entity->GetPosition() + CVector(0.0f, 0.0f, height),
                              .size = 1.0f,
                              .colour = CRGBA(252, 138, 242),
                              .pulsePeriod = 1024,
                              .pulseFraction = 0.2f,
                              .rotateRate = 5 });
}

void CRadar::Draw3dMarkers() {
    for(const sRadarTrace &trace : ms_RadarTrace) {
        const bool isMarked =
            trace.m_eBlipDisplay == BLIP_DISPLAY_MARKER_ONLY || trace.m_eBlipDisplay == BLIP_DISPLAY_BOTH;
        if(!trace.m_bInUse || !isMarked)
            continue;
        if(const CEntity *entity = FindEntity(trace))
            PlaceArrow(entity);
        else if(trace.m_eBlipType == BLIP_CONTACT_POINT)
            C3dMarkers::PlaceMarkerSet(
                { .type = MARKERTYPE_CYLINDER, .position = trace.m_vecPos, .size = 2.0f, .pulseFraction = 0.2f });
    }
}

void CRadar::ShowRadarMarker(const CVector &position, uint32_t colour, float size) {
    for(const CVector &axis : { TheCamera.GetRight(), TheCamera.GetUp() })
        for(const float side : { 1.0f, -1.0f }) {
            const CVector from = position + axis * (1.4f * size * side), to = position + axis * (0.5f * size * side);
            CTheScripts::ScriptDebugLine3D(from.x, from.y, from.z, to.x, to.y, to.z, colour, colour);
        }
}

// ---------------------------------------------------------------- saved games

static const uint32_t SAVE_SIZE = 8 + NUM_RADAR_BLIPS * 48;

void CRadar::SaveAllRadarBlips(uint8_t *buffer, uint32_t *size) {
    *size = SAVE_SIZE;
    const bool hasTarget = TargetMarkerId != -1; // it is not saved
    const CVector target = TargetMarkerPos;
    if(hasTarget)
        ToggleTargetMarker(0.0f, 0.0f);
    CSaveWriter writer(buffer);
    writer.WriteHeader("RDR", SAVE_SIZE);
    for(const sRadarTrace &trace : ms_RadarTrace) {
        writer.Write(trace.m_nColor);
        writer.Write(trace.m_Radius);
        writer.Write(trace.m_eBlipType);
        writer.Write(trace.m_nEntityHandle);
        writer.Write(trace.m_vec2DPos);
        writer.Write(trace.m_vecPos);
        writer.Write(trace.m_BlipIndex);
        writer.Write(!trace.m_bDim);
        writer.Write(trace.m_bInUse);
        writer.Write(trace.m_bShortRange);
        writer.WriteZeros(1);
        writer.Write(trace.m_wScale);
        writer.Write(trace.m_eBlipDisplay);
        writer.Write(trace.m_eRadarSprite);
    }
    writer.Finish(SAVE_SIZE);
    if(hasTarget)
        ToggleTargetMarker(target.x, target.y);
}

void CRadar::LoadAllRadarBlips(uint8_t *buffer, uint32_t size) {
    CSaveReader reader(buffer, size);
    if(!KX7_CHECK(size == SAVE_SIZE) || !reader.ReadHeader("RDR"))
        return;
    Initialise();
    for(sRadarTrace &trace : ms_RadarTrace) {
        reader.Read(trace.m_nColor);
        reader.Read(trace.m_Radius);
        reader.Read(trace.m_eBlipType);
        reader.Read(trace.m_nEntityHandle);
        reader.Read(trace.m_vec2DPos);
        reader.Read(trace.m_vecPos);
        reader.Read(trace.m_BlipIndex);
        trace.m_bDim = reader.Get<uint8_t>() == 0;
        trace.m_bInUse = reader.Get<uint8_t>() != 0;
        trace.m_bShortRange = reader.Get<uint8_t>() != 0;
        reader.Skip(1);
        reader.Read(trace.m_wScale);
        reader.Read(trace.m_eBlipDisplay);
        reader.Read(trace.m_eRadarSprite);
        if(trace.m_eRadarSprite >= NUM_RADAR_SPRITES)
            trace.m_eRadarSprite = RADAR_SPRITE_NONE;
        trace.m_bInUse = trace.m_bInUse && CWorld::CanBePlace(trace.m_vecPos) &&
                         CWorld::CanBePlace(CVector(trace.m_vec2DPos.x, trace.m_vec2DPos.y, 0.0f)) &&
                         CWorld::CanBePlace(CVector(trace.m_Radius, 0.0f, 0.0f)) && !MarksNobody(trace);
    }
    reader.Finish();
    for(int32_t slot = 0; slot < NUM_RADAR_BLIPS; slot++)
        SetRadarMarkerState(slot, ms_RadarTrace[slot].m_bInUse);
}
