#include "audio/AudioScriptObject.h"

#include "core/pools/Pools.h"

void *cAudioScriptObject::operator new(size_t size) noexcept { return CPools::ms_pAudioScriptObjectPool->New(size); }
void cAudioScriptObject::operator delete(void *object, size_t) { CPools::ms_pAudioScriptObjectPool->Delete(object); }
