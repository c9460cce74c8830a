#pragma once

#include "core/math/Rect.h"
#include "entities/Placeable.h"

#include <cstdint>
#include <type_traits>

class CColModel;
class CSaveReader;
class CSaveWriter;
struct CReference;
namespace rw {
struct Clump;
struct Object;
} // namespace rw

enum eEntityType : uint32_t {
    ENTITY_TYPE_NOTHING,
    ENTITY_TYPE_BUILDING,
    ENTITY_TYPE_VEHICLE,
    ENTITY_TYPE_PED,
    ENTITY_TYPE_OBJECT,
    ENTITY_TYPE_DUMMY
};

// What moves the entity.
enum eEntityStatus : uint32_t {
    STATUS_PLAYER,
    STATUS_PLAYBACK,  // placed by a running replay
    STATUS_SIMPLE,    // a car on rails: no springs, no wheels
    STATUS_PHYSICS,   // driven by the car AI through pedals and wheel
    STATUS_ABANDONED, // also of everything that is no vehicle
    STATUS_WRECKED,
    STATUS_CLOSED,          // nobody gets in
    STATUS_PASSENGERS_ONLY, // a player gets in as a passenger
    STATUS_HELI,
    STATUS_PLANE,
    STATUS_REMOTE_CONTROLLED,
    STATUS_PLAYER_DISABLED, // the player sits in it and may not drive
    STATUS_NO_DRAG
};

const int AREA_EVERYWHERE = 13; // an entity with this area number belongs to the city and to every interior

// Everything that stands in the world: a place, a model, the engine object made from it, and the flags by which the
// world, the renderer and the scripts deal with it. Entities live in pools that are copied aside and back as bytes: no
// containers, strings or owning pointers, here or in any class below.
//
// A pointer to an entity that outlives the frame is registered with it, and becomes null when the entity goes.
class CEntity : public CPlaceable {
public:
    rw::Object *m_rwObject; // an atomic or a clump, made from the model; null without one

    // Save games hold both flag words as they lie here.
    union {
        uint32_t m_flags;
        struct {
            eEntityType m_entityType : 3;
            eEntityStatus m_entityStatus : 5;
            bool bRespondsToCollision : 1; // bit 8
            bool bCollisionPassDone : 1;
            bool bIsAtRest : 1;              // treated as static until something hits it
            bool bHadContact : 1;            // with friction, this frame
            bool bPointMassResponse : 1;     // a push never turns it
            bool bIsStuck : 1;               // others meet it like a wall, and it knocks objects loose
            bool bIsInSafePosition : 1;      // free of collisions; still set in the control pass: not processed yet
            bool bKeepsCollisionRecords : 1; // remembers what it touched
            bool bProcessControlAgain : 1;   // bit 16: waits for what it stands on, and has a second control pass
            bool bExplosionProof : 1;
            bool bIsVisible : 1;
            bool bHasCollided : 1;   // this frame
            bool bIsScorched : 1;    // burnt-out look
            bool bHasRadarBlip : 1;  // bit 21
            bool bIsBigBuilding : 1; // low detail, seen from afar; aeroplanes too
            bool bStreamBigBuilding : 1;
            bool bRenderDamaged : 1; // bit 24: shows the damaged atomics of its model
            bool bBulletProof : 1;
            bool bFireProof : 1;
            bool bCollisionProof : 1;
            bool bMeleeProof : 1;
            bool bOnlyDamagedByPlayer : 1;
            bool bBigBuildingExtra : 1;
            bool bRemoveFromWorld : 1; // bit 31: goes instead of being processed
        };
    };
    union {
        uint16_t m_flags2;
        struct {
            bool bTouchedStatic : 1; // this frame: a building or something at rest
            bool bBeingRendered : 1;
            bool bLivesInWater : 1; // boats and buoys: float at any height of the surface, are drawn with the water
            bool bIsSubway : 1;     // shown only while the camera is down there
            bool bDrawLast : 1;
            bool bHiddenFromWithin : 1; // the camera is in it: neither it nor the glare of its lamps is seen
            bool bDoNotRender : 1;
            bool bDistanceFade : 1;
            bool bScriptFlag : 1; // bit 8: a script command sets it
            bool bSpareFlag9 : 1;
            bool bOffscreen : 1;        // animations go on, skinning waits
            bool bTreatAsStatic : 1;    // immovable, and waits until the ground under it is loaded
            bool bOwnsEngineObject : 1; // a cloned part: no level of detail, and streaming leaves it alone
            bool bUnderwater : 1;
            bool bHasPreRenderEffects : 1;
            bool bKeptFlag15 : 1; // outlives construction and loading
        };
    };

    uint16_t m_scanCode; // of the last world query that came by
    uint16_t m_randomSeed;
    int16_t m_modelIndex; // -1 for none
    int8_t m_level;       // part of the map it belongs to, 0 for all
    uint8_t m_area;       // interior
    CReference *m_pFirstReference;

    // --- Entity.cpp
    CEntity();
    virtual ~CEntity();

    // --- Entity.cpp, EntityModel.cpp
    virtual void Add();    // into the sector lists
    virtual void Remove(); // out of them
    virtual void SetModelIndex(unsigned int id);
    virtual void SetModelIndexNoCreate(unsigned int id);
    virtual void CreateRwObject(); // leaves null while the model is not loaded
    virtual void DeleteRwObject();
    virtual CRect GetBoundRect();
    virtual void ProcessControl() {}
    virtual void ProcessCollision() {}
    virtual void ProcessShift() {}
    virtual void Teleport(CVector position) {}
    // Each frame before the entity is drawn: lamps, swaying trees, shadows of poles.
    virtual void PreRender(); // EntityEffects.cpp
    virtual void Render();
    virtual bool SetupLighting() { return false; }
    virtual void RemoveLighting(bool reset) {}
    virtual void FlagToDestroyWhenNextProcessed() {}

    bool IsBuilding() const { return m_entityType == ENTITY_TYPE_BUILDING; }
    bool IsVehicle() const { return m_entityType == ENTITY_TYPE_VEHICLE; }
    bool IsPed() const { return m_entityType == ENTITY_TYPE_PED; }
    bool IsObject() const { return m_entityType == ENTITY_TYPE_OBJECT; }
    bool IsDummy() const { return m_entityType == ENTITY_TYPE_DUMMY; }
    bool IsPhysical() const { return IsVehicle() || IsPed() || IsObject(); }

    // Id of its coronas, streaks and marks; each adds a number below 65,536.
    uint64_t GetEffectId() const;

    // --- Its model: Entity.cpp. Without a collision model an entity is a point.
    CColModel *GetColModel() const;
    CVector GetBoundCentre() const;
    float GetBoundRadius() const;
    float GetDistanceFromCentreOfMassToBaseOfModel() const;
    bool GetIsTouching(const CVector &centre, float radius) const;

    // --- Its engine object: EntityModel.cpp
    rw::Clump *GetClump() const;                                      // null, after a report, for anything else
    void AttachToRwObject(rw::Object *object);                        // takes it over, and its place
    void DetachFromRwObject();                                        // lets go of it
    void ShowWhereItIs() { GetMatrix().UpdateRW(), UpdateRwFrame(); } // after each move
    void UpdateRwFrame(); // the end of that: the matrix was written to the engine
    void UpdateLook();    // the same when only the picture moves
    void UpdateRpHAnim();
    void SetRwObjectAlpha(int alpha);

    // --- Looks: Entity.cpp, EntityEffects.cpp
    bool IsVisible() const { return m_rwObject && bIsVisible && GetIsOnScreen(); }
    bool GetIsOnScreen() const;
    bool IsVisibleComplex() { return m_rwObject && bIsVisible && GetIsOnScreenComplex(); }
    bool GetIsOnScreenComplex(); // box instead of sphere
    bool IsEntityOccluded() const;
    bool HasPreRenderEffects() const;
    void SetupBigBuilding();
    void ProcessLightsForEntity();                   // lamps of its model
    void AddSteamsFromGround(const CVector *offset); // emitters for good, as long as there are free ones
    void ModifyMatrixForTreeInWind();
    void PreRenderForGlassWindow(); // the glass code draws it, after the solid world
    void ModifyMatrixForBannerInWind();

    // --- References to this entity: EntityReferences.cpp. `pref` is the variable that points, or is about to point,
    // here.
    void RegisterReference(CEntity **pref);
    void CleanUpOldReference(CEntity **pref);
    void ResolveReferences();
    void PruneReferences();

    // --- Saved games: Entity.cpp
    void SaveEntityFlags(CSaveWriter &writer) const;
    void LoadEntityFlags(CSaveReader &reader);
};

static_assert(sizeof(CEntity::m_flags) == 4 && sizeof(CEntity::m_flags2) == 2);

extern int gBuildings; // with an engine object

// Whether a pointer of unknown age names an entity that is in the world.
bool IsEntityPointerValid(CEntity *entity);

// The entity as what it may be, or null: if(CPed *ped = As<CPed>(entity)). Null stays null.
template <class T, class Entity>
auto As(Entity *entity) {
    using Result = std::conditional_t<std::is_const_v<Entity>, const T, T>;
    return entity && T::IsKindOf(*entity) ? static_cast<Result *>(entity) : nullptr;
}

// Points a variable that outlives the frame at another entity, or at none.
template <class T>
void SetReference(T *&pointer, std::type_identity_t<T> *entity) {
    if(pointer == entity)
        return;
    if(pointer)
        pointer->CleanUpOldReference(reinterpret_cast<CEntity **>(&pointer));
    pointer = entity;
    if(entity)
        entity->RegisterReference(reinterpret_cast<CEntity **>(&pointer));
}
