// What saved games keep of a ped. Only players are saved; the record still has the place of everything.

#include "control/places/KillFrenzy.h"
#include "core/files/SaveBuffer.h"
#include "peds/player/PlayerPed.h"
#include "weapons/WeaponInfo.h"

#include <algorithm>

void CPed::Save(CSaveWriter &writer) {
    writer.WriteZeros(52);
    writer.Write(GetPosition());
    writer.WriteZeros(288);
    writer.Write(m_nCreatedBy);
    writer.WriteZeros(499);
    writer.Write(m_fHealth);
    writer.Write(m_fArmour);
    writer.WriteZeros(172);
    for(const CWeapon &weapon : m_weapons)
        (IsPlayer() ? CKillFrenzy::FindOwnWeapon(weapon) : weapon).Save(writer);
    writer.WriteZeros(252);
}

// Clip, state and timer of a weapon start anew.
static void GiveBack(CPed &ped, const CWeapon &saved) {
    if(saved.m_eWeaponType == WEAPONTYPE_UNARMED)
        return;
    saved.GetInfo()->LoadModels();
    ped.GiveWeapon(saved.m_eWeaponType, static_cast<uint32_t>(std::max(saved.m_nAmmoTotal, 0)));
}

void CPed::Load(CSaveReader &reader) {
    reader.Skip(52);
    SetPosition(reader.Get<CVector>());
    reader.Skip(288);
    reader.Read(m_nCreatedBy);
    reader.Skip(499);
    m_fHealth = TakeBetween(reader.Get<float>(), 0.0f, 1.0e6f, 100.0f);
    m_fArmour = TakeBetween(reader.Get<float>(), 0.0f, 1.0e6f, 0.0f);
    reader.Skip(172);
    m_currentWeapon = 0;
    for(int i = 0; i < NUM_WEAPON_SLOTS; i++) {
        CWeapon saved;
        saved.Load(reader);
        GiveBack(*this, saved);
    }
    reader.Skip(252);
}

void CPlayerPed::Save(CSaveWriter &writer) {
    CPed::Save(writer);
    writer.WriteZeros(16);
    writer.Write(m_fMaxSprintEnergy);
    writer.WriteZeros(28);
    writer.Write(m_nTargettableObjects);
    writer.WriteZeros(164);
}

void CPlayerPed::Load(CSaveReader &reader) {
    CPed::Load(reader);
    reader.Skip(16);
    m_fMaxSprintEnergy = TakeBetween(reader.Get<float>(), 0.0f, 1.0e6f, m_fMaxSprintEnergy);
    reader.Skip(28);
    reader.Read(m_nTargettableObjects);
    reader.Skip(164);
}
