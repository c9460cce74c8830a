// The block "SCR" of a saved game: the globals, what the scripts changed in the world, and every running thread. Games
// are saved between missions, so the mission area is not in it.
#include "control/script/Script.h"
#include "core/debug/Debug.h"
#include "core/files/SaveBuffer.h"
#include "core/pools/Pools.h"
#include "entities/Building.h"
#include "entities/Dummy.h"
#include "objects/Object.h"

#include <algorithm>
#include <cstring>
#include <string_view>

// Writes and reads the script block of a saved game. Saving works out the size first and then
// writes the globals, a fixed part with world changes and script file numbers, and one record for
// each active thread. Loading checks the sizes before it touches any state, then calls Init and
// compares the block with the script in memory. If they match, globals, world changes and threads
// are restored; if not, only the kept story values and a few plain fields are taken over and the
// script starts anew. The size constants and the order of writes and reads have to change
// together.
static const uint32_t SIZE_RUNNING_SCRIPT = 136;
static const uint32_t SIZE_SWAP = 16, SIZE_INVISIBILITY = 8;
// From the on-a-mission offset to the numbers of the script file.
static const uint32_t SIZE_FIXED_PART =
    4 + SIZE_SWAP * MAX_NUM_BUILDING_SWAPS + SIZE_INVISIBILITY * MAX_NUM_INVISIBILITY_SETTINGS + 20;
// The 4 is the on-a-mission offset. The closing 20 are the time of the last mission passed, two
// flags with two zero bytes, two sizes, and two 16-bit counts. Together with the swaps and
// invisible entities this has to stay 584, or the offsets counted back from the end go wrong.
static_assert(SIZE_FIXED_PART == 584);
// The header, the size of the globals, the size of the fixed part, the fixed part itself and the
// number of threads.
static const uint32_t SIZE_BESIDE_GLOBALS = SAVE_HEADER_SIZE + 4 + 4 + SIZE_FIXED_PART + 4;

// These numbers are written into saved games, so existing ones must keep their values.
enum SavedPool : uint32_t { POOL_NONE, POOL_TREADABLE, POOL_BUILDING, POOL_OBJECT, POOL_DUMMY };

// Pointers mean nothing in a later run, so an entity is saved as its pool and its place there.
// Index 0 is saved as 1, which leaves 0 free for none.
struct SavedEntity {
    uint32_t pool; // SavedPool
    uint32_t slot; // + 1; 0 for none
};

static SavedEntity FindSlot(CEntity *entity) {
    if(!entity)
        return { POOL_NONE, 0 };
    if(entity->IsDummy())
        return { POOL_DUMMY, static_cast<uint32_t>(CPools::ms_pDummyPool->GetJustIndex(entity) + 1) };
    if(entity->IsObject())
        return { POOL_OBJECT, static_cast<uint32_t>(CPools::ms_pObjectPool->GetJustIndex(entity) + 1) };
    if(!entity->IsBuilding())
        return { POOL_NONE, 0 };
    // Treadables are buildings too but live in a pool of their own. The cast is valid only because
    // the test above has sent everything else away.
    if(static_cast<CBuilding *>(entity)->GetIsATreadable())
        return { POOL_TREADABLE, static_cast<uint32_t>(CPools::ms_pTreadablePool->GetJustIndex(entity) + 1) };
    return { POOL_BUILDING, static_cast<uint32_t>(CPools::ms_pBuildingPool->GetJustIndex(entity) + 1) };
}

template <class T>
static CEntity *GetSlot(const CPool<T> *pool, uint32_t slot) {
    // The slot comes from the file, so it is checked against the pool before 1 is taken off. With
    // a pool of 100, slots 1 to 100 are accepted.
    const bool exists = pool && slot > 0 && slot <= static_cast<uint32_t>(pool->GetSize());
    return exists ? pool->GetSlot(static_cast<int>(slot) - 1) : nullptr;
}

static CEntity *FindEntity(const SavedEntity &saved) {
    switch(saved.pool) {
    case POOL_NONE: return nullptr;
    case POOL_TREADABLE: return GetSlot(CPools::ms_pTreadablePool, saved.slot);
    case POOL_BUILDING: return GetSlot(CPools::ms_pBuildingPool, saved.slot);
    case POOL_OBJECT: return GetSlot(CPools::ms_pObjectPool, saved.slot);
    case POOL_DUMMY: return GetSlot(CPools::ms_pDummyPool, saved.slot);
    default: kx7_assert("false", "src/control/Script5", __LINE__, __func__); return nullptr;
    }
}

// Both ways through the record of one thread, so that they cannot differ.
template <class Buffer, class Script, class Field>
static void Exchange(Buffer &buffer, Script &script, Field field) {
    uint8_t zeros[8] = {};
    // Saving writes zeros here; loading reads the bytes into this local array and drops them, so a
    // thread's real links are never overwritten.
    field(buffer, zeros); // where the list links were
    field(buffer, script.m_abScriptName.text, CTextKey::LENGTH);
    field(buffer, script.m_nIp);
    field(buffer, script.m_anStack);
    field(buffer, script.m_nStackPointer);
    field(buffer, zeros, 2);
    field(buffer, script.m_anLocalVariables);
    field(buffer, script.m_bIsActive);
    field(buffer, script.m_bCondResult);
    field(buffer, script.m_bIsMissionScript);
    field(buffer, script.m_bSkipWakeTime);
    field(buffer, script.m_nWakeTime);
    field(buffer, script.m_nAndOrState);
    field(buffer, script.m_bNotFlag);
    field(buffer, script.m_bDeatharrestEnabled);
    field(buffer, script.m_bDeatharrestExecuted);
    field(buffer, script.m_bMissionFlag);
    field(buffer, zeros, 2);
}

struct WriteField {
    template <class T>
    void operator()(CSaveWriter &writer, const T &value, uint32_t size = sizeof(T)) const {
        writer.WriteBytes(&value, size);
    }
};

struct ReadField {
    template <class T>
    void operator()(CSaveReader &reader, T &value, uint32_t size = sizeof(T)) const {
        reader.ReadBytes(&value, size);
    }
    // Chosen over the template for bool, so that a byte other than 0 or 1 becomes true instead of
    // being copied into a bool that cannot hold it.
    void operator()(CSaveReader &reader, bool &value) const { value = reader.Get<uint8_t>() != 0; }
};

void CRunningScript::Save(CSaveWriter &writer) const { Exchange(writer, *this, WriteField()); }
void CRunningScript::Load(CSaveReader &reader) { Exchange(reader, *this, ReadField()); }

void CTheScripts::SaveAllScripts(uint8_t *buffer, uint32_t *size) {
    // The threads are counted before anything is written, since the size goes into the header. The
    // same list is walked again below and must not change in between.
    uint32_t numActive = 0;
    for(const CRunningScript *script = pActiveScripts; script; script = script->m_pNext)
        numActive++;
    const uint32_t varSpace = GetSizeOfVariableSpace();
    *size = SIZE_BESIDE_GLOBALS + varSpace + SIZE_RUNNING_SCRIPT * numActive;

    CSaveWriter writer(buffer);
    writer.WriteHeader("SCR", *size);
    writer.Write(varSpace);
    writer.WriteBytes(ScriptSpace, varSpace);
    writer.Write(SIZE_FIXED_PART);
    writer.Write(OnAMissionFlag);
    writer.Write(LastMissionPassedTime);
    for(const CBuildingSwap &swap : BuildingSwapArray) {
        writer.Write(FindSlot(swap.m_pBuilding));
        writer.Write(swap.m_nNewModel);
        writer.Write(swap.m_nOldModel);
    }
    for(CEntity *entity : InvisibilitySettingArray)
        writer.Write(FindSlot(entity));
    writer.Write(bUsingAMultiScriptFile);
    writer.Write(bPlayerHasMetVelmora);
    writer.WriteZeros(2);
    writer.Write(MainScriptSize);
    writer.Write(LargestMissionScriptSize);
    writer.Write(NumberOfMissionScripts);
    writer.Write(NumberOfExclusiveMissionScripts);
    writer.Write(numActive);
    for(const CRunningScript *script = pActiveScripts; script; script = script->m_pNext)
        script->Save(writer);
    // The size promised above is given again at the end, where everything has been written.
    writer.Finish(*size);
}

// A block from another script file is told.
static void CompareWithFile(bool isSame, const char *expression) {
    // A difference is only reported here; loading goes on. What may be restored is decided by
    // bStartedAnew.
    if(!isSame)
        kx7_assert(expression, "src/control/Script5", __LINE__, "LoadAllScripts");
}

// How many threads a block holds; -1 when it does not fit its own sizes.
static int CountSavedScripts(const uint8_t *buffer, uint32_t size) {
    // This has to come first: the sizes are unsigned, so the subtraction below would wrap round
    // for a block that is too short.
    if(size < SIZE_BESIDE_GLOBALS)
        return -1;
    uint32_t varSpace, numActive;
    memcpy(&varSpace, buffer + SAVE_HEADER_SIZE, sizeof(varSpace));
    // The story values begin at byte 8, so a smaller space cannot be right. The upper limits keep
    // both the next read and the later copy into ScriptSpace within bounds.
    if(varSpace < 8 || varSpace > SIZE_MAIN_SCRIPT || varSpace > size - SIZE_BESIDE_GLOBALS)
        return -1;
    memcpy(&numActive, buffer + SIZE_BESIDE_GLOBALS - 4 + varSpace, sizeof(numActive));
    // The thread count is limited before the sum counts on it. The size has to match exactly: two
    // threads need 272 bytes behind the rest.
    const bool fits =
        numActive <= NUM_SCRIPTS && size == SIZE_BESIDE_GLOBALS + varSpace + SIZE_RUNNING_SCRIPT * numActive;
    return fits ? static_cast<int>(numActive) : -1;
}

// Empty when the globals are of no story.
static StoryGlobals GetStory(const uint8_t *space, uint32_t size) {
    StoryGlobals story = {};
    const uint32_t first = 8 + sizeof(story);
    if(size < first)
        return story;
    memcpy(&story, space + 8, sizeof(story));
    // The count may come from a file, so it is cut to the whole values that fit behind the record.
    // With 40 bytes left, at most 10 are believed.
    story.numKept = std::min<uint32_t>(story.numKept, (size - first) / sizeof(uint32_t));
    return std::string_view(story.mark, sizeof(story.mark)) == STORY_MARK ? story : StoryGlobals();
}

// Threads can only go on in the code that they were saved in.
static bool IsOfThisScript(const uint8_t *buffer, uint32_t varSpace) {
    uint32_t mainSize;
    // Counted back from the number of threads: that field, the two 16-bit counts, the largest
    // mission size and the main size are 4 bytes each, 16 in all.
    memcpy(&mainSize, buffer + SIZE_BESIDE_GLOBALS - 16 + varSpace, sizeof(mainSize));
    StoryGlobals saved = GetStory(buffer + SAVE_HEADER_SIZE + 4, varSpace);
    const StoryGlobals story = GetStory(CTheScripts::ScriptSpace, CTheScripts::GetSizeOfVariableSpace());
    // Whether a story was taken up says nothing about the code, so this field is made equal before
    // the records are compared. When neither side has a story both records are empty, and the two
    // sizes decide.
    saved.isTakenUp = story.isTakenUp;
    return varSpace == CTheScripts::GetSizeOfVariableSpace() && mainSize == CTheScripts::MainScriptSize &&
           memcmp(&saved, &story, sizeof(story)) == 0;
}

bool CTheScripts::IsStoryTakenUp() { return GetStory(ScriptSpace, GetSizeOfVariableSpace()).isTakenUp != 0; }

// What another version of the same story has kept. Whatever came later in either of them is as in a new game.
static void TakeUpStory(const uint8_t *saved, uint32_t varSpace) {
    const StoryGlobals before = GetStory(saved, varSpace);
    StoryGlobals now = GetStory(CTheScripts::ScriptSpace, CTheScripts::GetSizeOfVariableSpace());
    // Nothing is taken over when the saved game keeps no values or belongs to a story of another
    // name.
    if(before.numKept == 0 || memcmp(now.name, before.name, sizeof(now.name)) != 0)
        return;
    now.isTakenUp = 1;
    memcpy(CTheScripts::ScriptSpace + 8, &now, sizeof(now));
    const uint32_t first = 8 + sizeof(now);
    // Only values that both versions keep are copied. With 100 saved and 120 now, 400 bytes are
    // copied and the last 20 values stay as they are.
    memcpy(CTheScripts::ScriptSpace + first, saved + first, std::min(now.numKept, before.numKept) * sizeof(uint32_t));
}

static void LoadWorldChanges(CSaveReader &reader) {
    for(CBuildingSwap &swap : CTheScripts::BuildingSwapArray) {
        CEntity *building = FindEntity(reader.Get<SavedEntity>());
        // Both models are read even when the building is not found, so that the reader stays in
        // step with the records.
        reader.Read(swap.m_nNewModel);
        reader.Read(swap.m_nOldModel);
        if(building && building->IsBuilding()) {
            swap.m_pBuilding = static_cast<CBuilding *>(building);
            swap.m_pBuilding->ReplaceWithNewModel(swap.m_nNewModel);
        }
    }
    for(CEntity *&entity : CTheScripts::InvisibilitySettingArray) {
        entity = FindEntity(reader.Get<SavedEntity>());
        if(entity)
            entity->bIsVisible = false;
    }
}

static void LoadThreads(CSaveReader &reader, int count) {
    for(int i = 0; i < count; i++) {
        // The start address 0 is only a placeholder: Load puts the saved one in its place, along
        // with the name, stack and local variables.
        CRunningScript *script = CTheScripts::StartNewScript(0);
        script->Load(reader);
        script->m_bIsActive = true;
        // The pointer comes from the file and would index past the stack array, so such a thread
        // ends before it can run.
        if(script->m_nStackPointer > MAX_STACK_DEPTH) {
            kx7_debug("[DBG]: script %s was saved with a damaged stack\n", script->m_abScriptName.text);
            script->Terminate();
        }
    }
}

bool CTheScripts::LoadAllScripts(uint8_t *buffer, uint32_t size) {
    // Checked before Init, so a block that does not fit leaves the present state as it was.
    const int numActive = CountSavedScripts(buffer, size);
    if(numActive < 0) {
        kx7_debug("[DBG]: the saved scripts do not fit their own sizes\n");
        return false;
    }
    Init();
    CSaveReader reader(buffer, size);
    reader.ReadHeader("SCR");
    const uint32_t varSpace = reader.Get<uint32_t>();
    // Init has to run before this, because the comparison reads ScriptSpace and MainScriptSize.
    bStartedAnew = !IsOfThisScript(buffer, varSpace);
    if(bStartedAnew)
        TakeUpStory(buffer + SAVE_HEADER_SIZE + sizeof(varSpace), varSpace);
    else
        memcpy(ScriptSpace, buffer + SAVE_HEADER_SIZE + sizeof(varSpace), varSpace);
    reader.Skip(varSpace);
    CompareWithFile(reader.Get<uint32_t>() == SIZE_FIXED_PART,
                    "tmp == sizeof(CTheScripts::OnAMissionFlag) + 4 * sizeof(uint32) * MAX_NUM_BUILDING_SWAPS + 2 * "
                    "sizeof(uint32) * MAX_NUM_INVISIBILITY_SETTINGS + 5 * sizeof(uint32)");
    // Held back in a local because it is an offset into the saved script's globals, which may mean
    // something else in a changed script.
    const uint32_t missionFlag = reader.Get<uint32_t>();
    reader.Read(LastMissionPassedTime);
    if(bStartedAnew) {
        // Slots and models are not applied to a story that starts anew, but the reader has to pass
        // them to reach the fields behind.
        reader.Skip(SIZE_SWAP * MAX_NUM_BUILDING_SWAPS + SIZE_INVISIBILITY * MAX_NUM_INVISIBILITY_SETTINGS);
    } else {
        OnAMissionFlag = missionFlag;
        LoadWorldChanges(reader);
    }
    CompareWithFile((reader.Get<uint8_t>() != 0) == bUsingAMultiScriptFile, "tmpBool == bUsingAMultiScriptFile");
    bPlayerHasMetVelmora = reader.Get<uint8_t>() != 0;
    reader.Skip(2);
    CompareWithFile(reader.Get<uint32_t>() == MainScriptSize, "tmp == MainScriptSize");
    CompareWithFile(reader.Get<uint32_t>() == LargestMissionScriptSize, "tmp == LargestMissionScriptSize");
    CompareWithFile(reader.Get<uint16_t>() == NumberOfMissionScripts, "tmp16 == NumberOfMissionScripts");
    CompareWithFile(reader.Get<uint16_t>() == NumberOfExclusiveMissionScripts,
                    "tmp16 == NumberOfExclusiveMissionScripts");
    // The number of threads, which CountSavedScripts has read already.
    reader.Skip(4);
    if(bStartedAnew) {
        kx7_debug("[DBG]: the saved game is of another mission script, which starts anew\n");
        // The saved threads are left unread, since their addresses belong to other code.
        return StartTestScript() != nullptr;
    }
    LoadThreads(reader, numActive);
    return reader.Finish();
}
