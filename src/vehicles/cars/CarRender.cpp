// Drawing a car, and its part of a saved game.

#include "core/files/SaveBuffer.h"
#include "fakerw/Rp.h"
#include "modelinfo/VehicleModelInfo.h"
#include "rw/RwHelper.h"
#include "vehicles/base/FlyingPart.h"
#include "vehicles/cars/Automobile.h"

#include <algorithm>

void CAutomobile::FadeNode(eCarNode node, int alpha) {
    if(RpAtomic *atomic = FindVisibleAtomic(m_carNodes[node]))
        SetComponentAtomicAlpha(atomic, alpha);
}

// A rotor that turns fast becomes a disc: the blades fade out while that fades in.
void CAutomobile::BlurRotors() {
    const float speed = std::max(GetRotorSpeed(), 0.0f) / ROTOR_FASTEST;
    const int disc = std::clamp(static_cast<int>((speed * 1.5f - 0.4f) * 150.0f), 0, 150);
    const int blades = std::min(static_cast<int>((1.5f - std::min(speed * 1.7f, 1.5f)) * 255.0f), 255);
    FadeNode(CAR_BONNET, blades);
    FadeNode(CAR_BOOT, blades);
    FadeNode(CAR_WINDSCREEN, disc);
    FadeNode(CAR_BUMP_REAR, disc);
}

void CAutomobile::Render() {
    GetVehicleModelInfo().SetVehicleColour(m_currentColour1, m_currentColour2);
    if(IsRotorcraft())
        BlurRotors();
    if(!bWheelsOnlyCheat) {
        CVehicle::Render();
        return;
    }
    for(const eCarNode node : { CAR_WHEEL_RB, CAR_WHEEL_LB, CAR_WHEEL_RF, CAR_WHEEL_LF, CAR_WHEEL_RM, CAR_WHEEL_LM }) {
        RwObject *wheel = m_carNodes[node] ? GetFirstObject(m_carNodes[node]) : nullptr;
        if(wheel && RwObjectGetType(wheel) == rpATOMIC)
            RpAtomicRender(reinterpret_cast<RpAtomic *>(wheel));
    }
}

// ---------------------------------------------------------------- saved games

static const uint32_t DAMAGE_SIZE = 25; // of the record; what comes behind it is padding
static const uint32_t OWN_SIZE = CAutomobile::nSaveStructSize - VEHICLE_SAVE_SIZE;

void CAutomobile::Save(CSaveWriter &writer) const {
    CVehicle::Save(writer);
    writer.WriteBytes(&m_damageManager, DAMAGE_SIZE);
    writer.WriteZeros(OWN_SIZE - DAMAGE_SIZE);
}

void CAutomobile::Load(CSaveReader &reader) {
    CVehicle::Load(reader);
    reader.ReadBytes(&m_damageManager, DAMAGE_SIZE);
    reader.Skip(OWN_SIZE - DAMAGE_SIZE);
    m_damageManager.SetEngineStatus(m_damageManager.m_engineStatus); // holds it to its range
    float &grip = m_damageManager.m_fWheelDamageEffect;
    if(!(grip >= 0.0f && grip <= 1.0f))
        grip = CDamageManager().m_fWheelDamageEffect;
    SetupDamageAfterLoad();
}
