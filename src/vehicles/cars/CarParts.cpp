// The parts of a car's body: whole, dented, hanging or gone, and what flies off.

#include "audio/RzAudio.h"
#include "collision/Collision.h"
#include "core/camera/Camera.h"
#include "core/debug/Debug.h"
#include "core/math/General.h"
#include "core/world/World.h"
#include "fakerw/Rp.h"
#include "modelinfo/ModelIndices.h"
#include "modelinfo/VehicleModelInfo.h"
#include "objects/Object.h"
#include "renderer/effects/Glass.h"
#include "renderer/effects/Particle.h"
#include "renderer/scene/VisibilityPlugins.h"
#include "vehicles/base/FlyingPart.h"
#include "vehicles/cars/Automobile.h"

#include <algorithm>

// ---------------------------------------------------------------- looks

static uint32_t GetLook(RpAtomic *atomic) {
    return CVisibilityPlugins::GetAtomicId(atomic) & (ATOMIC_FLAG_OK | ATOMIC_FLAG_DAMAGED);
}

RwObject *SetVehicleAtomicVisibilityCB(RwObject *object, void *variant) {
    if(RwObjectGetType(object) != rpATOMIC)
        return object;
    RpAtomic *atomic = reinterpret_cast<RpAtomic *>(object);
    const bool isShown = variant && GetLook(atomic) == reinterpret_cast<uintptr_t>(variant);
    RpAtomicSetFlags(atomic, isShown ? rw::Atomic::RENDER : 0);
    return object;
}

void CAutomobile::SetComponentVisibility(RwFrame *frame, unsigned int variant) {
    bIsDamaged = true;
    RwFrameForAllObjects(frame, SetVehicleAtomicVisibilityCB, reinterpret_cast<void *>(uintptr_t(variant)));
}

static RwObject *SetCullingCB(RwObject *object, void *isCulled) {
    if(RwObjectGetType(object) != rpATOMIC)
        return object;
    const auto setFlag = isCulled ? CVehicleModelInfo::ClearAtomicFlagCB : CVehicleModelInfo::SetAtomicFlagCB;
    setFlag(reinterpret_cast<RpAtomic *>(object), reinterpret_cast<void *>(uintptr_t(ATOMIC_FLAG_NO_CULL)));
    return object;
}

void CAutomobile::SetCulling(RwFrame *part, bool isCulled) {
    RwFrameForAllObjects(part, SetCullingCB, isCulled ? part : nullptr);
}

void CAutomobile::SetBumperDamage(int node, ePanels panel, bool noFlyingComponents) {
    if(!m_carNodes[node]) {
        ReportMissingNode(node);
        return;
    }
    switch(m_damageManager.GetPanelStatus(panel)) {
    case DOOR_STATUS_SMASHED: SetComponentVisibility(m_carNodes[node], ATOMIC_FLAG_DAMAGED); break;
    case DOOR_STATUS_MISSING:
        if(!noFlyingComponents)
            SpawnFlyingComponent(node, FLYING_BUMPER);
        SetComponentVisibility(m_carNodes[node], 0);
        break;
    default: break;
    }
}

void CAutomobile::SetPanelDamage(int node, ePanels panel, bool noFlyingComponents) {
    if(!m_carNodes[node])
        return;
    switch(m_damageManager.GetPanelStatus(panel)) {
    case DOOR_STATUS_SMASHED:
        if(panel == PANEL_WINDSCREEN)
            RzAudio.PlayOneShot(m_audioEntityId, SOUND_WINDSCREEN_CRACK, 0.0f);
        SetComponentVisibility(m_carNodes[node], ATOMIC_FLAG_DAMAGED);
        break;
    case DOOR_STATUS_MISSING:
        if(!noFlyingComponents)
            SpawnFlyingComponent(node, FLYING_PANEL);
        else if(panel == PANEL_WINDSCREEN)
            CGlass::CarWindscreenShatters(this, false);
        SetComponentVisibility(m_carNodes[node], 0);
        break;
    default: break;
    }
}

void CAutomobile::SetDoorDamage(int node, eDoors door, bool noFlyingComponents) {
    RwFrame *frame = m_carNodes[node];
    if(!frame) {
        ReportMissingNode(node);
        return;
    }
    const bool isLid = door == DOOR_BONNET || door == DOOR_BOOT;
    if(!isLid && !CanDoorsBeDamaged() && m_damageManager.GetDoorStatus(door) >= DOOR_STATUS_SWINGING)
        m_damageManager.SetDoorStatus(door, DOOR_STATUS_SMASHED);
    const bool isBootLoose = door == DOOR_BOOT && m_damageManager.GetDoorStatus(door) == DOOR_STATUS_SWINGING;
    if(isBootLoose && (pHandling->m_flags & HANDLING_BOOT_FALLS_OFF))
        m_damageManager.SetDoorStatus(door, DOOR_STATUS_MISSING);

    switch(m_damageManager.GetDoorStatus(door)) {
    case DOOR_STATUS_SMASHED: SetComponentVisibility(frame, ATOMIC_FLAG_DAMAGED); break;
    case DOOR_STATUS_SWINGING: SetCulling(frame, false); break;
    case DOOR_STATUS_MISSING:
        if(!noFlyingComponents)
            SpawnFlyingComponent(node, door == DOOR_BONNET ? FLYING_BONNET
                                       : door == DOOR_BOOT ? FLYING_BOOT
                                                           : FLYING_DOOR);
        SetComponentVisibility(frame, 0);
        break;
    default: break;
    }
}

static const struct {
    eCarNode node;
    eDoors door;
} doorNodes[] = {
    { CAR_BONNET, DOOR_BONNET },       { CAR_BOOT, DOOR_BOOT },         { CAR_DOOR_LF, DOOR_FRONT_LEFT },
    { CAR_DOOR_RF, DOOR_FRONT_RIGHT }, { CAR_DOOR_LR, DOOR_REAR_LEFT }, { CAR_DOOR_RR, DOOR_REAR_RIGHT }
};

void CAutomobile::ShowDamageOfBody(bool noFlyingComponents) {
    if(m_carNodes[CAR_BUMP_FRONT])
        SetBumperDamage(CAR_BUMP_FRONT, PANEL_BUMPER_FRONT, noFlyingComponents);
    if(m_carNodes[CAR_BUMP_REAR])
        SetBumperDamage(CAR_BUMP_REAR, PANEL_BUMPER_REAR, noFlyingComponents);
    for(const auto &part : doorNodes)
        if(m_carNodes[part.node])
            SetDoorDamage(part.node, part.door, noFlyingComponents);
}

// What is missing came off before the game was saved: nothing flies now.
void CAutomobile::SetupDamageAfterLoad() {
    ShowDamageOfBody(true);
    SetPanelDamage(CAR_WING_LF, PANEL_FRONT_LEFT, true);
    SetPanelDamage(CAR_WING_RF, PANEL_FRONT_RIGHT, true);
    SetPanelDamage(CAR_WING_LR, PANEL_REAR_LEFT, true);
    SetPanelDamage(CAR_WING_RR, PANEL_REAR_RIGHT, true);
}

void CAutomobile::ShowDamage() {
    static const struct {
        eCarNode node;
        ePanels panel;
    } panelNodes[] = {
        { CAR_WING_LF, PANEL_FRONT_LEFT },    { CAR_WING_RF, PANEL_FRONT_RIGHT },
        { CAR_WING_LR, PANEL_REAR_LEFT },     { CAR_WING_RR, PANEL_REAR_RIGHT },
        { CAR_WINDSCREEN, PANEL_WINDSCREEN }, { CAR_BUMP_FRONT, PANEL_BUMPER_FRONT },
        { CAR_BUMP_REAR, PANEL_BUMPER_REAR },
    };
    const auto show = [this](eCarNode node, int status) {
        if(m_carNodes[node] && (status == DOOR_STATUS_SMASHED || status == DOOR_STATUS_MISSING))
            SetComponentVisibility(m_carNodes[node], status == DOOR_STATUS_SMASHED ? uint32_t(ATOMIC_FLAG_DAMAGED) : 0);
    };
    const bool wasDamaged = bIsDamaged;
    HideUnseenWheels();
    for(const auto &[node, panel] : panelNodes)
        show(node, m_damageManager.GetPanelStatus(panel));
    for(const auto &[node, door] : doorNodes) {
        show(node, m_damageManager.GetDoorStatus(door));
        if(m_carNodes[node] && m_doors[door].m_fCurAngle != 0.0f) {
            SetCulling(m_carNodes[node], false);
            TurnToHinge(node, m_doors[door]);
        }
    }
    bIsDamaged = wasDamaged;
}

// ---------------------------------------------------------------- what flies off

static int FindPartModel(int node, unsigned int type) {
    if(node == CAR_WINDSCREEN)
        return MODEL_CAR_BONNET;
    switch(type) {
    case FLYING_BUMPER: return MODEL_CAR_BUMPER;
    case FLYING_WHEEL: return MODEL_CAR_WHEEL;
    case FLYING_DOOR: return MODEL_CAR_DOOR;
    case FLYING_BONNET: return MODEL_CAR_BONNET;
    case FLYING_BOOT: return MODEL_CAR_BOOT;
    default: return MODEL_CAR_PANEL;
    }
}

static uint32_t GetLifeTime() { // ms; the more lie about, the sooner they go
    return CObject::nNoTempObjects < 10 ? 20000 : CObject::nNoTempObjects < 20 ? 10000 : 4000;
}

CObject *CAutomobile::SpawnFlyingComponent(int node, unsigned int type) {
    const int MAX_PARTS = 39;
    if(CObject::nNoTempObjects > MAX_PARTS)
        return nullptr;
    CObject *part = MakeFlyingPart(*this, m_carNodes[node], FindPartModel(node, type), GetLifeTime());
    if(!part)
        return nullptr;
    part->m_fAirResistance = 0.97f;
    if(type == FLYING_DOOR)
        part->m_vecCentreOfMass = CVector(0.0f, -0.5f, 0.0f);
    else if(type == FLYING_BONNET)
        part->m_vecCentreOfMass = CVector(0.0f, 0.4f, 0.0f);
    else if(type == FLYING_BOOT)
        part->m_vecCentreOfMass = CVector(0.0f, -0.3f, 0.0f);

    ThrowPart(*part, type);
    if(m_entityStatus == STATUS_WRECKED && IsVisible()) {
        CVector toCamera = TheCamera.GetPosition() - GetPosition(), away = part->GetPosition() - GetPosition();
        toCamera.Normalise();
        away.Normalise();
        if(DotProduct(away, toCamera) > -0.5f)
            ApplyMoveForce((toCamera + CVector(0.0f, 0.0f, 0.3f)) * 5.0f);
    }
    if(CCollision::ProcessColModels(part->GetMatrix(), *part->GetColModel(), GetMatrix(), *GetColModel(), aColPoints,
                                    nullptr, nullptr) > 0)
        SetReference(part->collidingEntity, this);
    CWorld::Add(part);
    return part;
}

// With the speed of the car, off to its side; lids are lifted by the wind.
void CAutomobile::ThrowPart(CObject &part, unsigned int type) const {
    const bool isUpright = GetUp().z > 0.0f;
    const bool isLid = type == FLYING_DOOR || type == FLYING_BONNET || type == FLYING_BOOT;
    CVector &speed = part.m_vecMoveSpeed;
    speed = m_vecMoveSpeed;
    if(speed.z > 0.0f)
        speed.z *= 1.5f;
    else if(isUpright && isLid)
        speed.z = -1.5f * speed.z + 0.04f;
    else
        speed.z *= 0.25f;
    speed.x *= 0.75f;
    speed.y *= 0.75f;
    part.m_vecTurnSpeed = m_vecTurnSpeed * 2.0f;

    CVector away = part.GetPosition() - GetPosition();
    away.Normalise();
    if(isUpright && isLid) {
        away += GetUp();
        part.SetPosition(part.GetPosition() + GetUp() * m_vecMoveSpeed.Magnitude2D());
    }
    part.ApplyMoveForce(away);
    if(type == FLYING_WHEEL) {
        part.m_fTurnMass = 5.0f;
        part.m_vecTurnSpeed.x = 0.5f;
        part.m_fAirResistance = 0.99f;
    }
}

void CAutomobile::dmgDrawCarCollidingParticles(const CVector &position, float impulse) {
    if(!GetIsOnScreen())
        return;
    const auto random = [](float low, float high) { return CGeneral::GetRandomNumberInRange(low, high); };
    const int strength = static_cast<int>(impulse), amount = strength / 20;
    for(int i = 0; i < (amount + 4) % 32; i++)
        CParticle::AddParticle(PARTICLE_CONTACT_SPARK, position,
                               CVector(random(-0.1f, 0.1f), random(-0.1f, 0.1f), 0.006f));
    for(int i = 0; i < std::min(amount + 2, 32); i++)
        CParticle::AddParticle(PARTICLE_CAR_DUST, position + CVector(random(-1.2f, 1.2f), random(-1.2f, 1.2f), 0.0f),
                               ZERO_VECTOR, { .size = 0.5f });
    const CRGBA &colour = CVehicleModelInfo::ms_vehicleColourTable[m_currentColour1];
    for(int i = 0; i < std::min(strength / 50 + 1, 32); i++)
        CParticle::AddParticle(PARTICLE_OBJECT_DEBRIS, position,
                               CVector(random(-0.25f, 0.25f), random(-0.25f, 0.25f), random(0.1f, 0.25f)),
                               { .colour = colour, .rotationSpeed = CGeneral::GetRandomNumberInRange(-40, 40) });
}

// ---------------------------------------------------------------- lids

CObject *CAutomobile::RemoveBonnetInPedCollision() {
    const bool isOpen = m_doors[DOOR_BONNET].GetAngleOpenRatio() > 0.4f;
    if(m_damageManager.GetDoorStatus(DOOR_BONNET) != DOOR_STATUS_SWINGING || !isOpen || !m_carNodes[CAR_BONNET])
        return nullptr;
    CObject *bonnet = SpawnFlyingComponent(CAR_BONNET, FLYING_BONNET);
    SetComponentVisibility(m_carNodes[CAR_BONNET], 0);
    m_damageManager.SetDoorStatus(DOOR_BONNET, DOOR_STATUS_MISSING);
    return bonnet;
}

void CAutomobile::PopBoot() {
    if(m_damageManager.GetDoorStatus(DOOR_BOOT) > DOOR_STATUS_SMASHED)
        return;
    CDoor &hinge = m_doors[DOOR_BOOT];
    hinge.m_fCurAngle = hinge.RetAngleWhenOpen();
    TurnToHinge(CAR_BOOT, hinge);
}

void CAutomobile::PopBootUsingPhysics() {
    if(m_damageManager.GetDoorStatus(DOOR_BOOT) <= DOOR_STATUS_SMASHED)
        m_damageManager.SetDoorStatus(DOOR_BOOT, DOOR_STATUS_SWINGING);
    m_doors[DOOR_BOOT].m_fSwingSpeed = -2.0f;
}

// ---------------------------------------------------------------- questions

void CAutomobile::ReportMissingNode(int node) const {
    kx7_debug("Trying to damage component %d of %s\n", node, GetVehicleModelInfo().GetName());
}

void CAutomobile::GetComponentWorldPosition(int node, CVector &position) {
    if(!m_carNodes[node]) {
        kx7_debug("CarNode missing: %d %d\n", m_modelIndex, node);
        return;
    }
    position = CVector(RwFrameGetLTM(m_carNodes[node])->pos);
}

bool CAutomobile::IsComponentPresent(int node) { return m_carNodes[node] != nullptr; }

// The last angle decides: each turn takes the place of the one before.
void CAutomobile::SetComponentRotation(int node, CVector degrees) {
    TurnNode(static_cast<eCarNode>(node), 0.0f, 0.0f, DegToRad(degrees.z));
}
