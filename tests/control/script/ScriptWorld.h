#pragma once

#include "ScriptText.h"
#include "TempFolder.h"
#include "TestModels.h"
#include "TestWorld.h"
#include "control/script/Script.h"
#include "core/files/FileMgr.h"

// A test world in which a mission script runs, given as text. Globals are read by their number in the text, from 0.
class CScriptWorld : public CTestWorld {
public:
    explicit CScriptWorld(const std::string &text) {
        CFileMgr::Initialise();
        Load(text);
    }

    void Load(const std::string &text) {
        std::string errors;
        const std::vector<uint8_t> script = AssembleScript({ { "test", text } }, errors);
        EXPECT_EQ(errors, "");
        Load(script);
    }
    void Load(const std::vector<uint8_t> &script) {
        folder.Write("data/main.scm", std::string(script.begin(), script.end()));
        CTheScripts::Init();
        main = CTheScripts::StartTestScript();
    }

    void Run(float seconds) { CTestWorld::Run(seconds, CTheScripts::Process); }

    static tScriptParam &Global(int number) {
        return reinterpret_cast<tScriptParam *>(CTheScripts::ScriptSpace + 8)[number];
    }
    static int CountActive() {
        int count = 0;
        for(CRunningScript *script = CTheScripts::pActiveScripts; script; script = script->m_pNext)
            count++;
        return count;
    }

    CTestCity city; // commands look for entities
    TempFolder folder;
    CRunningScript *main = nullptr;
};
