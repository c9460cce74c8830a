#include "core/pools/References.h"
#include "entities/Entity.h"

void CEntity::RegisterReference(CEntity **pref) {
    if(IsBuilding())
        return; // stays as long as the game runs
    for(const CReference *ref = m_pFirstReference; ref; ref = ref->next)
        if(ref->pentity == pref)
            return;

    // Without a node the variable would point at whatever takes the entity's place later, so first look for nodes of
    // variables that have moved on.
    if(!CReferences::pEmptyList)
        CReferences::PruneAllReferencesInWorld();
    CReference *ref = CReferences::pEmptyList;
    if(!ref)
        return;
    CReferences::pEmptyList = ref->next;
    ref->pentity = pref;
    ref->next = m_pFirstReference;
    m_pFirstReference = ref;
}

// Gives the node that `link` points at back to the free ones.
static void FreeNode(CReference **link) {
    CReference *ref = *link;
    *link = ref->next;
    ref->next = CReferences::pEmptyList;
    CReferences::pEmptyList = ref;
}

void CEntity::CleanUpOldReference(CEntity **pref) {
    for(CReference **link = &m_pFirstReference; *link; link = &(*link)->next)
        if((*link)->pentity == pref) {
            FreeNode(link);
            return;
        }
}

void CEntity::ResolveReferences() {
    CReference **end = &m_pFirstReference;
    for(; *end; end = &(*end)->next)
        if(*(*end)->pentity == this)
            *(*end)->pentity = nullptr;
    *end = CReferences::pEmptyList;
    CReferences::pEmptyList = m_pFirstReference;
    m_pFirstReference = nullptr;
}

void CEntity::PruneReferences() {
    for(CReference **link = &m_pFirstReference; *link;)
        if(*(*link)->pentity == this)
            link = &(*link)->next;
        else
            FreeNode(link);
}
