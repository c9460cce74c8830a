// Definition files: path points and effects, which lie about a model wherever it stands.

#include "control/paths/PathFind.h"
#include "core/debug/Debug.h"
#include "core/files/DataFile.h"
#include "core/level/FileLoader.h"
#include "core/level/PathLines.h"
#include "core/math/Numbers.h"
#include "fakerw/Rw.h"
#include "modelinfo/2dEffect.h"
#include "modelinfo/BaseModelInfo.h"
#include "modelinfo/ModelInfo.h"
#include "renderer/effects/Particle.h"
#include "rw/TxdStore.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

// ---------------------------------------------------------------- path points

int CFileLoader::LoadPathHeader(const char *line, int &id) {
    int type = -1;
    Word name;
    sscanf(line, "%d %d %s", &type, &id, name);
    return type;
}

namespace {

struct PathPoint {
    int type = 0, next = 0, crossing = 0, numLeft = 0, numRight = 0, speedLimit = 0;
    unsigned flags = 0;
    float x = 0.0f, y = 0.0f, z = 0.0f, width = 0.0f, spawnRate = 1.0f;

    explicit PathPoint(const char *line) {
        int numRead = 0;
        if(sscanf(line, "%d %d %d %f %f %f %f %d %d %d %u %f%n", &type, &next, &crossing, &x, &y, &z, &width, &numLeft,
                  &numRight, &speedLimit, &flags, &spawnRate, &numRead) == 12)
            CDataFile::CheckEnd(line + numRead);
    }
    bool HasFlag(int bit) const { return flags >> bit & 1; }
    uint8_t GetSpawnRate() const { return static_cast<uint8_t>(truncToInt(spawnRate * 15.0f)); }
    static int16_t Whole(float coordinate) { return static_cast<int16_t>(truncToInt(coordinate)); }
};

} // namespace

void CFileLoader::LoadPedPathNode(const char *line, int id, int node) {
    const PathPoint p(line);
    const int8_t type = static_cast<int8_t>(p.type);
    if(id == -1)
        ThePaths.StoreDetachedNodeInfoPed(node, type, p.next, p.x, p.y, p.z, p.width, p.crossing, p.HasFlag(0),
                                          p.HasFlag(2), p.GetSpawnRate());
    else
        ThePaths.StoreNodeInfoPed(static_cast<int16_t>(id), static_cast<int16_t>(node), type,
                                  static_cast<int8_t>(p.next), p.Whole(p.x), p.Whole(p.y), p.Whole(p.z), p.width,
                                  p.crossing, p.GetSpawnRate());
}

void CFileLoader::LoadCarPathNode(const char *line, int id, int node, bool isWater) {
    const PathPoint p(line);
    const int8_t type = static_cast<int8_t>(p.type);
    const int8_t numLeft = static_cast<int8_t>(p.numLeft), numRight = static_cast<int8_t>(p.numRight);
    const uint8_t speedLimit = static_cast<uint8_t>(p.speedLimit);
    if(id == -1)
        ThePaths.StoreDetachedNodeInfoCar(node, type, p.next, p.x, p.y, p.z, p.width, numLeft, numRight, p.HasFlag(0),
                                          p.HasFlag(2), speedLimit, p.HasFlag(1), isWater, p.GetSpawnRate(), false);
    else
        ThePaths.StoreNodeInfoCar(static_cast<int16_t>(id), static_cast<int16_t>(node), type,
                                  static_cast<int8_t>(p.next), p.Whole(p.x), p.Whole(p.y), p.Whole(p.z), 0.0f, numLeft,
                                  numRight, p.HasFlag(0), p.HasFlag(2), speedLimit, p.HasFlag(1), isWater,
                                  p.GetSpawnRate());
}

void CPathLines::Read(const char *line, bool isDetached) {
    enum { GROUP_PED, GROUP_CAR, GROUP_WATER };
    if(m_node == -1) {
        m_type = CFileLoader::LoadPathHeader(line, m_id);
        if(isDetached)
            m_id = -1;
        else if(m_id < 0 || m_id >= NUM_PATHMODELS) {
            CDataFile::BadLine("model %d cannot have path points", m_id);
            m_type = -1;
        }
        m_node = 0;
        return;
    }
    if(m_type == GROUP_PED)
        CFileLoader::LoadPedPathNode(line, m_id, m_node);
    else if(m_type == GROUP_CAR || m_type == GROUP_WATER)
        CFileLoader::LoadCarPathNode(line, m_id, m_node, m_type == GROUP_WATER);
    if(++m_node == NUM_PATHRECORDS)
        m_node = -1;
}

void CFileLoader::ReloadPaths(const char *path) {
    static const char *const keywords[] = { "path", nullptr };

    kx7_debug("[DBG]: Reloading paths from %s...\n", path);
    CDataFile file(path, "r", keywords);
    CPathLines paths;
    int numSections = 0;
    while(const char *line = file.NextRecord()) {
        if(file.GetNumSections() != numSections)
            ThePaths.AllocatePathFindInfoMem(NUM_PATHMODELS);
        numSections = file.GetNumSections();
        paths.Read(line, false);
    }
}

// ---------------------------------------------------------------- effects

// Two textures in quotes, and numbers behind them.
static bool ReadLight(const char *line, C2dEffect::Light &light) {
    const char *quotes[4];
    const char *c = line;
    for(const char *&quote : quotes) {
        quote = strchr(c, '"');
        if(!quote)
            return false;
        c = quote + 1;
    }
    CFileLoader::Word corona, shadow;
    snprintf(corona, sizeof(corona), "%.*s", static_cast<int>(quotes[1] - quotes[0] - 1), quotes[0] + 1);
    snprintf(shadow, sizeof(shadow), "%.*s", static_cast<int>(quotes[3] - quotes[2] - 1), quotes[2] + 1);

    int shadowIntensity = 0, flash = 0, wet = 0, flare = 0, flags = 0;
    sscanf(quotes[3] + 1, "%f %f %f %f %d %d %d %d %d", &light.coronaFarClip, &light.range, &light.size,
           &light.shadowSize, &shadowIntensity, &flash, &wet, &flare, &flags);
    light.shadowIntensity = static_cast<uint8_t>(shadowIntensity);
    light.flash = static_cast<uint8_t>(flash);
    light.wet = static_cast<uint8_t>(wet);
    light.flare = static_cast<uint8_t>(flare);
    light.flags = static_cast<uint8_t>(flags & 4 ? flags & ~2 : flags);

    CTxdStore::PushCurrentTxd();
    CTxdStore::SetCurrentTxd(CTxdStore::FindTxdSlot("particle"));
    light.corona = RwTextureRead(corona, nullptr);
    light.shadow = RwTextureRead(shadow, nullptr);
    CTxdStore::PopCurrentTxd();
    return true;
}

void CFileLoader::Load2dEffect(const char *line) {
    int id, r = 0, g = 0, b = 0, a = 0, type = 0, numRead = 0;
    CVector pos;
    if(sscanf(line, "%d %f %f %f %d %d %d %d %d%n", &id, &pos.x, &pos.y, &pos.z, &r, &g, &b, &a, &type, &numRead) < 9) {
        CDataFile::BadLine("no effect");
        return;
    }
    CBaseModelInfo *info = CModelInfo::GetModelInfo(id);
    if(!info) {
        CDataFile::BadLine("there is no model %d", id);
        return;
    }
    auto &store = CModelInfo::ms_2dEffectStore;
    if(info->m_num2dEffects > 0 && info->m_first2dEffect + info->m_num2dEffects != store.GetCount()) {
        CDataFile::BadLine("the effects of %s do not follow each other", info->GetName());
        return;
    }

    C2dEffect effect = {};
    effect.pos = pos;
    effect.col =
        CRGBA(static_cast<uint8_t>(r), static_cast<uint8_t>(g), static_cast<uint8_t>(b), static_cast<uint8_t>(a));
    effect.type = static_cast<e2dEffectType>(type);
    const char *rest = line + numRead;
    int kind = 0, last = 0;
    CVector dir(0.0f, 0.0f, 0.0f), dir2 = dir;
    switch(effect.type) {
    case EFFECT_LIGHT:
        if(!ReadLight(line, effect.light)) {
            CDataFile::BadLine("the light of %s names no textures", info->GetName());
            return;
        }
        break;
    case EFFECT_PARTICLE:
        effect.particle.scale = 0.0f;
        sscanf(rest, "%d %f %f %f %f", &kind, &dir.x, &dir.y, &dir.z, &effect.particle.scale);
        if(kind < 0 || kind >= NUM_PARTICLE_TYPES) {
            CDataFile::BadLine("%s: there is no particle %d", info->GetName(), kind);
            return;
        }
        effect.particle.type = kind;
        effect.particle.dir = dir;
        break;
    case EFFECT_ATTRACTOR:
        sscanf(rest, "%d %f %f %f %d", &kind, &dir.x, &dir.y, &dir.z, &last);
        effect.attractor.type = static_cast<uint8_t>(kind);
        effect.attractor.dir = dir;
        effect.attractor.probability = static_cast<uint8_t>(std::clamp(last, 0, 255));
        break;
    case EFFECT_PED_ATTRACTOR:
        sscanf(rest, "%d %f %f %f %f %f %f", &kind, &dir.x, &dir.y, &dir.z, &dir2.x, &dir2.y, &dir2.z);
        effect.pedattr.type = static_cast<ePedAttractorType>(kind);
        effect.pedattr.queueDir = dir;
        effect.pedattr.useDir = dir2;
        break;
    }
    if(C2dEffect *stored = store.Alloc()) {
        *stored = effect;
        info->Add2dEffect(stored);
    } else
        CDataFile::NoRoom(NUM_2D_EFFECTS, "effects of models");
}
