#pragma once

#include "core/math/Vector.h"

// The triangle that was last found under somebody. The next look at the ground tries it first.
struct CStoredCollPoly {
    CVector verts[3] = {};
    bool valid = false;
};
