#pragma once

#include "renderer/effects/GroundPieces.h"

namespace rw {
struct Clump;
struct Object;
struct Texture;
} // namespace rw

// The shadow of one actor: his own outline, limb by limb, as the sun throws it on the ground before him. It is painted
// anew for each frame into a small picture. When there can be none, Create answers false and the actor gets the plain
// shadow of a ped.
class CCutsceneShadow {
public:
    CCutsceneShadow() = default;
    ~CCutsceneShadow();
    CCutsceneShadow(const CCutsceneShadow &) = delete;

    bool IsInitialized() const { return m_texture; }

    // The picture is 2^size pixels wide. Blurred edges are as wide as a hand; the intensity goes up to 8; with a
    // gradient the shadow is weaker the higher above the ground its limb is.
    bool Create(rw::Object *clump, int size, bool blur, int intensity, bool gradient);
    void UpdateForCutscene(); // after the bones were brought up to date

    rw::Texture *GetTexture() const { return m_texture; }
    const GroundArea &GetArea() const { return m_area; }

private:
    static constexpr int MAX_BONES = 64;

    rw::Clump *m_clump = nullptr;
    rw::Texture *m_texture = nullptr;
    GroundArea m_area = {};
    int m_width = 0;
    float m_softness = 0.0f; // m
    float m_strength = 0.0f; // 0 to 1
    bool m_gradient = false;
    int m_numBones = 0;
    int m_parents[MAX_BONES] = {};
    float m_radii[MAX_BONES] = {}; // m: how thick the limb around each bone is
};
