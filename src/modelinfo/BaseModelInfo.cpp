/*
 * Keeps what model definitions share: name, collision, texture dictionary, effects and reference
 * counts. Living entities count through AddRef(), loaded engine objects through AddLoadedRefs().
 * Both hold the same texture dictionary, and the loaded ones also the animation block. The
 * counting calls pass over an index of -1.
 */
#include "modelinfo/BaseModelInfo.h"

#include "animation/AnimManager.h"
#include "collision/ColModel.h"
#include "modelinfo/2dEffect.h"
#include "modelinfo/ModelInfo.h"
#include "rw/TxdStore.h"

#include <cstring>

void CBaseModelInfo::SetName(const char *name) {
    // A name of 25 characters keeps its first 20, which leaves room for the end.
    const size_t length = strnlen(name, MAX_MODEL_NAME - 1);
    memcpy(m_name, name, length);
    m_name[length] = '\0';
    CModelInfo::ForgetNames();
}

// Does not delete the former model; DeleteCollisionModel() does that when it is owned.
void CBaseModelInfo::SetColModel(CColModel *model, bool owns) {
    m_colModel = model;
    m_ownsColModel = owns;
    CColModel::ms_numChanges++;
}

void CBaseModelInfo::DeleteCollisionModel() {
    if(m_ownsColModel)
        delete m_colModel;
    SetColModel(nullptr, false);
}

void CBaseModelInfo::Shutdown() {
    DeleteCollisionModel();
    DeleteRwObject();
    Init2dEffects();
    m_objectDataId = -1;
    // Cleared after DeleteRwObject(), because RemoveTexDictionaryRef() does nothing once the slot
    // is -1.
    m_txdSlot = -1;
}

// ---------------------------------------------------------------- references

void CBaseModelInfo::AddRef() {
    m_refCount++;
    AddTexDictionaryRef();
}

void CBaseModelInfo::RemoveRef() {
    m_refCount--;
    RemoveTexDictionaryRef();
}

void CBaseModelInfo::SetTexDictionary(const char *name) {
    int slot = CTxdStore::FindTxdSlot(name);
    if(slot == -1)
        slot = CTxdStore::AddTxdSlot(name);
    m_txdSlot = static_cast<int16_t>(slot);
}

void CBaseModelInfo::AddTexDictionaryRef() {
    if(m_txdSlot != -1)
        CTxdStore::AddRef(m_txdSlot);
}

void CBaseModelInfo::RemoveTexDictionaryRef() {
    if(m_txdSlot != -1)
        CTxdStore::RemoveRef(m_txdSlot);
}

void CBaseModelInfo::AddLoadedRefs() {
    AddTexDictionaryRef();
    if(GetAnimFileIndex() != -1)
        CAnimManager::AddAnimBlockRef(GetAnimFileIndex());
}

void CBaseModelInfo::RemoveLoadedRefs() {
    RemoveTexDictionaryRef();
    if(GetAnimFileIndex() != -1)
        CAnimManager::RemoveAnimBlockRef(GetAnimFileIndex());
}

// ---------------------------------------------------------------- effects

void CBaseModelInfo::Add2dEffect(C2dEffect *effect) {
    // Only the first effect sets the start; later ones just raise the count.
    if(m_num2dEffects == 0) {
        const C2dEffect *store = CModelInfo::ms_2dEffectStore.begin();
        if(!kx7_check(effect >= store, "item >= &store[0]", __FILE__, __LINE__, __func__) ||
           !kx7_check(effect < store + NUM_2D_EFFECTS, "item < &store[n]", __FILE__, __LINE__, __func__))
            return;
        m_first2dEffect = static_cast<int16_t>(effect - store);
    }
    m_num2dEffects++;
}

C2dEffect *CBaseModelInfo::Get2dEffect(int n) const {
    if(m_first2dEffect == -1)
        return nullptr;
    // With a start of 40, n = 2 gives item 42. The checks guard the bounds of the store, so the
    // caller keeps n below m_num2dEffects.
    const int index = m_first2dEffect + n;
    return KX7_CHECK(index >= 0) && kx7_check(index < NUM_2D_EFFECTS, "index < n", __FILE__, __LINE__, __func__)
               ? CModelInfo::ms_2dEffectStore.GetItem(index)
               : nullptr;
}
