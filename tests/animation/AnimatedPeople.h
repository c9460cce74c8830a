#pragma once

#include "DemoArchive.h"
#include "TestEngine.h"
#include "TestModels.h"
#include "animation/AnimManager.h"
#include "animation/AnimTables.h"
#include "animation/RpAnimBlend.h"
#include "core/files/FileMgr.h"
#include "core/level/FileLoader.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/PedModelInfo.h"
#include "rw/RwHelper.h"
#include "rw/TxdStore.h"

#include <cstring>
#include <memory>

// The demo city's people and all of their animations, without the rest of the game.
class AnimatedPeople {
public:
    AnimatedPeople() {
        CFileMgr::Initialise();
        CTxdStore::Initialise();
        CModelInfo::Initialise();
        CAnimManager::Initialise();
        std::vector<uint8_t> person = DemoArchive("police.dff")["police.dff"];
        for(const int id : { 0, 1 }) { // the player, and everybody else
            CPedModelInfo *model = CModelInfo::AddPedModel(id);
            model->SetName("police");
            model->SetTexDictionary("police");
            LoadFile(person, [id](RwStream *stream) { CFileLoader::LoadClumpFile(stream, id); });
        }

        const std::filesystem::path before = std::filesystem::current_path();
        std::filesystem::current_path(TestData(""));
        CAnimManager::LoadAnimFiles();
        std::filesystem::current_path(before);
        for(auto &[name, file] : DemoArchive(".ifp"))
            LoadFile(file, [](RwStream *stream) { CAnimManager::LoadAnimFile(stream, true, nullptr); });
        CAnimManager::CreateAnimAssocGroups();
    }
    ~AnimatedPeople() {
        CAnimManager::Shutdown();
        CModelInfo::ShutDown();
    }

    template <class Load>
    static void LoadFile(std::vector<uint8_t> &file, Load load) {
        RwMemoryBlock block = { file.data(), static_cast<uint32_t>(file.size()) };
        RwStream *stream = RwStreamOpen(rwSTREAMMEMORY, rwSTREAMREAD, &block);
        load(stream);
        RwStreamClose(stream, nullptr);
    }

private:
    TestEngine m_engine;
    CTestCity m_city;
};

// One of them.
class AnimatedPerson {
public:
    RpClump *const clump = static_cast<RpClump *>(CModelInfo::GetModelInfo(1)->CreateInstance());
    CVector step = { 0.0f, 0.0f, 0.0f }; // of the last update
    CVector way = { 0.0f, 0.0f, 0.0f };  // since the start

    AnimatedPerson() {
        RpAnimBlendClumpInit(clump);
        RpAnimBlendClumpGetData(clump)->velocity = &step;
    }
    ~AnimatedPerson() {
        RpClumpForAllAtomics(clump, AtomicRemoveAnimFromSkinCB, nullptr);
        RpClumpDestroy(clump);
    }
    AnimatedPerson(const AnimatedPerson &) = delete;

    void Update(float seconds, bool onScreen = true) {
        step = ZERO_VECTOR;
        RpAnimBlendClumpUpdateAnimations(clump, seconds, onScreen);
        way += step;
    }
    int CountAnimations() const {
        int count = 0;
        for(CAnimBlendLink *link = RpAnimBlendClumpGetData(clump)->link.next; link; link = link->next)
            count++;
        return count;
    }
    const rw::HAnimInterpFrame &GetBone(int i) const { return *RpAnimBlendClumpGetData(clump)->frames[i].bone; }
    int GetNumBones() const { return RpAnimBlendClumpGetData(clump)->numFrames; }
};
