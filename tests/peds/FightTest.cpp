/*
 * Plays out gunfights in the ring and judges them by health, ammunition and the time that passes.
 * Press sets the buttons held, Run lets time go by, and RunUntil gives the seconds until something
 * happens, which are compared with an upper bound. Tests that go through several weapons call
 * Restart before each, so that wounds, weapons and position do not carry over.
 */
#include "peds/FightingRing.h"

class Guns : public Fights {
protected:
    void Restart() {
        // Buttons are released first, so that the fresh state is not at once drawn into aiming or
        // firing again.
        Press({});
        player->SetInitialState();
        player->ClearWeapons();
        player->m_fHealth = 100.0f;
        player->Teleport({ START, 0.0f, HEIGHT + SOLES });
        Run(0.1f);
    }
};

TEST_F(Guns, PlayerShootsWhomHeAimsAt) {
    const struct {
        eWeaponType type;
        float longest; // s until somebody at 10 m falls
    } guns[] = {
        { WEAPONTYPE_COLT45, 1.0f }, { WEAPONTYPE_PYTHON, 1.0f }, { WEAPONTYPE_SHOTGUN, 3.5f },
        { WEAPONTYPE_TEC9, 0.8f },   { WEAPONTYPE_UZI, 0.8f },    { WEAPONTYPE_MP5, 0.8f },
    };
    for(const auto &gun : guns) {
        SCOPED_TRACE(CWeaponInfo::ms_aWeaponNames[gun.type]);
        Restart();
        Arm(player, gun.type);
        CPed *victim = AddPed(0.0f, 10.0f), *bystander = AddPed(6.0f, 10.0f);
        Run(0.1f);
        // Counted before aiming: half a second of aiming alone must not cost a round.
        const int rounds = player->GetWeapon().m_nAmmoTotal;
        Press({ AIM });
        Run(0.5f);
        EXPECT_EQ(player->m_nPedState, PED_AIM_GUN);
        EXPECT_EQ(player->GetWeapon().m_nAmmoTotal, rounds);
        Press({ AIM, FIRE });
        // The limit of 5 s lies above the longest time in the table, so a wait that runs out
        // counts as too slow.
        EXPECT_LT(RunUntil([&] { return victim->m_fHealth <= 0.0f; }, 5.0f), gun.longest);
        EXPECT_EQ(bystander->m_fHealth, 100.0f);
        Press({});
        Run(2.0f);
        EXPECT_EQ(player->m_nPedState, PED_IDLE) << "and puts the gun down";
        // Both are deleted, so that the next gun finds only its own victim and bystander.
        delete victim;
        delete bystander;
    }
}

// As often as the motion passes its moment, however long the frames are.
TEST_F(Guns, RateDoesNotDependOnTheComputer) {
    Arm(player, WEAPONTYPE_UZI);
    // A clip this large keeps reloading out of the four seconds that are measured.
    player->GetWeapon().m_nAmmoInClip = 1000;
    int shots[2];
    for(const int slow : { 0, 1 }) {
        // Four seconds are 400 frames of 10 ms but only about 122 of 33 ms, so a rate tied to
        // frames would give far fewer shots in the second pass.
        CTimer::ms_fixedStepMs = slow ? 33.0 : 10.0;
        AddPed(0.0f, 20.0f)->m_fHealth = 10000.0f;
        Press({ AIM, FIRE });
        const int before = player->GetWeapon().m_nAmmoTotal;
        for(uint32_t end = CTimer::m_snTimeInMilliseconds + 4000; CTimer::m_snTimeInMilliseconds < end;)
            Frame();
        shots[slow] = before - player->GetWeapon().m_nAmmoTotal;
        Press({});
    }
    EXPECT_GT(shots[0], 30);
    EXPECT_NEAR(shots[0], shots[1], 4);
}

TEST_F(Guns, EmptyClipIsChanged) {
    Arm(player, WEAPONTYPE_COLT45);
    AddPed(0.0f, 10.0f)->m_fHealth = 10000.0f;
    player->GetWeapon().m_nAmmoInClip = 3;
    Press({ AIM, FIRE });
    EXPECT_LT(RunUntil([&] { return GetAnim(*player, ANIM_ATTACK_EXTRA_1); }, 3.0f), 1.5f);
    // The clip is still empty when the reloading motion begins, and is filled to 16 only later.
    EXPECT_EQ(player->GetWeapon().m_nAmmoInClip, 0);
    EXPECT_LT(RunUntil([&] { return player->GetWeapon().m_nAmmoInClip == 16; }, 4.0f), 2.5f) << "and he fires on";
}

TEST_F(Guns, OthersShootBack) {
    for(const eWeaponType type : { WEAPONTYPE_COLT45, WEAPONTYPE_UZI, WEAPONTYPE_SHOTGUN, WEAPONTYPE_M4 }) {
        SCOPED_TRACE(CWeaponInfo::ms_aWeaponNames[type]);
        Restart();
        CPed *ped = AddPed(0.0f, 12.0f, PEDTYPE_GANG1);
        Arm(ped, type);
        ped->SetObjective(OBJECTIVE_KILL_CHAR_ON_FOOT, player);
        // Restart has set his health to 100, so the ped must take more than 40 from him within 20
        // s.
        EXPECT_LT(RunUntil([&] { return player->m_fHealth < 60.0f; }, 30.0f), 20.0f);
        delete ped;
    }
}

// A wall before his chest: no shot, and those who can think wait.
TEST_F(Guns, NobodyShootsIntoTheWallBeforeHim) {
    const int WALL = FIELD + 1;
    CTestModel model{ WALL, { 2.0f, 0.2f, 2.0f } };
    CBuilding *wall = new CBuilding;
    CTestCity::Place(wall, WALL, { START, 0.54f, HEIGHT + 1.0f });
    Arm(player, WEAPONTYPE_UZI);
    const int rounds = player->GetWeapon().m_nAmmoTotal;
    Press({ FIRE });
    Run(1.0f);
    EXPECT_EQ(player->GetWeapon().m_nAmmoTotal, rounds);
    Press({});
    // Taken out before the end of the test, because its model is a local variable and goes away
    // there.
    CWorld::Remove(wall);
    delete wall;
}
