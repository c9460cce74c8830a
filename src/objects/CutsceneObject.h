#pragma once

#include "objects/Object.h"

class CCutsceneShadow;

// An animated actor or prop of a cutscene. The animation's root motion is its speed, unless it follows something.
class CCutsceneObject : public CObject {
public:
    CCutsceneShadow *shadow = nullptr; // characters only
    void *attachFrame = nullptr;       // what it follows: a frame, or with a parent a bone's matrix; null when free
    CEntity *attachParent = nullptr;   // whose skeleton the bone belongs to

    CCutsceneObject() {
        m_fMass = 1.0f;
        m_fTurnMass = 1.0f;
        creatorKind = OBJECT_CREATED_BY_CUTSCENE;
    }
};
