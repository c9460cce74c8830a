#include "modelinfo/WeaponModelInfo.h"

#include "fakerw/RwTypes.h"

#include <algorithm>

void CWeaponModelInfo::ConvertAnimFileIndex() {
    const auto numLoaded = std::count_if(m_atomics, m_atomics + MAX_MODEL_ATOMICS, [](RpAtomic *a) { return a; });
    m_animFile.ConvertToIndex(static_cast<int>(numLoaded));
}
