#include "modelinfo/WeaponModelInfo.h"

#include "renderer/scene/VisibilityPlugins.h"

#include <algorithm>

void CWeaponModelInfo::SetAtomic(int i, RpAtomic *atomic) {
    CSimpleModelInfo::SetAtomic(i, atomic);
    CVisibilityPlugins::SetAtomicRenderCallback(atomic, CVisibilityPlugins::RenderWeaponCB);
}

void CWeaponModelInfo::ConvertAnimFileIndex() {
    const auto numLoaded = std::count_if(m_atomics, m_atomics + MAX_MODEL_ATOMICS, [](RpAtomic *a) { return a; });
    m_animFile.ConvertToIndex(static_cast<int>(numLoaded));
}
