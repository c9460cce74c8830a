#pragma once

#include "core/math/Vector.h"

class CEntity;
class CVehicle;

// Window panes. They are drawn after the solid world, since one looks through them, until something breaks them; a
// broken pane is neither seen nor felt any more, and its shards fall. One that was hit and held shows cracks.
class CGlass {
public:
    static constexpr int MAX_CRACKED = 16; // the oldest look whole again

    static void Init();
    static void Update();

    // Before the pane would be drawn: its turn comes in Render. The caller hides it for now.
    static void AskForObjectToBeRenderedInGlass(CEntity *pane);
    static void Render(); // after the solid world; shows the panes again, so that they are asked for in the next frame

    static bool IsGlass(const CEntity *entity);
    static bool IsBroken(const CEntity *pane);

    // Whoever hits it has decided that it gives way ...
    static void WindowRespondsToCollision(CEntity *pane, float impulse, CVector speed, CVector point, bool explosion);
    static void WindowRespondsToExplosion(CEntity *pane, CVector position);
    static void WindowRespondsToSoftCollision(CEntity *pane, float impulse); // ... or that it holds
    static void WasGlassHitByBullet(CEntity *entity, CVector point);         // any entity: only glass minds
    static void BreakGlassPhysically(CVector position, float radius);        // every pane around
    static void CarWindscreenShatters(CVehicle *vehicle, bool keepsShape);

    static int GetNumCracked();
    static bool HasGlassBeenShatteredAtCoors(float x, float y, float z); // lately, within a few metres
};
