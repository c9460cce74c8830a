// Taken out of one place and set down in another, fixed to something that moves, or gone with the next frame.

#include "animation/AnimManager.h"
#include "core/camera/Camera.h"
#include "core/math/General.h"
#include "core/world/World.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>

void CPed::Teleport(CVector position) {
    CWorld::Remove(this);
    SetPosition(position);
    bIsStanding = false;
    m_vecOffsetSeek = CVector2D(0.0f, 0.0f);
    m_numCollisionRecords = 0;
    SetDamagedPieceRecord(0, 0.0f, nullptr, m_vecDamageNormal);
    CWorld::Add(this);
}

// ---------------------------------------------------------------- a gunner on a vehicle

void CPed::AttachPedToEntity(CEntity *entity, CVector offset, uint16_t type, float rotStep, eWeaponType weapon) {
    const uint32_t AMMO = 30000;
    if(!entity || m_bInVehicle)
        return;
    SetReference(m_attachedTo, entity);
    m_vecAttachOffset = offset;
    m_attachType = type;
    m_attachRotStep = rotStep;
    if(IsPlayer()) {
        bRespondsToCollision = false;
        m_nObjective = m_nPrevObjective = OBJECTIVE_NONE;
    } else if(entity->IsVehicle())
        SetReference(m_pCollidingEntity, entity);
    SetStoredState();
    SetPedState(PED_IDLE);
    CAnimManager::BlendAnimation(GetClump(), m_animGroup, ANIM_IDLE_STANCE, 1000.0f);
    if(m_storedWeapon == WEAPONTYPE_NONE) {
        const int place = GetWeaponSlot(weapon);
        const CWeapon own = place < 0 ? CWeapon() : GetWeapon(place);
        m_storedWeapon = GetWeapon().m_eWeaponType;
        m_attachWepType = own.m_eWeaponType;
        m_attachWepAmmo = static_cast<uint32_t>(std::max(own.m_nAmmoTotal, 0));
    }
    const int slot = GiveWeapon(weapon, AMMO);
    if(!IsPlayer())
        SetCurrentWeapon(slot);
    else if(slot >= 0) {
        CPlayerPed &player = *static_cast<CPlayerPed *>(this);
        player.m_nSelectedWepSlot = static_cast<int8_t>(slot);
        player.MakeChangesForNewWeapon(weapon);
        TheCamera.SetNewPlayerWeaponMode(MODE_HELICANNON, 0, 0);
        SetPedState(PED_SNIPER_MODE);
    }
    PositionAttachedPed();
}

void CPed::PositionAttachedPed() {
    static const float sides[] = { 0.0f, HALFPI, PI, -HALFPI };
    if(!m_attachedTo)
        return;
    const CMatrix &base = m_attachedTo->GetMatrix();
    const float baseHeading = m_attachedTo->GetHeading();
    float heading = m_fRotationCur;
    if(!IsPlayer()) { // he turns no further than the mounting of his gun
        const float ahead = baseHeading + sides[m_attachType & 3];
        const float turn = CGeneral::LimitRadianAngle(heading - ahead);
        heading = CGeneral::LimitRadianAngle(ahead + std::clamp(turn, -m_attachRotStep, m_attachRotStep));
        m_fRotationCur = heading;
    }
    CMatrix turned;
    turned.SetRotateZ(heading - baseHeading);
    CMatrix matrix = base * turned;
    matrix.pos = base * m_vecAttachOffset;
    m_matrix.right = matrix.right;
    m_matrix.forward = matrix.forward;
    m_matrix.up = matrix.up;
    m_matrix.pos = matrix.pos;
    if(m_attachedTo->IsVehicle() || m_attachedTo->IsObject()) {
        m_vecMoveSpeed = static_cast<CPhysical *>(m_attachedTo)->m_vecMoveSpeed;
        m_vecTurnSpeed = static_cast<CPhysical *>(m_attachedTo)->m_vecTurnSpeed;
    }
}

void CPed::DettachPedFromEntity() {
    CEntity *entity = m_attachedTo;
    SetReference(m_attachedTo, nullptr);
    if(!entity || m_nPedState == PED_DEAD)
        return;
    if(m_nPedState == PED_DIE) { // he falls off
        const float PUSH = 4.0f;
        SetReference(m_pCollidingEntity, entity);
        const CVector &forward = entity->GetForward();
        ApplyMoveForce(-PUSH * forward.x, -PUSH * forward.y, PUSH - PUSH * forward.z);
        bIsStanding = false;
        return;
    }
    RestorePreviousState();
    CAnimManager::BlendAnimation(GetClump(), m_animGroup, ANIM_IDLE_STANCE, 1000.0f);
    bRespondsToCollision = true;
    if(m_storedWeapon == WEAPONTYPE_NONE)
        return;
    RemoveWeaponModel(-1);
    GetWeapon().Shutdown(); // the mounted gun
    if(m_attachWepType != WEAPONTYPE_UNARMED) {
        GiveWeaponNow(m_attachWepType, 0);
        SetAmmo(m_attachWepType, m_attachWepAmmo);
    }
    SetCurrentWeapon(m_storedWeapon);
    m_storedWeapon = WEAPONTYPE_NONE;
}

// ---------------------------------------------------------------- gone with the next frame

void CPed::FlagToDestroyWhenNextProcessed() {
    bRemoveFromWorld = true;
    if(!m_bInVehicle || !m_pMyVehicle)
        return;
    CVehicle &vehicle = *m_pMyVehicle;
    if(vehicle.pDriver == this) {
        SetReference(vehicle.pDriver, nullptr);
        if(IsPlayer() && vehicle.m_entityStatus != STATUS_WRECKED)
            vehicle.m_entityStatus = STATUS_ABANDONED;
    } else
        vehicle.RemovePassenger(this);
    m_bInVehicle = false;
    SetReference(m_pMyVehicle, nullptr);
    SetPedState(m_nCreatedBy == PED_CREATED_BY_MISSION ? PED_DEAD : PED_NONE);
    m_pVehicleAnim = nullptr;
}
