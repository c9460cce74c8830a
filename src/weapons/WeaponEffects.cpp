#include "weapons/WeaponEffects.h"

#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "fakerw/Rw.h"
#include "peds/player/PlayerPed.h"
#include "renderer/hud/Sprite.h"
#include "renderer/scene/EffectStates.h"
#include "rw/RwHelper.h"
#include "rw/TxdStore.h"
#include "weapons/WeaponTraits.h"

CWeaponEffects gCrossHair;
static RwTexture *gpCrossHairTex;

void CWeaponEffects::Init() {
    gCrossHair = {};
    CTxdStore::PushCurrentTxd();
    CTxdStore::SetCurrentTxd(CTxdStore::FindTxdSlot("particle"));
    gpCrossHairTex = RwTextureRead("target256", "target256m");
    CTxdStore::PopCurrentTxd();
}

void CWeaponEffects::Shutdown() {
    if(gpCrossHairTex)
        RwTextureDestroy(gpCrossHairTex);
    gpCrossHairTex = nullptr;
}

void CWeaponEffects::MarkTarget(const CVector &position, uint8_t, uint8_t, uint8_t, uint8_t, float size) {
    gCrossHair.m_bActive = true;
    gCrossHair.m_vecPos = position;
    gCrossHair.m_fSize = size;
}

void CWeaponEffects::ClearCrossHair() { gCrossHair.m_bActive = false; }

void CWeaponEffects::Render() {
    CVector screen;
    float w, h;
    CPlayerPed *player = FindPlayerPed();
    if(!gCrossHair.m_bActive || !player || !gpCrossHairTex ||
       !CSprite::CalcScreenCoors(gCrossHair.m_vecPos, &screen, &w, &h, true))
        return;
    const float inner = GetWeaponTraits(player->GetWeapon()).ringSize;
    PushRendergroup("CWeaponEffects::Render");
    const CEffectStates states(CEffectStates::BLEND_OVER, false);
    CEffectStates::SetTexture(gpCrossHairTex);
    const auto draw = [&](float size, uint8_t r, uint8_t g, uint8_t b, float rotation) {
        CSprite::RenderOneXLUSprite_Rotate_Aspect(screen.x, screen.y, screen.z, w * size, h * size, r, g, b, 158,
                                                  1.0f / screen.z, rotation, gCrossHair.m_colour.a);
    };
    draw(gCrossHair.m_fSize, 255, 88, 100, gCrossHair.m_fRotation);
    draw(gCrossHair.m_fSize * inner, 107, 134, 247, TWOPI - gCrossHair.m_fRotation);
    PopRendergroup();
    gCrossHair.m_fRotation += 0.02f * CTimer::GetTunedFrames();
    if(gCrossHair.m_fRotation > TWOPI)
        gCrossHair.m_fRotation = 0.0f;
}
