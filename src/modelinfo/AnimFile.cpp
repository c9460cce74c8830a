/*
 * Keeps an animation file's name as its own copy until it can be exchanged for a block index.
 */
#include "modelinfo/AnimFile.h"

#include "animation/AnimManager.h"
#include "core/debug/Debug.h"

#include <cstdlib>
#include <cstring>

#include <strings.h>

void CAnimFile::ForgetName() {
    free(m_name);
    m_name = nullptr;
}

void CAnimFile::SetName(const char *name) {
    // Case does not matter, and an earlier name stays.
    if(strcasecmp(name, "null") == 0)
        return;
    ForgetName();
    m_name = strdup(name);
}

void CAnimFile::ConvertToIndex(int numLoaded) {
    // A repeated call ends here, as the name is gone, so references are not added twice.
    if(!m_name)
        return;
    m_index = CAnimManager::GetAnimationBlockIndex(m_name);
    if(m_index == -1)
        kx7_debug("[DBG]: There is no animation file %s\n", m_name);
    ForgetName();
    for(int i = 0; i < numLoaded && m_index != -1; i++)
        CAnimManager::AddAnimBlockRef(m_index);
}
