#include "entities/Physical.h"

#include "collision/Collision.h"
#include "core/debug/Debug.h"
#include "core/world/World.h"

#include <algorithm>

CPhysical::~CPhysical() { RemoveFromMovingList(); }

// ---------------------------------------------------------------- the sectors

// Null for what is no body: the fault is reported, and it is filed nowhere.
static CPtrList *ListIn(CSector &sector, const CEntity &entity, bool isMiddle) {
    eSectorList main;
    switch(entity.m_entityType) {
    case ENTITY_TYPE_OBJECT: main = SECTORLIST_OBJECTS; break;
    case ENTITY_TYPE_PED: main = SECTORLIST_PEDS; break;
    case ENTITY_TYPE_VEHICLE: main = SECTORLIST_VEHICLES; break;
    default: KX7_CHECK(0); return nullptr;
    }
    return &sector.m_lists[isMiddle ? main : main + 1];
}

void CPhysical::Add() {
    CSectorWalk walk(GetBoundRect());
    while(CSector *sector = walk.Next())
        if(CPtrList *list = ListIn(*sector, *this, walk.IsMiddle()))
            m_entryInfoList.Enter(*list, sector, this);
}

void CPhysical::Remove() { m_entryInfoList.LeaveAll(); }

void CPhysical::RemoveAndAdd() {
    CEntryInfoNode *old = m_entryInfoList.first;
    CSectorWalk walk(GetBoundRect());
    while(CSector *sector = walk.Next()) {
        CPtrList *list = ListIn(*sector, *this, walk.IsMiddle());
        if(!list)
            return;
        if(old) {
            m_entryInfoList.Move(old, *list, sector);
            old = old->next;
        } else
            m_entryInfoList.Enter(*list, sector, this);
    }
    while(old) {
        CEntryInfoNode *next = old->next;
        m_entryInfoList.Leave(old);
        old = next;
    }
}

CRect CPhysical::GetBoundRect() {
    const CVector centre = GetBoundCentre();
    const float radius = GetBoundRadius();
    return CRect(centre.x - radius, centre.y - radius, centre.x + radius, centre.y + radius);
}

void CPhysical::AddToMovingList() {
    if(!bTreatAsStatic && !m_movingListNode)
        m_movingListNode = CWorld::ms_listMovingEntityPtrs.InsertItem(this);
}

void CPhysical::RemoveFromMovingList() {
    if(m_movingListNode)
        CWorld::ms_listMovingEntityPtrs.DeleteNode(m_movingListNode);
    m_movingListNode = nullptr;
}

// ---------------------------------------------------------------- what it touched

bool CPhysical::GetHasCollidedWith(const CEntity *entity) const {
    CEntity *const *end = m_collisionRecords + m_numCollisionRecords;
    return bKeepsCollisionRecords && std::find(m_collisionRecords, end, entity) != end;
}

void CPhysical::RemoveRefsToEntity(const CEntity *entity) {
    CEntity **end = std::remove(m_collisionRecords, m_collisionRecords + m_numCollisionRecords, entity);
    m_numCollisionRecords = static_cast<uint8_t>(end - m_collisionRecords);
}

void CPhysical::SetDamagedPieceRecord(uint16_t piece, float impulse, CEntity *entity, const CVector &normal) {
    m_damagedPiece = piece;
    m_fDamageImpulse = impulse;
    m_pDamageEntity = entity;
    m_vecDamageNormal = normal;
    if(entity)
        entity->RegisterReference(&m_pDamageEntity);
}

int CPhysical::ProcessEntityCollision(CEntity *entity, CColPoint *colPoints) {
    CColModel *model = GetColModel(), *otherModel = entity->GetColModel();
    if(!model || !otherModel)
        return 0;
    const int numContacts = CCollision::ProcessColModels(GetMatrix(), *model, entity->GetMatrix(), *otherModel,
                                                         colPoints, nullptr, nullptr);
    if(numContacts <= 0)
        return 0;
    AddCollisionRecord(entity);
    if(entity->IsPhysical())
        static_cast<CPhysical *>(entity)->AddCollisionRecord(this);
    if(entity->IsBuilding() || entity->bIsAtRest || entity->bTreatAsStatic)
        bTouchedStatic = true;
    return numContacts;
}
