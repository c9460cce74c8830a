/*
 * Keeps each kind of model definition in a store of fixed size, with one table that leads from an
 * id to the definition whatever its kind. Adding a model takes a slot in the store of its kind and
 * enters the slot's address in the table. Lookups by id read that table; lookups by name walk hash
 * chains that are built again at the first question after a change. Initialise() has to run before
 * the definitions are read, because it empties the stores and the table and then adds the built-in
 * models. ShutDown() lets the definitions release what they hold before their slots are given up.
 */
#include "modelinfo/ModelInfo.h"

#include "collision/TempColModels.h"
#include "fakerw/Rw.h"
#include "modelinfo/2dEffect.h"
#include "modelinfo/ClumpModelInfo.h"
#include "modelinfo/ModelIndices.h"
#include "modelinfo/PedModelInfo.h"
#include "modelinfo/TimeModelInfo.h"
#include "modelinfo/VehicleModelInfo.h"
#include "modelinfo/WeaponModelInfo.h"

#include <algorithm>
#include <array>

#include <strings.h>

CBaseModelInfo *CModelInfo::ms_modelInfoPtrs[NUM_MODELS];
CStore<CSimpleModelInfo, 3885> CModelInfo::ms_simpleModelStore;
CStore<CTimeModelInfo, 385> CModelInfo::ms_timeModelStore;
CStore<CWeaponModelInfo, 37> CModelInfo::ms_weaponModelStore;
CStore<CClumpModelInfo, 5> CModelInfo::ms_clumpModelStore;
CStore<CPedModelInfo, 130> CModelInfo::ms_pedModelStore;
CStore<CVehicleModelInfo, 110> CModelInfo::ms_vehicleModelStore;
CStore<C2dEffect, NUM_2D_EFFECTS> CModelInfo::ms_2dEffectStore;
// False from the start, so the first lookup by name builds the chains.
bool CModelInfo::ms_namesAreKnown;

// ---------------------------------------------------------------- life cycle

// What comes off cars and people has no line in the data files.
static void AddBuiltInModels() {
    // The order is that of the ids: the first entry goes to MODEL_CAR_DOOR, the eighth to
    // MODEL_CAR_DOOR + 7. Moving an entry gives two models the wrong collision.
    CColModel *const colModels[] = {
        &CTempColModels::ms_colModelDoor1,     &CTempColModels::ms_colModelBumper1,
        &CTempColModels::ms_colModelPanel1,    &CTempColModels::ms_colModelBonnet1,
        &CTempColModels::ms_colModelBoot1,     &CTempColModels::ms_colModelWheel1,
        &CTempColModels::ms_colModelBodyPart1, &CTempColModels::ms_colModelBodyPart2,
    };
    int id = MODEL_CAR_DOOR;
    for(CColModel *colModel : colModels) {
        CSimpleModelInfo *info = CModelInfo::AddSimpleModel(id++);
        info->SetColModel(colModel, false);
        info->SetTexDictionary("generic");
        info->m_numAtomics = 1;
        info->m_lodDistances[0] = 80.0f;
    }
}

// The chains hold ids whose table entries are read without a null test, so they must be forgotten
// together with the table.
static void ForgetModels() {
    std::fill(std::begin(CModelInfo::ms_modelInfoPtrs), std::end(CModelInfo::ms_modelInfoPtrs), nullptr);
    CModelInfo::ForgetNames();
}

void CModelInfo::Initialise() {
    kx7_debug("[DBG]: sizeof SimpleModelStore %d\n", static_cast<int>(sizeof(ms_simpleModelStore)));
    kx7_debug("[DBG]: sizeof TimeModelStore %d\n", static_cast<int>(sizeof(ms_timeModelStore)));
    kx7_debug("[DBG]: sizeof WeaponModelStore %d\n", static_cast<int>(sizeof(ms_weaponModelStore)));
    kx7_debug("[DBG]: sizeof ClumpModelStore %d\n", static_cast<int>(sizeof(ms_clumpModelStore)));
    kx7_debug("[DBG]: sizeof VehicleModelStore %d\n", static_cast<int>(sizeof(ms_vehicleModelStore)));
    kx7_debug("[DBG]: sizeof PedModelStore %d\n", static_cast<int>(sizeof(ms_pedModelStore)));
    kx7_debug("[DBG]: sizeof 2deffectsModelStore %d\n", static_cast<int>(sizeof(ms_2dEffectStore)));

    // The table is emptied along with the stores. A pointer left in it could make AddModel() take
    // an old slot for a known model instead of asking for a new one.
    ForgetModels();
    ms_simpleModelStore.Clear();
    ms_timeModelStore.Clear();
    ms_weaponModelStore.Clear();
    ms_clumpModelStore.Clear();
    ms_pedModelStore.Clear();
    ms_vehicleModelStore.Clear();
    ms_2dEffectStore.Clear();
    AddBuiltInModels();
}

// Shutdown() has to come before Clear(), which gives up the very entries that the loop walks over.
template <class Store>
static void ShutDownStore(Store &store) {
    for(auto &info : store)
        info.Shutdown();
    store.Clear();
}

// Takes the pointer by reference and nulls it, so that a second call on the same effect does
// nothing.
static void DestroyTexture(RwTexture *&texture) {
    if(texture)
        RwTextureDestroy(texture);
    texture = nullptr;
}

// The type is tested first because only an effect of type EFFECT_LIGHT has its `light` part read
// here. The textures go before the store is cleared, while their pointers can still be reached.
static void ClearEffects() {
    for(C2dEffect &effect : CModelInfo::ms_2dEffectStore)
        if(effect.type == EFFECT_LIGHT) {
            DestroyTexture(effect.light.corona);
            DestroyTexture(effect.light.shadow);
        }
    CModelInfo::ms_2dEffectStore.Clear();
}

// Until ForgetModels() at the end the table still points into stores that are already cleared, so
// nothing added between these steps may look a model up by id.
void CModelInfo::ShutDown() {
    ShutDownStore(ms_simpleModelStore);
    ShutDownStore(ms_timeModelStore);
    ShutDownStore(ms_weaponModelStore);
    ShutDownStore(ms_clumpModelStore);
    ShutDownStore(ms_vehicleModelStore);
    ShutDownStore(ms_pedModelStore);
    ClearEffects();
    ForgetModels();
}

// ---------------------------------------------------------------- adding

void CModelInfo::SetModelInfo(int id, CBaseModelInfo *info) {
    if(!KX7_CHECK(IsModelId(id)))
        return;
    ms_modelInfoPtrs[id] = info;
    // The chains do not know the new entry yet; the next lookup by name builds them again.
    ForgetNames();
}

// A model that is defined once more keeps its place, and with it its collision. Its effects are read again.
template <class Store>
static auto AddModel(Store &store, int id) {
    // The cast comes before the kind is known, and the address then decides: only a pointer into
    // this very store counts as known. If an id was a simple model and is now added as a time
    // model, its old pointer lies outside the time store, so a new slot is taken and the id leads
    // there from now on. The old slot stays occupied until its store is cleared.
    auto *info = static_cast<decltype(store.begin())>(CModelInfo::GetModelInfo(id));
    const bool isKnown = info && info >= store.begin() && info < store.end();
    if(isKnown)
        info->Init2dEffects();
    else
        info = KX7_CHECK(IsModelId(id)) ? store.Alloc() : nullptr;
    // For a known model this writes the same pointer again, but it also forgets the names, which
    // matters when the new definition brings another name.
    if(info)
        CModelInfo::SetModelInfo(id, info);
    return info;
}

CSimpleModelInfo *CModelInfo::AddSimpleModel(int id) { return AddModel(ms_simpleModelStore, id); }
CTimeModelInfo *CModelInfo::AddTimeModel(int id) { return AddModel(ms_timeModelStore, id); }
CWeaponModelInfo *CModelInfo::AddWeaponModel(int id) { return AddModel(ms_weaponModelStore, id); }
CClumpModelInfo *CModelInfo::AddClumpModel(int id) { return AddModel(ms_clumpModelStore, id); }
CPedModelInfo *CModelInfo::AddPedModel(int id) { return AddModel(ms_pedModelStore, id); }
CVehicleModelInfo *CModelInfo::AddVehicleModel(int id) { return AddModel(ms_vehicleModelStore, id); }

// ---------------------------------------------------------------- finding by name

namespace {

const int NUM_BUCKETS = 8192; // a power of two above the number of ids, so that most names stand alone

// Ids by name: the first of a bucket, and from each id the next; ascending. -1 ends them.
int16_t buckets[NUM_BUCKETS];
// Holds a value only for ids that the last FillBuckets() found in the table. Others may keep old
// numbers, but no chain leads to them.
int16_t nextInBucket[NUM_MODELS];

// An FNV-1a hash over the name in capitals. FindModel() compares without regard to case, so names
// that differ only in case must fall into the same bucket.
int BucketOf(const char *name) {
    uint32_t hash = 2166136261u;
    for(; *name; name++) {
        const char letter = *name >= 'a' && *name <= 'z' ? *name - 'a' + 'A' : *name;
        hash = (hash ^ static_cast<uint8_t>(letter)) * 16777619u;
    }
    // The shift binds before the xor: the upper half is mixed into the lower one, since the
    // remainder by 8192 keeps just the lowest 13 bits.
    return (hash ^ hash >> 16) % NUM_BUCKETS;
}

void FillBuckets() {
    std::fill(std::begin(buckets), std::end(buckets), -1);
    // Runs downwards because each id is put at the head of its chain. With ids 5 and 9 in one
    // bucket, 9 goes in first and is followed by -1, then 5 goes in before it, and the chain reads
    // 5, 9, -1.
    for(int id = NUM_MODELS - 1; id >= 0; id--)
        if(const CBaseModelInfo *info = CModelInfo::ms_modelInfoPtrs[id]) {
            int16_t &bucket = buckets[BucketOf(info->GetName())];
            nextInBucket[id] = bucket;
            bucket = static_cast<int16_t>(id);
        }
}

} // namespace

// Both ends of the range belong to it. Of several models with the same name the lowest id in the
// range wins, because the chains ascend.
int CModelInfo::FindModel(const char *name, int first, int last) {
    if(last < first)
        return -1;
    // Names change while definitions are read, and are asked for afterwards.
    if(!ms_namesAreKnown)
        FillBuckets();
    ms_namesAreKnown = true;
    // In a chain of 5, 9 and 30, asked for 6 to 20, id 5 is passed over, 9 is compared and 30 ends
    // the walk. The names still have to be compared, as different ones can share a bucket.
    for(int id = buckets[BucketOf(name)]; id >= 0 && id <= last; id = nextInBucket[id])
        if(id >= first && strcasecmp(ms_modelInfoPtrs[id]->GetName(), name) == 0)
            return id;
    return -1;
}

CBaseModelInfo *CModelInfo::GetModelInfo(const char *name, int *id) {
    const int found = FindModel(name, 0, NUM_MODELS - 1);
    // Without a match the caller's number stays as it was, so the returned null is what tells of
    // the failure.
    if(id && found >= 0)
        *id = found;
    return GetModelInfo(found);
}

CBaseModelInfo *CModelInfo::GetModelInfo(const char *name, int first, int last) {
    return GetModelInfo(FindModel(name, first, last));
}

// ---------------------------------------------------------------- kinds

static bool IsVehicleOfKind(int id, eVehicleKind kind) {
    const CBaseModelInfo *info = CModelInfo::GetModelInfo(id);
    // The type has to be tested before the cast, since m_vehicleKind exists only in vehicles.
    return info && info->m_type == MITYPE_VEHICLE &&
           static_cast<const CVehicleModelInfo *>(info)->m_vehicleKind == kind;
}

bool CModelInfo::IsVehicleModel(int id) {
    const CBaseModelInfo *model = GetModelInfo(id);
    return model && model->m_type == MITYPE_VEHICLE;
}

bool CModelInfo::IsBoatModel(int id) { return IsVehicleOfKind(id, VEHICLE_KIND_BOAT); }
bool CModelInfo::IsBikeModel(int id) { return IsVehicleOfKind(id, VEHICLE_KIND_BIKE); }
bool CModelInfo::IsCarModel(int id) { return IsVehicleOfKind(id, VEHICLE_KIND_CAR); }
bool CModelInfo::IsHeliModel(int id) { return IsVehicleOfKind(id, VEHICLE_KIND_HELI); }
bool CModelInfo::IsPlaneModel(int id) { return IsVehicleOfKind(id, VEHICLE_KIND_PLANE); }

bool CModelInfo::IsCraneModel(int id) {
    return IsModel(id, MODELID_CRANE_1, MODELID_CRANE_2, MODELID_CRANE_3, MODELID_CRANE_4, MODELID_CRANE_5,
                   MODELID_CRANE_6);
}

void CModelInfo::ReInit2dEffects() {
    // The store is emptied before the models start anew, so that their fresh state belongs to a
    // store without old entries.
    ClearEffects();
    for(CBaseModelInfo *info : ms_modelInfoPtrs)
        if(info)
            info->Init2dEffects();
}
