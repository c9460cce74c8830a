#include "core/files/SaveBuffer.h"
#include "peds/body/PedSpeech.h"
#include "peds/body/PeopleOnFlatGround.h"
#include "peds/player/PlayerPed.h"
#include "weapons/WeaponInfo.h"

#include <vector>

class PedBelongings : public PeopleOnFlatGround {
protected:
    PedBelongings() {
        const auto set = [](eWeaponType type, int slot, int clip) {
            CWeaponInfo::GetWeaponInfo(type)->m_nWeaponSlot = slot;
            CWeaponInfo::GetWeaponInfo(type)->m_nAmountofAmmunition = clip;
        };
        set(WEAPONTYPE_COLT45, 3, 17);
        set(WEAPONTYPE_PYTHON, 3, 6);
        set(WEAPONTYPE_UZI, 5, 30);
        set(WEAPONTYPE_MP5, 5, 30);
        set(WEAPONTYPE_ROCKET, -1, 1);
    }
    CPed *ped = AddPed();
};

TEST_F(PedBelongings, OneWeaponOfAKind) {
    EXPECT_EQ(ped->GiveWeapon(WEAPONTYPE_COLT45, 30), 3);
    EXPECT_EQ(ped->GiveWeapon(WEAPONTYPE_PYTHON, 50), 3);
    EXPECT_EQ(ped->m_weapons[3].m_nAmmoTotal, 50); // other cartridges
    ped->GiveWeapon(WEAPONTYPE_UZI, 30);
    ped->GiveWeapon(WEAPONTYPE_MP5, 50);
    EXPECT_EQ(ped->m_weapons[5].m_eWeaponType, WEAPONTYPE_MP5);
    EXPECT_EQ(ped->m_weapons[5].m_nAmmoTotal, 80); // the same ones
    ped->GrantAmmo(WEAPONTYPE_MP5, 4000000000u);
    EXPECT_EQ(ped->m_weapons[5].m_nAmmoTotal, MAX_AMMO);
    ped->SetAmmo(WEAPONTYPE_MP5, 7);
    EXPECT_EQ(ped->m_weapons[5].m_nAmmoInClip, 7);

    EXPECT_EQ(ped->GiveWeapon(WEAPONTYPE_ROCKET, 1), -1); // nobody carries it
    EXPECT_EQ(ped->GiveWeapon(WEAPONTYPE_NONE, 1), -1);
    ped->SetCurrentWeapon(WEAPONTYPE_MP5);
    EXPECT_EQ(ped->m_currentWeapon, 5);
    ped->SetCurrentWeapon(-1);
    ped->SetCurrentWeapon(77);
    EXPECT_EQ(ped->m_currentWeapon, 5);
    ped->ClearWeapons();
    EXPECT_EQ(ped->m_currentWeapon, 0);
    EXPECT_EQ(ped->m_weapons[3].m_eWeaponType, WEAPONTYPE_UNARMED);
}

TEST_F(PedBelongings, SavedRecordHasItsPlaces) {
    CPlayerPed *player = new CPlayerPed, *loaded = new CPlayerPed;
    player->SetPosition({ 1.5f, -2.5f, 3.5f });
    player->m_fHealth = 77.0f;
    player->m_fArmour = 55.0f;
    player->m_fMaxSprintEnergy = 330.0f;
    player->m_nTargettableObjects[2] = 4711;
    player->GiveWeapon(WEAPONTYPE_UZI, 120);
    std::vector<uint8_t> buffer(2000, 0xAA);
    CSaveWriter writer(buffer.data(), buffer.size());
    player->Save(writer);
    ASSERT_EQ(writer.GetCount(), 1752u);
    const auto at = [&](int offset) { return *reinterpret_cast<const float *>(&buffer[offset]); };
    EXPECT_TRUE(at(52) == 1.5f && at(60) == 3.5f && at(852) == 77.0f && at(856) == 55.0f && at(1540) == 330.0f);
    EXPECT_EQ(buffer[1032 + 5 * 24], WEAPONTYPE_UZI);

    CSaveReader reader(buffer.data(), 1752);
    loaded->Load(reader);
    EXPECT_EQ(reader.BytesLeft(), 0u);
    EXPECT_TRUE(loaded->GetPosition() == player->GetPosition() && loaded->m_fHealth == 77.0f &&
                loaded->m_fArmour == 55.0f && loaded->m_fMaxSprintEnergy == 330.0f &&
                loaded->m_nTargettableObjects[2] == 4711 && loaded->m_weapons[5].m_nAmmoTotal == 120);
    delete player;
    delete loaded;
}

TEST_F(PedBelongings, SaysWhatMattersMost) {
    const auto last = [] { return AudioCalls.FindLast("cRzAudio::PlayOneShot")->number; };
    Run(1.0f);
    ped->Say(SPEECH_CHATS);
    ped->Say(SPEECH_FLEES);
    ped->Say(SPEECH_LIKES_MAN);
    Run(0.02f);
    EXPECT_EQ(last(), SPEECH_FLEES);
    ped->Say(SPEECH_FLEES); // too soon
    EXPECT_EQ(ped->m_pendingComment, SPEECH_NONE);
    ped->Say(SPEECH_SHOT);
    ped->Say(SPEECH_DIES);
    Run(0.02f);
    EXPECT_EQ(last(), SPEECH_DIES); // interrupts everything
    TheCamera.m_fCameraAverageSpeed = 2.0f;
    ped->Say(SPEECH_FLEES);
    EXPECT_EQ(ped->m_pendingComment, SPEECH_NONE);
    ped->Say(SPEECH_THROWN);
    EXPECT_EQ(ped->m_pendingComment, SPEECH_THROWN);
}
