#pragma once

#include "core/math/Vector.h"

// A flat sheet in the world: half its width and half its height lead from the middle to two edges.
struct GlassSheet {
    CVector middle, right, up;
};

// Pieces of broken glass that fall, tumble and are gone after a second or two. There are 400: a third pane in the same
// moment breaks into fewer.
class CShards {
public:
    static constexpr int MAX_SHARDS = 400;

    static void Init();
    static void Update();
    static void Render();

    // Breaks a sheet where it was hit. What hit it takes the nearest pieces along; the speed is in m a time step.
    static void Add(const GlassSheet &sheet, const CVector &hit, const CVector &speed);
    static int GetNumShards();
};
