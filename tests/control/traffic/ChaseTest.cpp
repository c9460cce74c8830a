#include "control/traffic/CarAI.h"
#include "control/traffic/RoadBlocks.h"
#include "control/traffic/TrafficWatch.h"
#include "core/events/EventList.h"
#include "core/events/Fire.h"
#include "core/math/General.h"
#include "extras/scenes/vehicles/VehicleScenes.h"
#include "modelinfo/ModelIndices.h"
#include "skel/ScriptedWay.h"
#include "vehicles/air/Heli.h"
#include "weapons/Weapon.h"
#include "weapons/WeaponInfo.h"

#include <algorithm>
#include <cstdlib>

// Is the law a game? Somebody who knows the town is wanted, on foot or at the wheel. He stands, or makes for the paint
// shop; on foot first for his car, which he left round the corner.
class Chase : public TrafficFlow {
protected:
    struct Site {
        CVector car;
        float heading; // degrees
        CVector foot;
    };
    enum End { HUNTED, DEAD, TAKEN, FREE, NUM_ENDS };
    struct Outcome {
        float contact = -1.0f; // s until the police is near or has hurt him; below 0 for never
        float health = 0.0f;   // lost
        float dents = 0.0f;    // health that his car lost
        float time = 0.0f;     // s until it was over
        End end = HUNTED;
    };

    static Outcome Play(const Site &site, int stars, bool isInCar, bool flees, uint32_t seed) {
        SetScene(site, isInCar, seed);
        CPlayerPed &player = *FindPlayerPed();
        player.m_pWanted->CheatWantedLevel(stars);
        Outcome outcome;
        CScriptedWay way;
        way.SetOut();
        way.SetHurry(HURRY);
        const float longest = flees ? 90.0f : 45.0f; // s
        float health = player.m_fHealth, whole = ms_car->m_fHealth;
        for(; outcome.time < longest && outcome.end == HUNTED; outcome.time += 0.02f) {
            if(flees)
                Flee(way);
            Step();
            outcome.health += std::max(health - player.m_fHealth, 0.0f);
            outcome.dents += std::max(whole - ms_car->m_fHealth, 0.0f);
            if(outcome.contact < 0.0f && (player.m_fHealth < health || IsPoliceNear()))
                outcome.contact = outcome.time;
            health = player.m_fHealth;
            whole = ms_car->m_fHealth;
            outcome.end = GetEnd(player);
        }
        CleanUp();
        return outcome;
    }

private:
    static constexpr int HURRY = 28; // m/s
    static inline const CVector PAINT_SHOP{ 500.5f, 109.0f, 9.0f };

    static void SetScene(const Site &site, bool isInCar, uint32_t seed) {
        const int CURLEW = 219;
        mysrand(seed);
        for(const int model : { int(MODEL_PLAYER), CURLEW })
            CStreaming::RequestModel(model, STREAMFLAGS_KEEP);
        CStreaming::LoadAllRequestedModels(false);
        LookFrom(site.car);
        CWanted::SetMaximumWantedLevel(6);
        CCamera::bFreeCam = true; // else he faces where the camera looks, and runs backwards
        CPlayerPed::SetupPlayerPed(0);
        FindPlayerPed()->Teleport(site.foot + CVector(0.0f, 0.0f, SOLES));
        ms_car = new CAutomobile(CURLEW, VEHICLE_CREATED_BY_MISSION);
        ms_car->SetPosition(site.car + CVector(0.0f, 0.0f, 1.0f));
        ms_car->SetHeading(DegToRad(site.heading));
        ms_car->PlaceOnRoadProperly();
        ms_car->m_entityStatus = STATUS_ABANDONED;
        ms_car->m_doorLock = CARLOCK_UNLOCKED;
        CWorld::Add(ms_car);
        if(isInCar)
            CVehicleScenes::DriveAtOnce(ms_car);
        CRoadBlocks::Init();
        for(int i = 0; i < 250; i++) // the street fills
            Step();
    }

    static void Step() {
        const CEntity &player = *FindPlayerEntity();
        LookFrom(player.GetPosition() - player.GetForward() * 6.0f + CVector(0.0f, 0.0f, 2.5f), player.GetHeading());
        Frame();
        CRoadBlocks::GenerateRoadBlocks();
        CHeli::UpdateHelis();
        CEventList::Update();
        gFireManager.Update();
        CWeapon::UpdateWeapons();
    }

    static void Flee(CScriptedWay &way) {
        platform::GamepadState hands = {};
        const bool isInCar = FindPlayerVehicle() == ms_car;
        way.Follow(isInCar ? PAINT_SHOP : ms_car->GetPosition(), isInCar ? nullptr : ms_car, hands);
        const auto push = [](float stick) { return static_cast<int16_t>(stick * 127.0f); };
        const auto press = [&](int button) { return static_cast<int16_t>(hands.buttons[button] ? 255 : 0); };
        CPad &pad = *CPad::GetPad(0);
        pad.OldState = pad.NewState;
        CControllerState &state = pad.NewState;
        state.LeftStickX = push(hands.leftX);
        state.LeftStickY = push(hands.leftY);
        state.Cross = press(platform::PAD_SOUTH);
        state.Square = press(platform::PAD_WEST);
        state.Triangle = press(platform::PAD_NORTH);
        state.RightShoulder1 = press(platform::PAD_RIGHT_SHOULDER);
    }

    static bool IsPoliceNear() {
        const float NEAR = 12.0f; // m
        for(const CPed *ped : *CPools::ms_pPedPool)
            if(ped->m_nPedType == PEDTYPE_COP && !ped->IsDyingOrDead() &&
               (ped->GetPosition() - FindPlayerCoors()).Magnitude() < NEAR)
                return true;
        return false;
    }

    static End GetEnd(const CPlayerPed &player) {
        const float AT_DOOR = 8.0f; // m: from here on the garage keeps the police away
        if(player.IsDyingOrDead())
            return DEAD;
        if(player.m_nPedState == PED_ARRESTED)
            return TAKEN;
        const bool isPainted = FindPlayerVehicle() && (FindPlayerCoors() - PAINT_SHOP).Magnitude2D() < AT_DOOR;
        return isPainted || player.m_pWanted->m_nWantedLevel == 0 ? FREE : HUNTED;
    }

    static void CleanUp() {
        CPlayerPed *player = FindPlayerPed();
        player->m_pWanted->Reset();
        CPad::GetPad(0)->Clear(false);
        if(CVehicle *vehicle = FindPlayerVehicle())
            vehicle->RemoveDriver();
        CWorld::Remove(player);
        delete player;
        CWorld::ClearExcitingStuffFromArea(ZERO_VECTOR, 5000.0f, true);
    }

    static inline CAutomobile *ms_car;
};

// Prints a table. PELTO_CHASES="PLACES SITUATION STARS" plays a part of it: so many of the ten places; 0 to 3 for one
// situation, 1 to 6 for so many stars, -1 for all.
TEST_F(Chase, DISABLED_GetsHarderWithEachStar) {
    static const Site sites[] = {
        { { 45, -164, 22 }, -90, { 59, -102, 15 } },   { { -104, 40, 10 }, -90, { -67, 72, 10 } },
        { { 262, -34, 10 }, -90, { 214, -43, 11 } },   { { 570, -180, 11 }, 0, { 521, -211, 13 } },
        { { 260, 101, 9 }, -90, { 349, 108, 9 } },     { { 392, 300, 12 }, 180, { 399, 242, 10 } },
        { { 362, -272, 14 }, -90, { 396, -221, 14 } }, { { -60, -100, 20 }, 0, { -30, -56, 17 } },
        { { -150, -128, 27 }, 0, { -108, -61, 20 } },  { { -200, 96, 9 }, -90, { -116, 111, 9 } },
    };
    static const struct {
        const char *name;
        bool isInCar, flees;
    } situations[] = { { "car stands", true, false },
                       { "car flees", true, true },
                       { "foot stands", false, false },
                       { "foot flees", false, true } };
    int places = 10, onlySituation = -1, onlyStars = -1;
    if(const char *wanted = std::getenv("PELTO_CHASES"))
        std::sscanf(wanted, "%d %d %d", &places, &onlySituation, &onlyStars);
    CWeaponInfo::Initialise();
    std::printf("\n            stars  contact  health lost  car lost  dead  taken  hunted  free   after\n");
    for(int situation = 0; situation < 4; situation++)
        for(int stars = 1; stars <= 6; stars++) {
            if((onlySituation >= 0 && situation != onlySituation) || (onlyStars > 0 && stars != onlyStars))
                continue;
            const auto &[name, isInCar, flees] = situations[situation];
            Outcome sum;
            sum.contact = 0.0f;
            int met = 0, ends[NUM_ENDS] = {};
            for(int i = 0; i < places; i++) {
                const Outcome outcome = Play(sites[i], stars, isInCar, flees, static_cast<uint32_t>(i + 1));
                met += outcome.contact >= 0.0f;
                sum.contact += std::max(outcome.contact, 0.0f);
                sum.health += outcome.health;
                sum.dents += outcome.dents;
                sum.time += outcome.time;
                ends[outcome.end]++;
            }
            std::printf("%-11s %d %6.0f s %12.0f %9.0f %5d %6d %7d %5d %5.0f s\n", name, stars,
                        sum.contact / std::max(met, 1), sum.health / places, sum.dents / places, ends[DEAD],
                        ends[TAKEN], ends[HUNTED], ends[FREE], sum.time / places);
        }
}
