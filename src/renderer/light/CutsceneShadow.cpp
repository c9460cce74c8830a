#include "renderer/light/CutsceneShadow.h"

#include "animation/AnimManager.h"
#include "core/debug/CallRecord.h"
#include "core/math/Vector2D.h"
#include "fakerw/Rp.h"
#include "renderer/sky/TimeCycle.h"
#include "rw/RwHelper.h"

#include <algorithm>

static float findRadius(int boneTag) {
    const int LAST_OF_SPINE = 3; // the pelvis is the first
    if(boneTag <= LAST_OF_SPINE)
        return 0.15f;
    if(boneTag == ConvertPedNode2BoneTag(PED_NODE_HEAD))
        return 0.11f;
    for(const int node : { PED_NODE_UPPERLEG_L, PED_NODE_UPPERLEG_R, PED_NODE_LOWERLEG_L, PED_NODE_LOWERLEG_R })
        if(boneTag == ConvertPedNode2BoneTag(node))
            return 0.085f;
    return 0.055f;
}

CCutsceneShadow::~CCutsceneShadow() {
    if(m_texture)
        RwTextureDestroy(m_texture);
}

bool CCutsceneShadow::Create(rw::Object *object, int size, bool blur, int intensity, bool gradient) {
    EffectCalls.Add("CCutsceneShadow::Create", size, 0.0f, ZERO_VECTOR, object);
    RpClump *clump = reinterpret_cast<RpClump *>(object);
    if(RwObjectGetType(object) != rpCLUMP || !IsClumpSkinned(clump) || size < 3 || size > 9)
        return false;
    const RpHAnimHierarchy *bones = GetAnimHierarchyFromSkinClump(clump);
    RwRaster *raster =
        bones ? RwRasterCreate(1 << size, 1 << size, 32, int32_t(rw::Raster::C8888) | int32_t(rw::Raster::TEXTURE))
              : nullptr;
    if(!raster)
        return false;
    m_texture = RwTextureCreate(raster);
    m_clump = clump;
    m_width = 1 << size;
    m_softness = blur ? 0.08f : 0.015f;
    m_strength = std::clamp(static_cast<float>(intensity) / 8.0f, 0.0f, 1.0f) * 1.6f;
    m_gradient = gradient;
    m_numBones = std::min(bones->numNodes, MAX_BONES);
    FindBoneParents(bones, m_parents, m_numBones);
    for(int i = 0; i < m_numBones; i++)
        m_radii[i] = findRadius(bones->nodeInfo[i].id);
    return true;
}

// From 0, outside, to 1.
static float coverAt(const CVector2D &point, const CVector2D &from, const CVector2D &to, float radius, float softness) {
    const CVector2D way = to - from, out = point - from;
    const float length = way.MagnitudeSqr();
    const float t = length > 0.0f ? std::clamp(DotProduct2D(way, out) / length, 0.0f, 1.0f) : 0.0f;
    return std::clamp((radius + softness - (out - way * t).Magnitude()) / (2.0f * softness), 0.0f, 1.0f);
}

void CCutsceneShadow::UpdateForCutscene() {
    static const float LOWEST_SUN = 0.35f, SOLE = 0.07f, HEIGHT = 2.0f; // sine of its height; m; m
    RpHAnimHierarchy *bones = m_texture ? GetAnimHierarchyFromSkinClump(m_clump) : nullptr;
    const RwMatrix *matrices = bones ? RpHAnimHierarchyGetMatrixArray(bones) : nullptr;
    if(!matrices)
        return;
    float ground = matrices[0].pos.z;
    for(int i = 1; i < m_numBones; i++)
        ground = std::min(ground, matrices[i].pos.z);
    ground -= SOLE;

    const CVector &sun = CTimeCycle::GetVectorToSun();
    const float slope = 1.0f / std::max(sun.z, LOWEST_SUN);
    CVector2D points[MAX_BONES], min(1e9f, 1e9f), max(-1e9f, -1e9f);
    for(int i = 0; i < m_numBones; i++) {
        const RwV3d &bone = matrices[i].pos;
        points[i] = CVector2D(bone.x - sun.x * slope * (bone.z - ground), bone.y - sun.y * slope * (bone.z - ground));
        const float around = m_radii[i] * 2.0f + m_softness;
        min = CVector2D(std::min(min.x, points[i].x - around), std::min(min.y, points[i].y - around));
        max = CVector2D(std::max(max.x, points[i].x + around), std::max(max.y, points[i].y + around));
    }
    const CVector2D half = (max - min) * 0.5f;
    m_area = { CVector(min.x + half.x, min.y + half.y, ground), 0.0f, half.y, half.x, 0.0f, 0.25f, 2.0f };

    uint8_t *pixels = RwRasterLock(RwTextureGetRaster(m_texture), 0, rw::Raster::LOCK_WRITE | rw::Raster::LOCK_NOFETCH);
    if(!pixels)
        return;
    const int stride = RwTextureGetRaster(m_texture)->stride;
    for(int y = 0; y < m_width; y++)
        for(int x = 0; x < m_width; x++) // black, and clear where nothing is
            std::fill_n(pixels + y * stride + x * 4, 4, uint8_t(0));
    const CVector2D pixel(2.0f * half.x / static_cast<float>(m_width), 2.0f * half.y / static_cast<float>(m_width));
    for(int i = 0; i < m_numBones; i++) {
        const CVector2D &from = points[i ? m_parents[i] : 0], &to = points[i];
        const float around = m_radii[i] + m_softness,
                    height = std::clamp((matrices[i].pos.z - ground) / HEIGHT, 0.0f, 1.0f);
        const float strength = 255.0f * std::min(m_strength * (m_gradient ? 1.0f - 0.45f * height : 1.0f), 1.0f);
        const auto clampPixel = [this](float at) { return std::clamp(static_cast<int>(at), 0, m_width - 1); };
        const int left = clampPixel((std::min(from.x, to.x) - around - min.x) / pixel.x);
        const int right = clampPixel((std::max(from.x, to.x) + around - min.x) / pixel.x);
        const int top = clampPixel((max.y - std::max(from.y, to.y) - around) / pixel.y); // the first row lies north
        const int bottom = clampPixel((max.y - std::min(from.y, to.y) + around) / pixel.y);
        for(int y = top; y <= bottom; y++)
            for(int x = left; x <= right; x++) {
                const CVector2D at(min.x + (static_cast<float>(x) + 0.5f) * pixel.x,
                                   max.y - (static_cast<float>(y) + 0.5f) * pixel.y);
                uint8_t &alpha = pixels[y * stride + x * 4 + 3];
                const float cover = strength * coverAt(at, from, to, m_radii[i], m_softness);
                alpha = std::max(alpha, static_cast<uint8_t>(cover));
            }
    }
    RwRasterUnlock(RwTextureGetRaster(m_texture));
}
