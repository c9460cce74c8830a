#include "extras/scenes/EffectScenes.h"

#include "core/camera/Camera.h"
#include "core/debug/Debug.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "extras/debugmenu/debugmenu.h"
#include "extras/scenes/BeforeCamera.h"
#include "renderer/effects/3dMarkers.h"
#include "renderer/effects/BulletTraces.h"
#include "renderer/effects/MoneyMessages.h"
#include "renderer/effects/MotionBlurStreaks.h"
#include "renderer/effects/Particle.h"
#include "renderer/effects/Skidmarks.h"
#include "renderer/effects/SpecialFX.h"
#include "renderer/light/BrightLights.h"
#include "renderer/light/Coronas.h"
#include "renderer/light/Shadows.h"
#include "renderer/moving/Antennas.h"
#include "renderer/moving/Ropes.h"
#include "renderer/water/WaterCannons.h"

#include <cmath>

static bool showsEffects;
static CVector middle, forward, right; // where they stand: they must not follow the camera

static CVector onGround(float aside, float ahead) { return PutOnGround(middle + right * aside + forward * ahead); }

static void begin() {
    forward = GetViewOnMap();
    right = CrossProduct(forward, CVector(0.0f, 0.0f, 1.0f));
    middle = TheCamera.GetPosition() + forward * 9.0f;
}

void CEffectScenes::Init() {
    InitCauses();
    DebugMenuAddVarBool("Effects", "One effect of each kind ahead", &showsEffects, begin);
    DebugMenuAddVarBool("Effects", "Picture of a surveillance camera", &CSpecialFX::bVideoCam, nullptr);
    DebugMenuAddVarBool("Effects", "Picture of the camera in a lift", &CSpecialFX::bLiftCam, nullptr);
    DebugMenuAddCmd("Effects", "Lights and shadows in use", [] {
        kx7_debug("[DBG]: %d of %d coronas, %d of %d kept shadows on up to %d pieces of ground, %d of %d particles\n",
                  CCoronas::GetNumCoronas(), CCoronas::MAX_CORONAS, CShadows::GetNumKept(), CShadows::MAX_KEPT,
                  CShadows::GetMostPieces(), CParticle::GetNumParticles(), CParticle::MAX_PARTICLES);
    });
    DebugMenuAddCmd("Effects", "An officer on a rope ahead", [] {
        begin();
        CRopes::CreateRopeWithSwatComingDown(onGround(0.0f, 4.0f) + CVector(0.0f, 0.0f, 15.0f));
    });
}

void CEffectScenes::Process() {
    ProcessCauses();
    if(!showsEffects)
        return;
    const CVector up(0.0f, 0.0f, 1.0f), still(0.0f, 0.0f, 0.0f);
    const uint32_t time = Now();
    const float beat = TWOPI * static_cast<float>(time % 2000) / 2000.0f;

    C3dMarkers::PlaceMarkerSet(1, MARKERTYPE_CYLINDER, onGround(-4.0f, 2.0f), 1.5f, 252, 138, 242, 228, 2048, 0.1f, 0);
    C3dMarkers::PlaceMarker(2, MARKERTYPE_ARROW, onGround(-1.0f, 4.0f) + up * 1.5f, 0.8f, 252, 138, 242, 255, 1024,
                            0.2f, 1);
    const float way = static_cast<float>(time % 4000) / 4000.0f * 7.0f - 3.5f;
    const CVector wheel = onGround(way, -2.0f + std::sin(way));
    CSkidmarks::RegisterOne(3, wheel, right.x, right.y, SKIDMARK_NORMAL, nullptr);
    CParticle::AddParticle(PARTICLE_TYRE, wheel, still);

    if(time % 3000 < 40)
        CParticle::AddJetExplosion(onGround(4.0f, 6.0f) + up, 1.0f, 0.6f);
    CParticle::AddParticle(PARTICLE_ENGINE_SMOKE, onGround(4.0f, 2.0f), up * 0.03f);
    CParticle::AddParticle(PARTICLE_FLAME, onGround(2.5f, 2.0f), up * 0.02f);
    CParticle::AddParticle(PARTICLE_SPARK, onGround(1.5f, 1.0f) + up,
                           right * (0.05f * std::sin(beat * 7.0f)) + up * 0.05f);
    if(time % 500 < 40)
        CBulletTraces::AddTrace(onGround(-5.0f, 0.0f) + up, onGround(5.0f, 3.0f) + up * 2.0f);

    const CVector hand =
        onGround(0.5f, 0.0f) + up + right * std::sin(beat * 3.0f) + up * (0.5f * std::cos(beat * 3.0f));
    CMotionBlurStreaks::RegisterStreak(4, 200, 200, 220, hand, hand + up * 0.4f);
    const CVector nozzle = onGround(-6.0f, 8.0f) + up * 2.0f, spray = right * 0.8f + up * 0.5f;
    CWaterCannons::UpdateOne(6, &nozzle, &spray);
    if(time % 1000 < 40)
        CMoneyMessages::RegisterOne(onGround(1.0f, 6.0f) + up * 2.0f, "12", 255, 50, 0, 0.6f, 0.5f);
    const CVector post = onGround(-2.5f, 0.0f);
    for(uint8_t type = BRIGHTLIGHT_TRAFFIC_GREEN; type <= BRIGHTLIGHT_TRAFFIC_RED; type++)
        CBrightLights::RegisterOne(post + up * (1.0f + 0.3f * type), right, forward, up, type);
    CAntennas::RegisterOne(5, up, post + right * (0.6f + 0.3f * std::sin(beat)), 1.2f);
    CShadows::StoreShadowToBeRendered(SHADOWTYPE_DARK, gpShadowPedTex, &post, 0.6f, 0.0f, 0.0f, -0.6f, 150, 0, 0, 0,
                                      2.0f);
}
