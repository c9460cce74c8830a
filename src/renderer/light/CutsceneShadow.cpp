#include "renderer/light/CutsceneShadow.h"

#include "core/debug/CallRecord.h"

bool CCutsceneShadow::Create(rw::Object *clump, int size, bool, int, bool) {
    EffectCalls.Add("CCutsceneShadow::Create", size, 0.0f, CVector(0, 0, 0), clump);
    return false;
}

void CCutsceneShadow::UpdateForCutscene() {}
