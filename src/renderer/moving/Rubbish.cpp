#include "renderer/moving/Rubbish.h"

#include "core/camera/Camera.h"
#include "core/debug/CallRecord.h"
#include "core/game/GameInfo.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/world/World.h"
#include "core/world/ZoneCull.h"
#include "renderer/scene/EffectLight.h"
#include "renderer/scene/EffectStates.h"
#include "renderer/scene/RenderBuffer.h"
#include "renderer/sky/Weather.h"
#include "rw/RwHelper.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <cmath>

static const float RANGE = 28.0f; // m from the camera
static const float LIFT = 0.04f;

static struct Sheet {
    bool isUsed;
    CVector position, speed; // m, m a time step
    float ground;
    float heading, turn; // radians, and in a time step
    float size;
    CRGBA colour;
} sheets[CRubbish::MAX_SHEETS];
static bool isHidden;

static OwnChance chance(1);

static void drop(Sheet &sheet) {
    static const CRGBA colours[] = { CRGBA(215, 212, 200), CRGBA(190, 188, 180), CRGBA(120, 92, 50),
                                     CRGBA(96, 104, 50) };
    const float angle = chance(0.0f, TWOPI), distance = chance(0.5f, 0.95f) * RANGE;
    const CVector &camera = TheCamera.GetPosition();
    const CVector place(camera.x + distance * std::sin(angle), camera.y + distance * std::cos(angle), camera.z + 1.0f);
    bool found = false;
    const float ground = CWorld::FindGroundZFor3DCoord(place.x, place.y, place.z, &found);
    if(!found || ground < camera.z - RANGE || CCullZones::CurrentFlags_Camera & CULLZONE_ROOFED)
        return;
    const size_t kind = static_cast<size_t>(chance(0.0f, 3.99f));
    sheet = { true,
              CVector(place.x, place.y, ground + LIFT),
              ZERO_VECTOR,
              ground,
              chance(0.0f, TWOPI),
              0.0f,
              kind < 2 ? chance(0.08f, 0.14f) : chance(0.03f, 0.05f),
              colours[kind] };
}

// A push that lifts it, too.
static void blow(Sheet &sheet, const CVector &push) {
    sheet.speed += CVector(push.x, push.y, push.Magnitude2D() * chance(0.3f, 0.8f));
    sheet.turn = chance(-0.3f, 0.3f);
}

static void fly(Sheet &sheet) {
    static const float GRAVITY = 0.0012f, DRAG = 0.94f;
    const float step = CTimer::ms_fTimeStep;
    sheet.speed *= std::pow(DRAG, step);
    sheet.speed.z -= GRAVITY * step;
    sheet.position += sheet.speed * step;
    sheet.heading += sheet.turn * step;
    if(sheet.position.z <= sheet.ground + LIFT) {
        sheet.position.z = sheet.ground + LIFT;
        sheet.speed = ZERO_VECTOR;
        sheet.turn = 0.0f;
    }
}

void CRubbish::Update() {
    if(isHidden || CGameInfo::currArea != AREA_MAIN_MAP)
        return;
    // One in 1/30 s: each costs a look at the ground.
    for(uint32_t i = CTimer::GetEffectFrames(); i > 0; i--) {
        Sheet &next = sheets[(CTimer::GetEffectFrameNumber() - i) % MAX_SHEETS];
        if(!next.isUsed)
            drop(next);
        else if(chance(0.0f, 1.0f) < CWeather::WindClipped)
            blow(next, CVector(0.05f, 0.03f, 0.0f) * CWeather::Wind);
    }
    for(Sheet &sheet : sheets) {
        if((sheet.position - TheCamera.GetPosition()).MagnitudeSqr() > RANGE * RANGE)
            sheet.isUsed = false;
        if(sheet.isUsed && (sheet.speed.MagnitudeSqr() > 0.0f))
            fly(sheet);
    }
}

void CRubbish::StirUp(CVehicle *vehicle) {
    static const float REACH = 3.0f, SLOWEST = 0.1f; // m, m a time step
    EffectCalls.Add("CRubbish::StirUp", 0, 0.0f, ZERO_VECTOR, vehicle);
    const CVector &speed = vehicle->m_vecMoveSpeed;
    if(speed.MagnitudeSqr2D() < SLOWEST * SLOWEST ||
       (vehicle->GetPosition() - TheCamera.GetPosition()).MagnitudeSqr() > 4.0f * RANGE * RANGE)
        return;
    for(Sheet &sheet : sheets)
        if(sheet.isUsed && sheet.speed.MagnitudeSqr() == 0.0f &&
           (sheet.position - vehicle->GetPosition()).MagnitudeSqr() < REACH * REACH)
            blow(sheet, speed * 0.3f);
}

void CRubbish::SetVisibility(bool visible) {
    EffectCalls.Add("CRubbish::SetVisibility", visible);
    isHidden = !visible;
}

void CRubbish::Render() {
    if(isHidden || CGameInfo::currArea != AREA_MAIN_MAP)
        return;
    PushRendergroup("CRubbish::Render");
    const CEffectStates states(CEffectStates::BLEND_OVER);
    CEffectStates::SetTexture(nullptr);
    RenderBuffer::ClearRenderBuffer();
    for(const Sheet &sheet : sheets) {
        if(!sheet.isUsed)
            continue;
        const float c = std::cos(sheet.heading) * sheet.size, s = std::sin(sheet.heading) * sheet.size;
        const float lean = std::min((sheet.position.z - sheet.ground - LIFT) * 2.0f, 1.0f) * sheet.size;
        const CVector right(c, s, lean), up(-0.7f * s, 0.7f * c, -lean);
        const float distance = (sheet.position - TheCamera.GetPosition()).Magnitude();
        const uint8_t alpha = static_cast<uint8_t>(255.0f * std::clamp((RANGE - distance) / 8.0f, 0.0f, 1.0f));
        RenderBuffer::StoreQuad({ sheet.position - right + up, sheet.position + right + up, sheet.position + right - up,
                                  sheet.position - right - up },
                                LitByAir(CRGBA(sheet.colour.r, sheet.colour.g, sheet.colour.b, alpha)));
    }
    RenderBuffer::RenderStuffInBuffer();
    PopRendergroup();
}
