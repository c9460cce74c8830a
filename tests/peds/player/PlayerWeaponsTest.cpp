#include "peds/player/PlayerOnFlatGround.h"
#include "weapons/WeaponInfo.h"

class PlayerWeapons : public PlayerOnFlatGround {
protected:
    static void TearDownTestSuite() {
        PlayerOnFlatGround::TearDownTestSuite();
        CWeaponInfo::Initialise(); // nobody else's fists reach 30 m
    }
    PlayerWeapons() {
        const auto set = [](eWeaponType type, int slot, eWeaponFire fire, uint32_t flags) {
            CWeaponInfo &info = *CWeaponInfo::GetWeaponInfo(type);
            info.m_nWeaponSlot = slot;
            info.m_eWeaponFire = fire;
            info.m_nFlags = flags;
            info.m_fRange = 30.0f;
            info.m_nModelId = info.m_nModel2Id = -1;
        };
        set(WEAPONTYPE_UNARMED, 0, WEAPON_FIRE_MELEE, 0);
        set(WEAPONTYPE_KNIFE, 1, WEAPON_FIRE_MELEE, 0);
        set(WEAPONTYPE_COLT45, 3, WEAPON_FIRE_INSTANT_HIT, WEAPONFLAG_CAN_AIM);
        set(WEAPONTYPE_UZI, 5, WEAPON_FIRE_INSTANT_HIT, WEAPONFLAG_CAN_AIM | WEAPONFLAG_AIMS_WITH_ARM);
        set(WEAPONTYPE_MP5, 5, WEAPON_FIRE_INSTANT_HIT, WEAPONFLAG_CAN_AIM);
    }
    ~PlayerWeapons() override { CCamera::m_bUseMouse3rdPerson = true; }
    CPed *AddTarget(float x, float y) {
        CPed *ped = AddPed(x, y);
        ped->SetPedState(PED_IDLE);
        return ped;
    }
};

TEST_F(PlayerWeapons, GoesRoundWhatIsOfUse) {
    player->GiveWeapon(WEAPONTYPE_KNIFE, 1);
    player->GiveWeapon(WEAPONTYPE_COLT45, 30);
    player->GiveWeapon(WEAPONTYPE_UZI, 30);
    const auto next = [this](int16_t CControllerState::*button) {
        Press(button);
        return int(player->m_currentWeapon);
    };
    for(const int slot : { 1, 3, 5, 0, 1 })
        EXPECT_EQ(next(&CControllerState::RightShoulder2), slot);
    for(const int slot : { 0, 5, 3 })
        EXPECT_EQ(next(&CControllerState::LeftShoulder2), slot);
    player->SetAmmo(WEAPONTYPE_UZI, 0);
    EXPECT_EQ(next(&CControllerState::RightShoulder2), 0) << "an empty one is left out";
    player->SetCurrentWeapon(WEAPONTYPE_COLT45);
    player->SetAmmo(WEAPONTYPE_COLT45, 0);
    Run(0.06f);
    EXPECT_EQ(player->m_currentWeapon, 1) << "and put away";
}

TEST_F(PlayerWeapons, LocksOnToWhoMattersMost) {
    CCamera::m_bUseMouse3rdPerson = false;
    player->GiveWeapon(WEAPONTYPE_COLT45, 30);
    player->SetCurrentWeapon(WEAPONTYPE_COLT45);
    CPed *aside = AddTarget(7.0f, 7.0f), *ahead = AddTarget(0.0f, 12.0f), *behind = AddTarget(0.0f, -2.0f);
    const auto find = [this] {
        player->ClearWeaponTarget();
        player->FindWeaponLockOnTarget();
        return player->m_pPointGunAt;
    };
    EXPECT_EQ(find(), ahead); // 12 m, against 9.9 m and an eighth of a turn
    aside->SetPosition({ 1.5f, 6.0f, SOLES });
    EXPECT_EQ(find(), aside);
    ahead->m_pPointGunAt = player;
    EXPECT_EQ(find(), ahead) << "he aims at the player";
    ahead->m_pPointGunAt = nullptr;
    ahead->SetPosition({ 0.0f, 31.0f, SOLES });
    aside->bCannotBeLockedOn = true;
    EXPECT_EQ(find(), nullptr) << "out of range, out of the question, or behind him";
    behind->SetPosition({ 0.0f, 2.0f, SOLES });
    EXPECT_EQ(find(), behind);
    player->ClearWeaponTarget();
}

TEST_F(PlayerWeapons, HisHandIsFreeWhileHeTalks) {
    player->GiveWeapon(WEAPONTYPE_COLT45, 30);
    player->SetCurrentWeapon(WEAPONTYPE_COLT45);
    PushStick(0.0f, 1.0f);
    for(int i = 0; i < 2; i++)
        player->SetAnswerMobile(); // the second time changes nothing
    Run(2.0f);
    EXPECT_EQ(player->m_nPedState, PED_ANSWER_MOBILE);
    EXPECT_EQ(player->m_currentWeapon, 0);
    EXPECT_TRUE(RpAnimBlendClumpGetAssociation(player->GetClump(), ANIM_PHONE_TALK));
    EXPECT_GT(GetSpeed(), 1.0f) << "he walks on";
    player->ClearAnswerMobile();
    EXPECT_EQ(player->m_nPedState, PED_IDLE);
    Run(3.0f);
    EXPECT_EQ(player->GetWeapon().m_eWeaponType, WEAPONTYPE_COLT45);
}

TEST_F(PlayerWeapons, GunnerStaysAtHisMounting) {
    CPed *gunner = AddPed(10.0f, 0.0f), *carrier = AddPed(0.0f, 10.0f);
    carrier->SetHeading(HALFPI);
    gunner->AttachPedToEntity(carrier, { 1.0f, 2.0f, 3.0f }, 1, 0.5f, WEAPONTYPE_UZI);
    EXPECT_NEAR((gunner->GetPosition() - CVector(-2.0f, 11.0f, SOLES + 3.0f)).Magnitude(), 0.0f, 0.001f);
    gunner->m_fRotationCur = 0.0f;
    gunner->PositionAttachedPed();
    EXPECT_NEAR(gunner->GetHeading(), PI - 0.5f, 0.001f); // he looks to the left of a carrier who looks west
    EXPECT_EQ(gunner->GetWeapon().m_eWeaponType, WEAPONTYPE_UZI);
    gunner->DettachPedFromEntity();
    EXPECT_EQ(gunner->GetWeapon().m_eWeaponType, WEAPONTYPE_UNARMED);

    for(const eWeaponType own : { WEAPONTYPE_MP5, WEAPONTYPE_UZI, WEAPONTYPE_COLT45 }) { // the first two share a slot
        gunner->GiveWeapon(own, 40);
        gunner->SetCurrentWeapon(own);
        gunner->SetAmmo(own, 40);
        gunner->AttachPedToEntity(carrier, { 1.0f, 2.0f, 3.0f }, 1, 0.5f, WEAPONTYPE_UZI);
        gunner->DettachPedFromEntity();
        EXPECT_EQ(gunner->GetWeapon().m_eWeaponType, own) << "he has his own again";
        EXPECT_EQ(gunner->GetWeapon().m_nAmmoTotal, 40);
    }
    EXPECT_EQ(gunner->GetWeapon(CPed::GetWeaponSlot(WEAPONTYPE_UZI)).m_nAmmoTotal, 40) << "also what he did not hold";
}

TEST_F(PlayerWeapons, AttackersStandAroundHim) {
    player->SetPosition({ 0.0f, -1.2f, SOLES });
    AddBox({ 0.0f, 3.0f, 1.0f }, { 5.0f, 3.0f, 3.0f }); // a wall to the north
    Run(0.6f);
    EXPECT_EQ(player->m_pMeleeList[0], player) << "blocked";
    EXPECT_FALSE(player->m_pMeleeList[3]);

    uint32_t latest, firstTimer = 0;
    CPed *attackers[NUM_MELEE_POINTS + 1];
    for(int i = 0; i <= NUM_MELEE_POINTS; i++) {
        attackers[i] = AddPed(0.0f, -4.0f);
        attackers[i]->m_nObjective = OBJECTIVE_KILL_CHAR_ON_FOOT;
        attackers[i]->m_pedInObjective = player;
    }
    CVector dir(0.0f, 1.0f, 0.0f); // from the south towards him
    EXPECT_EQ(player->FindMeleeAttackPoint(attackers[0], dir, latest), 3);
    EXPECT_EQ(player->FindMeleeAttackPoint(attackers[0], dir, latest), 3);
    firstTimer = attackers[0]->m_attackTimer;
    const int second = player->FindMeleeAttackPoint(attackers[1], dir, latest);
    EXPECT_TRUE(second == 2 || second == 4);
    EXPECT_GE(attackers[1]->m_attackTimer, firstTimer + 1000) << "one after the other";
    int found = 0;
    for(CPed *attacker : attackers)
        found += player->FindMeleeAttackPoint(attacker, dir, latest) >= 0;
    EXPECT_LT(found, NUM_MELEE_POINTS);

    CVector place;
    player->GetMeleeAttackCoords(place, 3, 2.0f);
    EXPECT_NEAR(place.y, -3.2f, 0.01f);
    attackers[0]->m_nObjective = OBJECTIVE_NONE;
    Run(0.02f);
    EXPECT_NE(player->m_pMeleeList[3], attackers[0]) << "who has enough makes room";
    dir = CVector(0.0001f, 0.0f, 0.0f); // an angle that rounds to a full turn
    EXPECT_LT(player->FindMeleeAttackPoint(attackers[0], dir, latest), NUM_MELEE_POINTS);
}
