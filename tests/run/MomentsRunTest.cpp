#include "run/DayScenes.h"
#include "run/GameRun.h"
#include "run/MissionPlays.h"

#include <gtest/gtest.h>

#include <iterator>
#include <random>
#include <set>
#include <sstream>
#include <string>
#include <vector>

// What he owns and leaves behind in the town, beside what people do there all day.
static const DayScene ownScenes[] = {
    { "is in a frenzy", "stand 400 145 9 0\nkey W 700\nwait 1200\nclick left 1500\nwait 700\n" },
    { "finds a fish", "stand 190 121 9 0\nkey W 900\nstand 238 153 9 0\nkey W 900\n" },
    { "buys guns", "debug Places|$10000\nstand -81.7 19 11.6 90\nkey W 700\nwait 300\nclick left 700\nscroll 1\n" },
    { "buys a house", "debug Places|$10000\nstand -164 108.5 9 0\nkey W 800\nkey TAB\nwait 900\n" },
    { "parks at home", "drive 143 -257 104 9 0\nwait 2500\nkey W 3300\nkey S 300\nkey F\nwait 2500\n"
                       "stand -257 98 9 0\nwait 4500\n" },
    { "parks a wreck at home", "drive 140 -257 104 9 0\ndebug Spawn|Hit the last one in front\nwait 2500\n"
                               "key W 3300\nkey S 300\nkey F\nwait 2500\nstand -257 98 9 0\nwait 4500\n" },
    { "dresses", "stand -90 20 12.5 0\nkey W 900\nwait 2500\n" },
    { "has his car sprayed", "debug Places|$10000\ndebug Traffic|Two stars\ndrive 135 500 110 9 0\nkey W 2100\n"
                             "key S 300\nwait 4500\n" },
    { "drives a taxi", "drive 150 373 100 9 180\nwait 500\nkey CAPSLOCK 200\nwait 2500\nkey F\nwait 4500\n" },
    { "drives a bomb", "debug Places|$10000\ndrive 137 217 104 9 0\nkey W 1800\nkey S 300\nwait 4000\n" },
    { "hears the radio", "drive 141 204 98 9 270\nwait 900\nkey R\nwait 400\nkey R\nwait 1200\nhold W\nwait 900\n"
                         "release W\n" },
    { "breaks things", "stand -62 40 10 90\ndebug Physics|Drop one of everything before the camera\nwait 900\n"
                       "debug Weapons|A row of barrels goes up\ndebug Effects|The nearest pane breaks\nwait 900\n" },
    { "swims", "stand 0 240 6 0\nhold W\nwait 1500\nrelease W\n" },
    { "falls", "stand -62 40 40 90\nwait 800\n" },
    { "works his way up",
      "debug Player|One more star\ndebug HUD|Armour and money\ndebug Player|Adrenaline\nwait 600\n" },
    { "has stolen an ambulance", "drive 146 235 -50 11 0\nwait 300\nkey CAPSLOCK 200\nwait 3000\nkey F\nwait 3500\n" },
};

namespace {

const std::string SCENE = "the player ";

class Chance {
public:
    explicit Chance(int seed) : m_numbers(static_cast<unsigned>(seed)) {}
    int Below(size_t limit) { return static_cast<int>(m_numbers() % limit); }

private:
    std::mt19937 m_numbers;
};

// As far as one of its lines; what is held is let go then.
std::string CutSomewhere(const std::string &script, Chance &chance) {
    std::vector<std::string> lines;
    std::istringstream stream(script);
    for(std::string line; std::getline(stream, line);)
        lines.push_back(line);
    std::string cut;
    std::set<std::string> held;
    const int end = chance.Below(lines.size()) + 1;
    for(int i = 0; i < end; i++) {
        cut += lines[i] + "\n";
        if(lines[i].starts_with("hold "))
            held.insert(lines[i].substr(5));
        else if(lines[i].starts_with("release "))
            held.erase(lines[i].substr(8));
    }
    cut += "wait " + std::to_string(chance.Below(600) + 1) + "\n";
    for(const std::string &key : held)
        cut += "release " + key + "\n";
    return cut;
}

// Not the last three, in bed and among saved games: those would end the scene in a menu.
const DayScene &ChooseScene(Chance &chance) {
    const size_t numDay = std::size(dayScenes) - 3, numOwn = std::size(ownScenes);
    const size_t chosen = static_cast<size_t>(chance.Below(numDay + numOwn));
    return chosen < numDay ? dayScenes[chosen] : ownScenes[chosen - numDay];
}

std::string PlayToSomeMoment(Chance &chance) {
    const DayScene &first = ChooseScene(chance), &second = ChooseScene(chance);
    return "say " + (SCENE + first.name) + ", then " + second.name + "\nweather " + std::to_string(chance.Below(6)) +
           "\n" + first.script + CutSomewhere(second.script, chance);
}

// What was played and what came back otherwise.
std::string FindDifferences(const std::string &output) {
    std::string scene, found;
    std::istringstream stream(output);
    for(std::string line; std::getline(stream, line);)
        if(line.find(SCENE) != std::string::npos)
            scene = line;
        else if(line.find("[DBG]: chunk ") != std::string::npos) {
            found += scene + (scene.empty() ? "" : "\n") + line + "\n";
            scene.clear();
        }
    return found;
}

// Before which replays the world was another one than behind them.
std::string FindChangedWorlds(const std::string &output) {
    const std::string ASIDE = "the world is put aside: ", BACK = "the world is back: ";
    std::string scene, world, found;
    std::istringstream stream(output);
    for(std::string line; std::getline(stream, line);)
        if(line.find(SCENE) != std::string::npos)
            scene = line;
        else if(const size_t at = line.find(ASIDE); at != std::string::npos)
            world = line.substr(at + ASIDE.size());
        else if(const size_t back = line.find(BACK);
                back != std::string::npos && line.substr(back + BACK.size()) != world)
            found += scene + "\n";
    return found;
}

size_t Count(const std::string &output, const std::string &words) {
    size_t count = 0;
    for(size_t at = 0; (at = output.find(words, at)) != std::string::npos; at += words.size())
        count++;
    return count;
}

} // namespace

static const int MOMENTS = 10; // of one run

// Whatever he does and whenever that is. A hundred moments take ten minutes. After a change of what saved games hold,
// or of what lives in the pools:
//     run_tests --gtest_also_run_disabled_tests --gtest_filter='*AnyMoment*'
class AnyMoment : public testing::TestWithParam<int> {
protected:
    // Afterwards the game is still whole.
    std::string Play(std::string script) {
        const char *const rates[] = { "30", "20", "144" };
        GameRun run("wait 500\n" + script + "shot end\nquit\n");
        run.SetWindow(320, 180);
        run.SetLimit(900);
        run.SetEnvironment("DUNX_AUTOSHOT_RATE", rates[GetParam() % std::size(rates)]);
        EXPECT_EQ(run.Play(), 0) << run.Output();
        EXPECT_EQ(run.Record("end", "assertions"), "0") << run.Output();
        EXPECT_EQ(run.Record("end", "lost"), "0");
        return run.Output();
    }
};

// What was saved comes back, to the last byte.
TEST_P(AnyMoment, ComesBackWhenItIsLoaded) {
    Chance chance(GetParam());
    std::string script;
    for(int i = 0; i < MOMENTS; i++)
        script += PlayToSomeMoment(chance) + "debug Saves|Save and load this moment\nwait 500\n";
    const std::string output = Play(script);
    EXPECT_GT(Count(output, "words of the loaded game differ"), size_t(MOMENTS) / 2);
    EXPECT_EQ(FindDifferences(output), "");
}

// The last one lies within a mission.
TEST_P(AnyMoment, IsTheSameAfterAReplay) {
    const std::string REPLAY = "key F1\nwait 300\nkey F1\nwait 300\n";
    Chance chance(GetParam() + 1000);
    std::string script;
    for(int i = 1; i < MOMENTS; i++)
        script += PlayToSomeMoment(chance) + REPLAY;
    const MissionPlay &mission = missionPlays[chance.Below(std::size(missionPlays))];
    script += "say " + (SCENE + "is in ") + mission.name + "\n" + CutSomewhere(mission.script, chance) + REPLAY;
    const std::string output = Play(script);
    EXPECT_GT(Count(output, "the world is put aside"), size_t(MOMENTS) / 2);
    EXPECT_EQ(FindChangedWorlds(output), "");
}

INSTANTIATE_TEST_SUITE_P(DISABLED_, AnyMoment, testing::Range(0, 11));
