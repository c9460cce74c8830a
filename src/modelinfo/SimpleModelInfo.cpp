/*
 * Takes over the loaded atomics of a model, one for each level of detail, hands out clones of the
 * first and destroys them all at the end. SetAtomic() calls AddLoadedRefs() and DeleteAtomic()
 * calls RemoveLoadedRefs(), and these two must stay paired for each atomic.
 */
#include "modelinfo/SimpleModelInfo.h"

#include "core/debug/Debug.h"
#include "core/game/Timer.h"
#include "extras/looks/CustomPipes.h"
#include "fakerw/Rp.h"

#include <algorithm>

// ---------------------------------------------------------------- engine objects

// The median brightness of the vertices, 0 to 1.
static float FindPrelitCap(const RpGeometry *geometry) {
    const int numVertices = RpGeometryGetNumVertices(geometry);
    const RwRGBA *colours = RpGeometryGetPreLightColors(geometry);
    // Without colours to measure, the cap is the full 1.
    if(!(RpGeometryGetFlags(geometry) & RpGeometry::PRELIT) || !colours || numVertices == 0)
        return 1.0f;
    int numOfBrightness[256] = {};
    // The weights add up to 256, so after the shift white lands at 255, the last counter.
    for(int i = 0; i < numVertices; i++)
        numOfBrightness[(77 * colours[i].red + 150 * colours[i].green + 29 * colours[i].blue) >> 8]++;
    // Climbs until at least half of the vertices are counted. For brightnesses 10, 20, 200 and 250
    // it stops at 20, where 2 of 4 are reached, and returns 20 / 255, about 0.08.
    int brightness = 0;
    for(int sum = numOfBrightness[0]; brightness < 255 && 2 * sum < numVertices;)
        sum += numOfBrightness[++brightness];
    return brightness / 255.0f;
}

void CSimpleModelInfo::SetAtomic(int i, RpAtomic *atomic) {
    if(!KX7_CHECK(i >= 0 && i < MAX_MODEL_ATOMICS))
        return;
    DeleteAtomic(i); // a file may hold two of the same level
    m_atomics[i] = atomic;
    AddLoadedRefs();

    const int MANY_TRIANGLES = 200; // for a model that is lit by the hour
    RpGeometry *geometry = RpAtomicGetGeometry(atomic);
    if(bIgnoresLight)
        RpGeometrySetFlags(geometry, RpGeometryGetFlags(geometry) & ~RpGeometry::LIGHT);
    if((RpGeometryGetFlags(geometry) & RpGeometry::NORMALS) && RpGeometryGetNumTriangles(geometry) > MANY_TRIANGLES)
        kx7_debug("[DBG]: %s has %d polys\n", m_name, RpGeometryGetNumTriangles(geometry));
    if(bIsRoad)
        CustomPipes::AttachGlossPipe(atomic);
    else
        CustomPipes::AttachWorldPipe(atomic);
    m_prelitCaps[i] = FindPrelitCap(geometry);
}

void CSimpleModelInfo::DeleteAtomic(int i) {
    RpAtomic *atomic = m_atomics[i];
    if(!atomic)
        return;
    m_atomics[i] = nullptr;
    // The frame is fetched first, since the atomic cannot be asked for it once it is destroyed.
    RwFrame *frame = RpAtomicGetFrame(atomic);
    RpAtomicDestroy(atomic);
    RwFrameDestroy(frame);
    RemoveLoadedRefs();
}

void CSimpleModelInfo::DeleteRwObject() {
    for(int i = 0; i < MAX_MODEL_ATOMICS; i++)
        DeleteAtomic(i);
}

RwObject *CSimpleModelInfo::CreateInstance() {
    // The clone shares the geometry of the loaded atomic but needs a frame of its own to be placed
    // by. Null while the first level is not loaded.
    RpAtomic *atomic = m_atomics[0] ? RpAtomicClone(m_atomics[0]) : nullptr;
    return atomic ? RpAtomicSetFrame(atomic, RwFrameCreate()) : nullptr;
}

RwObject *CSimpleModelInfo::CreateInstance(RwMatrix *matrix) {
    RwObject *instance = CreateInstance();
    if(instance)
        RwFrameTransform(static_cast<RwFrame *>(rwObjectGetParent(instance)), matrix, rwREPLACE);
    return instance;
}

RwObject *CSimpleModelInfo::GetRwObject() { return m_atomics[0]; }

// ---------------------------------------------------------------- how it looks

float CSimpleModelInfo::GetPrelitCap(const RpGeometry *geometry) const {
    // Compares geometries rather than atomics, so that it also works for clones.
    for(int i = 0; i < m_numAtomics; i++)
        if(m_atomics[i] && RpAtomicGetGeometry(m_atomics[i]) == geometry)
            return m_prelitCaps[i];
    return 1.0f;
}

// In real time: one may look round while the game stands.
void CSimpleModelInfo::IncreaseAlpha() {
    // Steps of 16 reach 240 after 15 logical frames and 255 at the sixteenth. The limit has to
    // come before the cast, or 256 would wrap to 0.
    m_alpha = static_cast<uint8_t>(std::min(m_alpha + 16 * CTimer::m_LogicalFramesPassed, 255u));
}
