#pragma once

#include "fakerw/Rw.h"

// The render states of see-through effects: no fog, no depth written, both sides seen. What was set before comes back
// at the end of the scope, but for the texture, its filter and its addressing.
class CEffectStates {
public:
    enum Blend {
        BLEND_OVER, // covers by its alpha
        BLEND_ADD   // light, scaled by its alpha
    };
    explicit CEffectStates(Blend blend, bool depthTest = true) {
        for(int i = 0; i < NUM_STATES; i++)
            RwRenderStateGet(states[i], &m_saved[i]);
        Set(rwSTATEZTEST, depthTest);
        Set(rwSTATEZWRITE, false);
        Set(rwSTATEVERTEXALPHA, true);
        Set(rwSTATEFOG, false);
        Set(rwSTATECULLMODE, rw::CULL_NONE);
        SetBlend(blend);
        Set(rwSTATETEXTUREFILTER, rw::Texture::LINEAR);
        Set(rwSTATETEXTUREADDRESS, rw::Texture::WRAP);
    }
    ~CEffectStates() {
        SetRaster(nullptr);
        for(int i = 0; i < NUM_STATES; i++)
            Set(states[i], m_saved[i]);
    }
    CEffectStates(const CEffectStates &) = delete;
    CEffectStates &operator=(const CEffectStates &) = delete;

    static void SetBlend(Blend blend) {
        Set(rwSTATESRCBLEND, rw::BLEND_SRCALPHA);
        Set(rwSTATEDESTBLEND, blend == BLEND_ADD ? rw::BLEND_ONE : rw::BLEND_INVSRCALPHA);
    }
    static void SetRaster(RwRaster *raster) { RwRenderStateSet(rwSTATETEXTURERASTER, raster); }
    static void SetTexture(RwTexture *texture) { SetRaster(texture ? RwTextureGetRaster(texture) : nullptr); }
    static void Set(RwRenderState state, uint32_t value) {
        RwRenderStateSet(state, reinterpret_cast<void *>(uintptr_t(value)));
    }

private:
    static const int NUM_STATES = 7;
    static constexpr RwRenderState states[NUM_STATES] = { rwSTATEZTEST,    rwSTATEZWRITE,   rwSTATEVERTEXALPHA,
                                                          rwSTATEFOG,      rwSTATECULLMODE, rwSTATESRCBLEND,
                                                          rwSTATEDESTBLEND };
    uint32_t m_saved[NUM_STATES];
};
