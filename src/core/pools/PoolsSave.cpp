// What saved games keep of the pools.

#include "core/files/SaveBuffer.h"
#include "core/math/CompressedMatrix.h"
#include "core/pools/Pools.h"
#include "core/world/World.h"
#include "modelinfo/BaseModelInfo.h"
#include "modelinfo/ModelIndices.h"
#include "modelinfo/ModelInfo.h"
#include "objects/Object.h"
#include "peds/population/Population.h"
#include "weapons/shots/ProjectileInfo.h"

namespace {

#pragma pack(push, 1)
// The head of an object's record; its entity flags follow.
struct SavedObject {
    int16_t model;
    int32_t handle;
    CCompressedMatrixNotAligned place;
    uint8_t zeros1[6];
    float uprootLimit;
    CCompressedMatrixNotAligned originalPlacement;
    uint8_t zeros2[6];
    eObjectCreator creator;
    uint8_t fullAmbientLighting;
    uint8_t isPickup, pickupIsEmpty, pickupInShop, pickupOutOfStock;
    uint8_t hasBeenHit;
    uint8_t useVehicleColours;
    uint16_t pickupValue;
    uint8_t juggleCount;
    uint8_t unused;
    float collisionDamageMultiplier;
    uint8_t collisionDamageEffect;
    uint8_t specialCollisionResponse;
    uint32_t endOfLifeTime;
};
#pragma pack(pop)

const uint32_t OBJECT_RECORD_SIZE = 88;
static_assert(sizeof(SavedObject) == OBJECT_RECORD_SIZE - 8);

void Save(CSaveWriter &writer, CObject &object) {
    SavedObject s = {};
    s.model = object.m_modelIndex;
    s.handle = CPools::GetObjectRef(&object);
    s.place.CompressFromFullMatrix(object.GetMatrix());
    s.uprootLimit = object.uprootLimit;
    s.originalPlacement.CompressFromFullMatrix(object.originalPlacement);
    s.creator = object.creatorKind;
    s.fullAmbientLighting = object.bFullAmbientLighting;
    s.isPickup = object.bIsPickup;
    s.pickupIsEmpty = object.bPickupIsEmpty;
    s.pickupInShop = object.bPickupInShop;
    s.pickupOutOfStock = object.bPickupOutOfStock;
    s.hasBeenHit = object.bHasBeenHit;
    s.useVehicleColours = object.bUseVehicleColours;
    s.pickupValue = object.pickupValue;
    s.juggleCount = object.juggleCount;
    s.collisionDamageMultiplier = object.collisionDamageMultiplier;
    s.collisionDamageEffect = object.collisionDamageEffect;
    s.specialCollisionResponse = object.specialCollisionResponse;
    s.endOfLifeTime = object.endOfLifeTime;
    writer.Write(s);
    object.SaveEntityFlags(writer);
}

bool IsObjectModel(int model) {
    const CBaseModelInfo *info = CModelInfo::GetModelInfo(model);
    return info && info->m_type != MITYPE_VEHICLE && info->m_type != MITYPE_PED;
}

// The map's own object steps back from the slot; one that was loaded before does not.
void FreeSlot(int slot) {
    const CPool<CObject> &pool = *CPools::ms_pObjectPool;
    CObject *object = slot >= 0 && slot < pool.GetSize() ? pool.GetSlot(slot) : nullptr;
    if(object && object->CanBeDeleted())
        CPopulation::ConvertToDummyObject(object);
}

bool IsPlaceGood(const CMatrix &matrix) { return CWorld::CanBePlace(matrix.pos); }

// The record is passed whatever it holds.
void Load(CSaveReader &reader) {
    const SavedObject s = reader.Get<SavedObject>();
    CMatrix place;
    s.place.DecompressIntoFullMatrix(place);
    CObject *object = nullptr;
    if(IsObjectModel(s.model) && IsPlaceGood(place)) {
        FreeSlot(s.handle >> 8);
        object = new(s.handle) CObject(s.model, false);
    }
    if(!object) {
        kx7_debug("[DBG]: object of model %d left out of the saved game\n", s.model);
        reader.Skip(OBJECT_RECORD_SIZE - sizeof(SavedObject));
        return;
    }
    object->GetMatrix() = place;
    s.originalPlacement.DecompressIntoFullMatrix(object->originalPlacement);
    if(!IsPlaceGood(object->originalPlacement))
        object->originalPlacement = place;
    object->uprootLimit = s.uprootLimit;
    object->creatorKind = OBJECT_CREATED_BY_MISSION; // no others are saved
    object->bFullAmbientLighting = s.fullAmbientLighting;
    object->bIsPickup = s.isPickup;
    object->bPickupIsEmpty = s.pickupIsEmpty;
    object->bPickupInShop = s.pickupInShop;
    object->bPickupOutOfStock = s.pickupOutOfStock;
    object->bHasBeenHit = s.hasBeenHit;
    object->bUseVehicleColours = s.useVehicleColours;
    object->pickupValue = s.pickupValue;
    object->juggleCount = s.juggleCount;
    object->collisionDamageMultiplier = s.collisionDamageMultiplier;
    object->collisionDamageEffect = s.collisionDamageEffect;
    object->specialCollisionResponse = s.specialCollisionResponse;
    object->endOfLifeTime = s.endOfLifeTime;
    object->LoadEntityFlags(reader);
    object->bHasCollided = false;
    CWorld::Add(object);
}

} // namespace

void CPools::SaveObjectPool(uint8_t *buffer, uint32_t *size) {
    CProjectileInfo::RemoveAllProjectiles();
    CObject::DeleteAllTempObjects();
    const auto forEachToSave = [](auto act) {
        for(CObject *object : *ms_pObjectPool) {
            if(object->creatorKind == OBJECT_CREATED_BY_MISSION)
                act(*object);
        }
    };
    int32_t count = 0;
    forEachToSave([&](const CObject &) { count++; });
    *size = sizeof(count) + OBJECT_RECORD_SIZE * count;

    CSaveWriter writer(buffer);
    writer.Write(count);
    forEachToSave([&](CObject &object) { Save(writer, object); });
    writer.Finish(*size);
}

void CPools::LoadObjectPool(uint8_t *buffer, uint32_t size) {
    CSaveReader reader(buffer, size);
    int32_t count = reader.Get<int32_t>();
    for(; count > 0 && reader.BytesLeft() >= OBJECT_RECORD_SIZE; count--)
        Load(reader);
    KX7_CHECK(count == 0);
    reader.Finish();
}

void CPools::MakeSureSlotInObjectPoolIsEmpty(int slot) {
    CObject *old = ms_pObjectPool->GetSlot(slot);
    if(!old)
        return;
    if(old->creatorKind == OBJECT_CREATED_TEMPORARY) {
        CWorld::RemoveAndDelete(old);
        return;
    }
    if(CProjectileInfo::RemoveIfThisIsAProjectile(old))
        return;
    // Others of these two kinds are plain objects. Cutscenes and spike strips keep pointers to theirs.
    if(!KX7_CHECK(old->creatorKind == OBJECT_CREATED_BY_GAME || old->creatorKind == OBJECT_CREATED_BY_MISSION))
        return;
    CObject *moved = new CObject(old->m_modelIndex, false);
    if(!moved)
        return;
    CWorld::Remove(old);
    memcpy(static_cast<void *>(moved), static_cast<const void *>(old), sizeof(CObject));
    moved->m_pFirstReference = nullptr; // those belong to the old one, and are cleared with it
    if(moved->m_pDamageEntity)
        moved->m_pDamageEntity->RegisterReference(&moved->m_pDamageEntity);
    if(moved->collidingEntity)
        moved->collidingEntity->RegisterReference(&moved->collidingEntity);

    // The new one has the engine object and the hold on the definition now.
    old->m_rwObject = nullptr;
    old->m_matrix.Detach();
    old->refModelIndex = MODEL_NONE;
    delete old;
    CWorld::Add(moved);
}
