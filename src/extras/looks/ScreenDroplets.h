#pragma once

#include "core/math/Vector.h"
#include "fakerw/RwTypes.h"

#include <cstdint>

class CParticleObject;

// Water on the lens: rain when the camera looks up, hydrants and splashes close to it. Each drop shows the picture
// behind it upside down; some run over the screen as the camera moves, and leave a trace. Without drops it costs
// nothing.
class ScreenDroplets {
public:
    static constexpr int MAX_DROPS = 2000;
    static const int MAX_MOVING = 700;

    struct ScreenDrop {
        float x, y;          // pixels
        float time;          // ms since it fell
        float size;          // 4 to 14
        float magnification; // 0 to 1; small drops show more
        float lifeTime;      // ms
        uint8_t r, g, b, a;
        bool active;
        bool fades; // gone at the end of its life

        void Fade();
    };
    struct ScreenDropMoving {
        ScreenDrop *drop; // null: the place is free
        float distance;   // since its last trace
    };

    static void Initialise();
    static void Clear();
    static void InitDraw();
    static void Shutdown();

    static void Process(); // once a frame
    static void Render();  // over the finished picture
    static void RegisterSplash(CParticleObject *emitter);

    static void FillScreen(int count);
    static void FillScreenMoving(float amount, bool isBlood);
    static ScreenDrop *NewDrop(float x, float y, float size, float lifeTime, bool fades, int r, int g, int b);
    static void SetMoving(ScreenDrop *drop);
    static void NewTrace(ScreenDropMoving *moving);
    static void MoveDrop(ScreenDropMoving *moving);
    static void ProcessMoving();
    static void Fade();
    static void ProcessCameraMovement();
    static void SprayDrops();

    static ScreenDrop ms_drops[MAX_DROPS];
    static ScreenDropMoving ms_dropsMoving[MAX_MOVING];
    static int32_t ms_numDrops;
    static int32_t ms_numDropsMoving;
    static int32_t ms_splashDuration; // -1: none
    static CParticleObject *ms_splashObject;
    static bool ms_enabled, ms_movingEnabled, ms_initialised;

    static CVector ms_camPosition, ms_camForward; // of the last frame
    static CVector ms_camMoveDelta;
    static float ms_camMoveDist;
    static CVector ms_screenMoveDelta; // left, up, into the picture
    static float ms_screenMoveDist;
    static float ms_camUpAngle; // degrees from straight up

private:
    static ScreenDrop *NewRandomDrop(float lifeTime, bool fades);
    static ScreenDrop *FindFree();
    static void Free(ScreenDrop &drop);
    static void AddToRenderList(const ScreenDrop *drop);
    static void DrawRenderList();
};
