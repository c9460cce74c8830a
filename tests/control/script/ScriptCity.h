#pragma once

#include "ScriptText.h"
#include "TestDemoCity.h"
#include "TestWorld.h"
#include "control/places/Restart.h"
#include "control/script/Script.h"
#include "core/streaming/Streaming.h"
#include "renderer/hud/Radar.h"
#include "weapons/WeaponInfo.h"

// A line of a script from its words.
inline std::string Word(const std::string &word) { return word; }
inline std::string Word(int number) { return std::to_string(number); }
inline std::string Word(float number) { return std::to_string(number); }
template <class... Words>
std::string Line(const Words &...words) {
    std::string line;
    ((line += Word(words) + " "), ...);
    return line;
}

// The market of the demo city, where a mission given as text runs.
class ScriptCity : public testing::Test {
protected:
    ScriptCity() {
        CWeaponInfo::Initialise();
        CRadar::Initialise();
        CRestart::Initialise();
        CStreaming::LoadSceneCollision(market);
    }

    // Globals are read by their number in the text, from 0. Everything runs as one mission.
    void Run(const std::string &text, float seconds = 0.02f) {
        std::string errors;
        const std::vector<uint8_t> script = AssembleScript(
            { { "test", "define X -93.5\ndefine Y 92.0\ndefine Z 9.2\n" + text + "\nend: WAIT 1000\nGOTO end\n" } },
            errors);
        ASSERT_EQ(errors, "");
        CTheScripts::Init();
        memcpy(CTheScripts::ScriptSpace, script.data(), script.size());
        CTheScripts::MainScriptBytes = static_cast<uint32_t>(script.size());
        CTheScripts::ReadObjectNamesFromScript();
        CTheScripts::UpdateObjectIndices();
        CTheScripts::StartTestScript()->m_bIsMissionScript = true;
        world.Run(seconds, CTheScripts::Process);
    }

    // What a condition answers.
    bool Is(const std::string &condition) {
        Run("global yes\nif " + condition + "\n$yes = 1\nend\n");
        return Global(0).i == 1;
    }
    // What a command stores.
    tScriptParam Get(const std::string &command) {
        Run("global value\n" + command + " $value\n");
        return Global(0);
    }

    static tScriptParam &Global(int number) {
        return reinterpret_cast<tScriptParam *>(CTheScripts::ScriptSpace + 8)[number];
    }

    const CVector market{ -93.5f, 92.0f, 9.2f };
    CTestWorld world;
    TestDemoCity city;
};
