#include "control/traffic/CarAI.h"
#include "control/traffic/RoadBlocks.h"
#include "control/traffic/TrafficWatch.h"
#include "core/events/EventList.h"
#include "core/events/Fire.h"
#include "core/math/General.h"
#include "extras/scenes/vehicles/VehicleScenes.h"
#include "modelinfo/ModelIndices.h"
#include "renderer/water/WaterLevel.h"
#include "skel/ScriptedWay.h"
#include "vehicles/air/Heli.h"
#include "weapons/Weapon.h"
#include "weapons/WeaponInfo.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <span>
#include <vector>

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

    static constexpr int HURRY = 28; // m/s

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

    static void Press(const platform::GamepadState &hands) {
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

private:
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

    static void Flee(CScriptedWay &way) {
        platform::GamepadState hands = {};
        const bool isInCar = FindPlayerVehicle() == ms_car;
        way.Follow(isInCar ? PAINT_SHOP : ms_car->GetPosition(), isInCar ? nullptr : ms_car, hands);
        Press(hands);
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

// How officers on foot hunt him. He has three stars and hides in a yard that he ran into, or runs along the pavements
// for half a minute and is out of breath.
class Hunt : public Chase {
protected:
    struct Report {
        float lived = 0.0f, spared = 0.0f; // s; the second while they stand round him and do nothing
        float stood = 0.0f, roamed = 0.0f; // s; of all officers that nothing but walls and cars kept
        int officers = 0, numStood = 0, numRoamed = 0, numLay = 0, dead = 0, drowned = 0;

        void Add(const Report &other) {
            lived += other.lived, spared += other.spared, stood += other.stood, roamed += other.roamed;
            officers += other.officers, numStood += other.numStood, numRoamed += other.numRoamed;
            numLay += other.numLay;
            dead += other.dead, drowned += other.drowned;
        }
    };
    using Way = std::vector<CVector>; // into the yard, or one place on a pavement

    static Report Play(const Way &way, uint32_t seed, double rate) {
        const float LONGEST = 120.0f, STEP = static_cast<float>(1.0 / rate); // s
        SetScene(way[0], seed, rate);
        CPlayerPed &player = *FindPlayerPed();
        player.m_pWanted->CheatWantedLevel(3);
        CScriptedWay steps;
        steps.SetOut();
        steps.SetHurry(HURRY);
        Report report;
        std::map<int, Officer> officers;
        size_t next = 0;
        float idle = 0.0f; // s
        int node = ThePaths.FindNodeClosestToCoors(way[0], PATH_PED, 100.0f), before = -1;
        const auto isOver = [&] {
            return player.IsDyingOrDead() || player.m_nPedState == PED_ARRESTED || player.bIsInWater;
        };
        for(; report.lived < LONGEST && !isOver(); report.lived += STEP) {
            if(way.size() > 1)
                HideIn(way, next, steps);
            else if(report.lived < 30.0f)
                RunAbout(node, before, steps);
            else
                Press({});
            Step();
            Watch(officers, STEP);
            idle = StandIdle() ? idle + STEP : 0.0f;
            report.spared += idle > 3.0f ? STEP : 0.0f;
        }
        for(const auto &[ref, officer] : officers)
            officer.AddTo(report);
        CleanUp();
        return report;
    }

private:
    // How long he gets no further than `reach`, where that is longer than `patience`.
    struct Delay {
        const char *name;
        float reach, patience; // m, s
        CVector place = { 0.0f, 0.0f, 0.0f };
        float now = 0.0f, inAll = 0.0f; // s

        void Watch(const CPed &ped, bool isHeldUp, float step) {
            const CVector &here = ped.GetPosition();
            if(!isHeldUp || (here - place).Magnitude() > reach) {
                place = here;
                now = 0.0f;
                return;
            }
            const bool wasLong = now > patience;
            now += step;
            if(now <= patience)
                return;
            inAll += wasLong ? step : now;
            if(!wasLong)
                std::printf("%s at %.1f %.1f, on his way to %.1f %.1f\n", name, here.x, here.y, ped.m_vecSeekPos.x,
                            ped.m_vecSeekPos.y);
        }
    };
    struct Officer {
        Delay stands = { "held up", 1.0f, 5.0f }, roams = { "runs to and fro", 7.0f, 12.0f };
        float lies = 0.0f, lay = 0.0f; // s: now, and at most
        bool isDead = false, isDrowned = false;

        void AddTo(Report &report) const {
            report.officers++;
            report.numStood += stands.inAll > 0.0f;
            report.stood += stands.inAll;
            report.numRoamed += roams.inAll > 0.0f;
            report.roamed += roams.inAll;
            report.numLay += lay > 10.0f;
            report.dead += isDead && !isDrowned;
            report.drowned += isDrowned;
        }
    };

    static void SetScene(const CVector &place, uint32_t seed, double rate) {
        mysrand(seed);
        CTimer::ms_fixedStepMs = 1000.0 / rate;
        CStreaming::RequestModel(MODEL_PLAYER, STREAMFLAGS_KEEP);
        CStreaming::LoadAllRequestedModels(false);
        LookFrom(place);
        CWanted::SetMaximumWantedLevel(6);
        CCamera::bFreeCam = true;
        CPlayerPed::SetupPlayerPed(0);
        FindPlayerPed()->Teleport(place + CVector(0.0f, 0.0f, SOLES));
        CRoadBlocks::Init();
        for(double time = 0.0; time < 5.0; time += 1.0 / rate)
            Step();
    }

    static bool IsAt(const CVector &place, float reach) { return (FindPlayerCoors() - place).Magnitude2D() < reach; }
    static void RunTo(const CVector &place, CScriptedWay &steps) {
        platform::GamepadState hands = {};
        steps.Follow(place, nullptr, hands);
        Press(hands);
    }
    static void HideIn(const Way &way, size_t &next, CScriptedWay &steps) {
        if(next + 1 < way.size() && IsAt(way[next], 1.5f))
            next++;
        if(IsAt(way[next], 0.8f))
            Press({});
        else
            RunTo(way[next], steps);
    }
    static void RunAbout(int &node, int &before, CScriptedWay &steps) {
        const CPathNode &here = ThePaths.m_pathNodes[node];
        if(IsAt(here.GetPosition(), 1.5f)) {
            int next = before;
            for(int i = 0; i < 8 && next == before; i++)
                next = ThePaths.GetConnectedIndex(here.firstLink + myrand() % here.numLinks);
            before = node;
            node = next;
        }
        RunTo(ThePaths.m_pathNodes[node].GetPosition(), steps);
    }

    static bool IsHeldUp(const CPed &ped) {
        const CVector chest = ped.GetPosition() + CVector(0.0f, 0.0f, 0.5f);
        return ped.m_nObjective == OBJECTIVE_KILL_CHAR_ON_FOOT && ped.m_pedInObjective == FindPlayerPed() &&
               !CWorld::GetIsLineOfSightClear(chest, FindPlayerCoors(), BUILDINGS | VEHICLES);
    }
    // Some are near enough, and none is at it.
    static bool StandIdle() {
        const float NEAR = 5.0f; // m
        bool isNear = false;
        for(const CPed *ped : *CPools::ms_pPedPool) {
            if(ped->m_nPedType != PEDTYPE_COP || ped->m_bInVehicle || ped->IsDyingOrDead())
                continue;
            if(ped->IsFighting() || ped->m_nPedState == PED_ARREST_PLAYER)
                return false;
            isNear |= ped->IsPedInControl() && IsAt(ped->GetPosition(), NEAR) && !IsHeldUp(*ped);
        }
        return isNear;
    }
    static void Watch(std::map<int, Officer> &officers, float step) {
        for(CPed *ped : *CPools::ms_pPedPool) {
            if(ped->m_nPedType != PEDTYPE_COP || ped->m_bInVehicle)
                continue;
            Officer &officer = officers[CPools::GetPedRef(ped)];
            officer.isDead |= ped->IsDyingOrDead();
            officer.isDrowned |= ped->IsDyingOrDead() && ped->bIsInWater;
            const bool isDown = ped->m_nPedState == PED_FALL || ped->m_nPedState == PED_GETUP;
            officer.lies = isDown ? officer.lies + step : 0.0f;
            officer.lay = std::max(officer.lay, officer.lies);
            const bool isHeldUp = !isDown && !ped->IsDyingOrDead() && IsHeldUp(*ped);
            officer.stands.Watch(*ped, isHeldUp, step);
            officer.roams.Watch(*ped, isHeldUp, step);
        }
    }
};

// Prints a table. PELTO_CHASES="RATE SEED" plays one rate of frames, and with other luck.
TEST_F(Hunt, DISABLED_FindsHimInYardsAndInTheOpen) {
    static const Way yards[] = {
        { { -292, 44.5f, 8.8f }, { -290.5f, 58, 8.5f }, { -319, 55, 8.6f }, { -325, 55, 8.5f } },
        { { -201.5f, -116.5f, 20.8f },
          { -206, -115, 20.3f },
          { -213.5f, -118, 19.7f },
          { -231.5f, -142, 20.3f },
          { -260, -145, 16.3f } },
        { { -268.5f, -202.5f, 15.4f }, { -256.5f, -202.5f, 16.8f }, { -255, -225, 17.6f } },
        { { -231.5f, -31.5f, 11.5f }, { -231.5f, -61.5f, 13.8f }, { -245, -75, 13.8f } },
        { { -231, -18.5f, 11.5f }, { -223.5f, -17, 11.7f }, { -222, -3.5f, 10.9f }, { -240, -5, 10.5f } },
        { { -222.5f, 43.5f, 8.9f }, { -213.5f, 45, 9 }, { -213.5f, 60, 8.7f }, { -230, 60, 8.6f } },
        { { -213, -304.5f, 16.3f }, { -220.5f, -285, 17.6f }, { -225, -285, 17.5f } },
        { { -188, -57, 15.8f }, { -186.5f, -61.5f, 16.4f }, { -170, -60, 17.2f } },
        { { -73.5f, -23, 12.6f }, { -79.5f, -23, 12.7f }, { -85.5f, -50, 16.6f }, { -90, -50, 16.7f } },
        { { -31.5f, -196, 26.3f }, { -31.5f, -205, 25.8f }, { -15, -205, 24.7f } },
        { { -27, -147.5f, 26.8f }, { -25.5f, -135.5f, 25.5f }, { -15, -135.5f, 24.2f }, { -15, -110, 20.8f } },
        { { 11, 36, 8.8f }, { 11, 6, 10.1f }, { 5, 0, 10.6f } },
        { { 46.5f, -59.5f, 12.3f }, { 46.5f, -52, 11.8f }, { 34.5f, -52, 12 }, { 30, -70, 14.1f } },
        { { 102, -91, 12.2f }, { 100.5f, -91, 12.2f }, { 99, -70, 11.4f }, { 75, -70, 12.3f } },
        { { 324, 107.5f, 8.1f }, { 328.5f, 130, 8.2f }, { 330, 130, 8.2f } },
        { { 524, 157, 8.2f }, { 528.5f, 140.5f, 8.2f }, { 530, 130, 8.2f } },
    };
    static const Way open[] = { { { 10, -171, 24 } },
                                { { -143, -75, 19 } },
                                { { -261, -9, 11 } },
                                { { 59, -102, 15 } },
                                { { -67, 72, 10 } },
                                { { 214, -43, 11 } },
                                { { 521, -211, 13 } },
                                { { 349, 108, 9 } },
                                { { 399, 242, 10 } },
                                { { 396, -221, 14 } },
                                { { -30, -56, 17 } },
                                { { -108, -61, 20 } },
                                { { -116, 111, 9 } },
                                { { -406.5f, -65.5f, 9.5f } },
                                { { -340, -109, 10.4f } },
                                { { -268.5f, -202.5f, 15.4f } },
                                { { -213, -304.5f, 16.3f } },
                                { { -73.5f, -23, 12.6f } },
                                { { 26, -300, 15.4f } },
                                { { 99.5f, -160, 15 } },
                                { { 226, 109.5f, 8.2f } },
                                { { 294, -68, 9.4f } },
                                { { 323.5f, -224.5f, 12.7f } },
                                { { 404.5f, 130.5f, 8.2f } },
                                { { 524, 157, 8.2f } } };
    int only = 0, seed = 0;
    if(const char *wanted = std::getenv("PELTO_CHASES"))
        std::sscanf(wanted, "%d %d", &only, &seed);
    CWeaponInfo::Initialise();
    CWaterLevel::Initialise("DATA\\WATER.DAT");
    const auto play = [&](const char *name, std::span<const Way> ways, int rate) {
        Report sum;
        for(const Way &way : ways)
            sum.Add(Play(way, static_cast<uint32_t>(++seed), rate));
        std::printf("%3d frames, %s: he lives %.1f s, %.1f of them spared; of %d officers %d are held up (%.0f s), %d "
                    "run to and fro (%.0f s), "
                    "%d lie for long, %d die, %d drown\n",
                    rate, name, sum.lived / static_cast<float>(ways.size()),
                    sum.spared / static_cast<float>(ways.size()), sum.officers, sum.numStood, sum.stood, sum.numRoamed,
                    sum.roamed, sum.numLay, sum.dead, sum.drowned);
    };
    for(const int rate : { 20, 30, 144 }) {
        if(only > 0 && rate != only)
            continue;
        play("yards", yards, rate);
        play("in the open", open, rate);
    }
}
