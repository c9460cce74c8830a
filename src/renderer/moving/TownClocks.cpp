#include "core/camera/Camera.h"
#include "core/game/Clock.h"
#include "core/math/General.h"
#include "core/pools/Pools.h"
#include "entities/Building.h"
#include "modelinfo/ModelInfo.h"
#include "renderer/moving/MovingThings.h"
#include "renderer/scene/EffectLight.h"
#include "renderer/scene/EffectStates.h"
#include "renderer/scene/RenderBuffer.h"

#include <cmath>

static const int MAX_DIALS = 8;
static const CBuilding *dials[MAX_DIALS];
static int numDials;

void CTownClocks::Init() {
    numDials = 0;
    int model = -1;
    if(!CModelInfo::GetModelInfo("clockdial", &model))
        return;
    for(const CBuilding *building : *CPools::ms_pBuildingPool)
        if(building->m_modelIndex == model && numDials < MAX_DIALS)
            dials[numDials++] = building;
}

// `turn` is the part of a round that it has made since twelve.
static void storeHand(const CMatrix &dial, float turn, float length, float halfWidth, const CRGBA &colour) {
    const float BEHIND = 0.25f; // m that it reaches over the axis
    const float angle = turn * TWOPI;
    const CVector out = dial.right * std::sin(angle) + dial.up * std::cos(angle);
    const CVector side = (dial.right * std::cos(angle) - dial.up * std::sin(angle)) * halfWidth;
    const CVector tip = dial.pos + out * length, end = dial.pos - out * BEHIND;
    RenderBuffer::StoreQuad({ tip - side, tip + side, end + side, end - side }, colour);
}

void CTownClocks::Render() {
    const float RANGE = 400.0f; // m; further away a hand is thinner than a pixel
    const float minutes =
        static_cast<float>(CClock::ms_nGameClockMinutes) + static_cast<float>(CClock::ms_nGameClockSeconds) / 60.0f;
    const float hours = static_cast<float>(CClock::ms_nGameClockHours % 12) + minutes / 60.0f;
    for(int i = 0; i < numDials; i++) {
        const CMatrix &dial = dials[i]->GetMatrix();
        const CVector way = TheCamera.GetPosition() - dial.pos;
        if(DotProduct(way, dial.forward) > 0.0f || way.MagnitudeSqr() > RANGE * RANGE ||
           !TheCamera.IsSphereVisible(dial.pos, 2.0f))
            continue;
        const CEffectStates states(CEffectStates::BLEND_OVER);
        CEffectStates::SetTexture(nullptr);
        RenderBuffer::ClearRenderBuffer();
        const CRGBA iron = LitByAir(CRGBA(26, 26, 28));
        storeHand(dial, hours / 12.0f, 0.95f, 0.11f, iron);
        storeHand(dial, minutes / 60.0f, 1.45f, 0.07f, iron);
        RenderBuffer::RenderStuffInBuffer();
    }
}
