#include "run/Days.h"
#include "run/GameRun.h"
#include "run/SideWorks.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <map>
#include <string>
#include <vector>

static const std::string GETS_OUT = "stand 600 60 10 0\nkey F\nwait 3000\ndebug Traffic|No stars\n";

// One game, each day in a program of its own. It wakes up as it fell asleep, also when it is loaded at once.
class DayAfterDay {
public:
    DayAfterDay() {
        m_home.Write("Library/Application Support/Pelto/Pelto.ini", "[VideoMode]\nWidth=320\nHeight=180\n");
    }
    void Play(const std::string &day);
    std::string Evening(const std::string &field) { return m_evening[field]; }

private:
    const TempFolder m_home;
    std::map<std::string, std::string> m_evening; // of the last day's record; nothing before the first
};

void DayAfterDay::Play(const std::string &day) {
    const bool isFirst = m_evening.empty();
    GameRun run((isFirst ? "wait 500\n" : WAKE_UP) + day + GETS_OUT + Sleep(isFirst) + LOAD_IT_AGAIN + "quit\n");
    run.SetEnvironment("HOME", m_home.Path().string());
    if(!isFirst)
        run.SetEnvironment("DUNX_AUTOSHOT_MENU", "1");
    run.SetLimit(3600);
    ASSERT_EQ(run.Play(), 0) << run.Output();
    for(const char *complaint : { "this text did not come", "what it was for did not come" })
        ASSERT_EQ(run.Output().find(complaint), std::string::npos) << run.Output();
    for(const char *field : { "progress", "money", "scripts", "blips", "weapons", "armour", "cars in garages" }) {
        if(!isFirst) {
            EXPECT_EQ(run.Record("morning", field), m_evening[field]) << field;
        }
        m_evening[field] = run.Record("evening", field);
        EXPECT_EQ(run.Record("again", field), m_evening[field]) << field;
    }
    EXPECT_EQ(run.Record("evening", "on a mission"), "0");
    EXPECT_GE(std::atoi(run.Record("evening", "health").c_str()), 100) << "who sleeps is rested";
    EXPECT_EQ(run.Record("again", "assertions"), "0") << run.Output();
}

struct GameDay {
    const char *name;
    std::string play;
};

// Each mission begins where its mark stands, fails with his death, is tried again and passed, and he sleeps upon it.
static std::vector<GameDay> GetStory() {
    static const struct {
        int mission;
        const char *mark;
    } missions[] = {
        { 2, "-86 74" },   { 3, "-86 74" },  { 4, "510 108" }, { 5, "510 108" },    { 6, "-76 124" },
        { 7, "352 -68" },  { 8, "232 4" },   { 15, "232 4" },  { 9, "-66.5 36.5" }, { 10, "-76 124" },
        { 11, "352 -68" }, { 12, "-86 74" }, { 13, "-86 74" }, { 14, "-86 74" },
    };
    std::vector<GameDay> days;
    for(const auto &[mission, mark] : missions) {
        const MissionPlay &play = FindPlay(mission);
        const std::string rest = play.script.substr(play.script.find('\n') + 1);
        const std::string dies = GetDeath(rest) + "wait 9000\nkey ENTER\nwait 2500\n"; // "Try again? Yes"
        days.push_back({ play.name, std::string("stand ") + mark + " 12 0\n" + (mission == 2 ? "" : dies) + rest +
                                        "wait 8500\nkey LSHIFT 300\n" }); // enough of the credits
    }
    return days;
}

// ---------------------------------------------------------------- the town

static std::string Work(const SideWork &work) {
    const std::string endsShift = "hold CAPSLOCK\nawait JOBOFF 9000\nrelease CAPSLOCK\nwait 3000\n";
    const bool goesOn = !work.begins && work.way.empty(); // ice cream is sold out
    return work.Play(true) + (goesOn ? endsShift : "");
}

// He buys armour first.
static std::string WinFrenzy(const std::string &skull) {
    return "until KF_3 8\nstand -80 19 12.1 0\nwait 5000\nstand " + skull +
           "\nfight KF_3/KFLOST/DEAD 130000\nwait 12000\nrepeat\n"; // a night in hospital, too
}

static std::string Jump(const std::string &runUp) {
    return "until JUMPED 8\nstand " + runUp + "\nwait 1500\nkey W 9000\nrepeat\n";
}

// He drives it in, until a lorry fits behind the door, leaves it there, and goes.
static std::string Export(int model, const std::string &door) {
    return "until GA_13/GA_14 3\ndrive " + std::to_string(model) + " " + door +
           " 109 9 180\nwait 4000\nkey W 3000\nwait 1200\nkey F\nwait 4000\nstand " + door +
           " 110 9 180\nwait 8000\nrepeat\n";
}

// The bronze fish.
static std::string CollectFish() {
    static const char *const places[] = {
        "190 125 8.7",    "238 157 8.7",    "385 157 8.7",   "-88 58 9.5",     "-118 -200 30.9", "-150 -128 27",
        "60 -225 18.9",   "-150 -292 19.6", "262 -18 9.8",   "322 16 9.3",     "180 -240 14.1",  "-400 30 9.2",
        "-420 -246 17.6", "-610 -20 8.4",   "-480 100 8.2",  "470 282 9.4",    "392 396 9.8",    "570 -180 10.9",
        "-540 -240 14.2", "-284 240 8.7",   "360 -395 14.7", "640 -280 14.5",  "-434 -98 10",    "598 106 9.5",
        "-218 66 9.1",    "20 66 9",        "8 -130 21",     "-236 -200 20.3", "-76 137 10.4",   "340 -20 55.6",
    };
    std::string play;
    for(const char *place : places)
        play += std::string("stand ") + place + " 0\nwait 600\n";
    return play;
}

static std::string Buy(const std::string &sign) {
    return "stand " + sign + " 0\nwait 1500\nkey TAB\nawait PRBUY 5000\nwait 8000\n";
}

static std::vector<GameDay> GetTown() {
    std::vector<GameDay> days;
    for(const SideWork &work : sideWorks)
        days.push_back({ work.name, Work(work) });
    days.push_back({ "Fish", CollectFish() });
    days.push_back({ "Jumps", Take(141, "-81 98 10 180") + Jump("175 -338 15 270") + Jump("618 -338 15 90") });
    days.push_back({ "Shotgun", WinFrenzy("400 148 8.7 180") });
    days.push_back({ "Club", WinFrenzy("575 -180 11 180") });
    days.push_back({ "Rifle", WinFrenzy("470 290 9.9 180") });
    days.push_back({ "Tommygun", WinFrenzy("-512 52 8.8 180") });
    days.push_back({ "Bottles", WinFrenzy("-440 -182 12.2 180") });
    static const struct {
        const char *door;
        int models[6];
    } lists[] = {
        { "558.5", { 130, 131, 149, 169, 219, 226 } },
        { "567.5", { 205, 221, 135, 139, 151, 175 } },
        { "576.5", { 145, 141, 159, 207, 210, 132 } },
        { "585.5", { 142, 164, 187, 215, 153, 178 } },
    };
    for(const auto &list : lists) {
        std::string play;
        for(const int model : list.models)
            play += Export(model, list.door);
        days.push_back({ list.door, play });
    }
    days.push_back({ "Houses", Buy("-164 112 8.7") + Buy("545 -180 10.5") + Buy("510 112 8.7") + Buy("384 112 8.7") +
                                   Buy("4 118.5 8.9") });
    return days;
}

static void Play(DayAfterDay &game, const std::vector<GameDay> &days) {
    for(const GameDay &day : days) {
        SCOPED_TRACE(day.name);
        ASSERT_NO_FATAL_FAILURE(game.Play(day.play));
    }
}

TEST(WholeGame, DISABLED_TheWholeStory) {
    DayAfterDay game;
    Play(game, GetStory());
}

// From a new game to the last point of the statistics. This takes half an hour:
//     run_tests --gtest_also_run_disabled_tests --gtest_filter='*StoryAndTown*'
TEST(WholeGame, DISABLED_StoryAndTown) {
    DayAfterDay game;
    ASSERT_NO_FATAL_FAILURE(Play(game, GetStory()));
    ASSERT_NO_FATAL_FAILURE(Play(game, GetTown()));
    EXPECT_EQ(game.Evening("progress"), "100.00");
}
