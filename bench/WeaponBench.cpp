#include "../tests/TestDemoCity.h"
#include "core/events/EventList.h"
#include "core/events/Fire.h"
#include "core/game/Timer.h"
#include "peds/kinds/CivilianPed.h"
#include "renderer/effects/Particle.h"
#include "weapons/Weapon.h"
#include "weapons/shots/BulletInfo.h"
#include "weapons/shots/Explosion.h"
#include "weapons/shots/ShotInfo.h"

#include <benchmark/benchmark.h>

// The market with as much in the air as there can be: every bullet, ball of fire, explosion and fire has a neighbour.
namespace {

const CVector MARKET(-60.0f, 90.0f, 12.0f);

CVector Spread(int i, float gap) {
    return MARKET + CVector(static_cast<float>(i % 8 - 4) * gap, static_cast<float>(i / 8 % 8 - 4) * gap, 0.0f);
}

void FillUp(CPed *shooter) {
    for(int i = 0; i < NUM_BULLETS; i++)
        CBulletInfo::AddBullet(shooter, WEAPONTYPE_SNIPERRIFLE, Spread(i, 2.0f), { 8.0f, 3.0f, 0.0f });
    for(int i = 0; i < NUM_SHOTS; i++)
        CShotInfo::AddShot(shooter, WEAPONTYPE_FLAMETHROWER, Spread(i, 2.0f), Spread(i + 1, 2.0f));
    for(int i = 0; i < NUM_FIRES; i++)
        gFireManager.StartFire(Spread(i, 3.0f), 1.0f, true);
    for(int i = 0; i < NUM_EXPLOSIONS; i++)
        CExplosion::AddExplosion(nullptr, nullptr, EXPLOSION_MOLOTOV, Spread(i, 4.0f), 0);
}

void WeaponsFrame(benchmark::State &state) {
    TestDemoCity city;
    CEventList::Initialise();
    gFireManager = {};
    CWeapon::InitialiseWeapons();
    CParticle::Initialise();
    CPed *shooter = new CCivilianPed(PEDTYPE_CIVMALE);
    shooter->SetPosition(MARKET);
    CWorld::Add(shooter);
    for(auto _ : state) {
        state.PauseTiming();
        FillUp(shooter);
        CTimer::m_snTimeInMilliseconds += 33;
        CTimer::SetFrameNumber(CTimer::GetFrameNumber() + 1);
        CTimer::ms_fTimeStep = 50.0f / 30.0f;
        state.ResumeTiming();
        CEventList::Update();
        gFireManager.Update();
        CWeapon::UpdateWeapons();
    }
}
BENCHMARK(WeaponsFrame)->Unit(benchmark::kMicrosecond)->Iterations(200);

} // namespace
