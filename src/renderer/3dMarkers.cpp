#include "renderer/3dMarkers.h"

#include "core/CallRecord.h"

void C3dMarkers::PlaceMarker(uint32_t, uint16_t type, const CVector &position, float size, uint8_t, uint8_t, uint8_t,
                             uint8_t, uint16_t, float, int16_t) {
    EffectCalls.Add("C3dMarkers::PlaceMarker", type, size, position);
}

void C3dMarkers::PlaceMarkerSet(uint32_t, uint16_t type, const CVector &position, float size, uint8_t, uint8_t, uint8_t,
                                uint8_t, uint16_t, float, int16_t) {
    EffectCalls.Add("C3dMarkers::PlaceMarkerSet", type, size, position);
}
