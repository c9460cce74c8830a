#include "extras/scenes/SaveScenes.h"

#include "audio/AudioScriptObject.h"
#include "control/places/Garages.h"
#include "control/replay/Replay.h"
#include "control/script/Script.h"
#include "core/debug/Debug.h"
#include "core/math/Random.h"
#include "core/menu/Frontend.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "core/world/World.h"
#include "extras/debugmenu/debugmenu.h"
#include "objects/Object.h"
#include "objects/ParticleObject.h"
#include "peds/player/PlayerPed.h"
#include "save/GenericGameStorage.h"
#include "save/PCSave.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <numeric>

static void PrintSlots() {
    for(int slot = 0; slot <= SAVE_SLOT_AUTOMATIC; slot++) {
        CSaveImage image;
        const std::string name = C_PcSave::MakeValidSaveName(slot);
        if(!PcSaveHelper.Read(name.c_str(), image)) {
            kx7_debug("%s: %s\n", name.c_str(),
                      PcSaveHelper.nErrorCode == SAVEERROR_OPEN ? "there is none" : "damaged");
            continue;
        }
        kx7_debug("%s: %d chunks\n", name.c_str(), image.GetNumChunks());
        for(int i = 0; i < image.GetNumChunks(); i++)
            kx7_debug("    %2d: %6u bytes\n", i + 1, image.GetChunk(i).size);
    }
}

// ---------------------------------------------------------------- the same game comes back

static bool isComparing;

struct SavedThread {
    uint8_t bytes[136];
};
struct SavedEmitter {
    uint8_t bytes[132];
};
const int CHUNK_EMITTERS = 15;
const size_t FIRST_EMITTER = 8; // behind the block's size and their number

// Loaded threads, and what throws water or smoke, take their turns the other way round.
static void TurnRound(int number, std::vector<uint8_t> &chunk) {
    if(number == SAVE_CHUNK_SIMPLE_VARIABLES) {
        size_t count = 0;
        for(const CRunningScript *script = CTheScripts::pActiveScripts; script; script = script->m_pNext)
            count++;
        SavedThread *const end = reinterpret_cast<SavedThread *>(chunk.data() + chunk.size());
        std::reverse(end - count, end);
    } else if(number == CHUNK_EMITTERS) { // one more record than there are stands at the end
        SavedEmitter *const first = reinterpret_cast<SavedEmitter *>(chunk.data() + FIRST_EMITTER);
        std::reverse(first, first + (chunk.size() - FIRST_EMITTER) / sizeof(SavedEmitter) - 1);
    }
}

// What a file holds of the moment alone.
static const struct {
    int chunk;
    size_t first, size, stride, count; // of records
} ofTheMoment[] = {
    { SAVE_CHUNK_SIMPLE_VARIABLES, 48, 16, 16, 1 }, // when it was saved
    { SAVE_CHUNK_SIMPLE_VARIABLES, 108, 4, 4, 1 },  // how slowly time went: adrenaline wears off
    { 1, 70, 1, 4, 3 },                             // the last digits of where he sits: a bike leans
    { 1, 1054, 8, 24, NUM_WEAPON_SLOTS },           // what his weapons were doing, and what was in their clips
    { 1, 1066, 4, 24, NUM_WEAPON_SLOTS },           // when they fire again
    { 2, 1988, 4, 168, NUM_GARAGES },               // in which pool doors lie: far ones are dummies
    { 5, 26, 6, 88, NUM_OBJECTS },                  // pickups turn and grow all the time
    { CHUNK_EMITTERS, FIRST_EMITTER + 98, 4, sizeof(SavedEmitter), NUM_PARTICLE_OBJECTS }, // near ones take turns
};

static std::vector<uint8_t> GetChunk(const CSaveImage &image, int number) {
    const CSaveImage::Block chunk = image.GetChunk(number);
    std::vector<uint8_t> bytes(chunk.data, chunk.data + chunk.size);
    for(const auto &row : ofTheMoment)
        for(size_t i = 0, at = row.first; row.chunk == number && i < row.count && at + row.size <= bytes.size();
            i++, at += row.stride)
            std::fill_n(bytes.begin() + static_cast<ptrdiff_t>(at), row.size, uint8_t(0));
    return bytes;
}

static uint32_t PrintDifferences(int number, const std::vector<uint8_t> &file, const std::vector<uint8_t> &now) {
    const size_t WORD = sizeof(uint32_t);
    uint32_t differing = file.size() != now.size();
    if(differing)
        kx7_debug("[DBG]: chunk %d had %zu bytes, now %zu\n", number, file.size(), now.size());
    for(size_t at = 0; at + WORD <= std::min(file.size(), now.size()); at += WORD) {
        if(memcmp(&file[at], &now[at], WORD) == 0)
            continue;
        uint32_t before, after;
        memcpy(&before, &file[at], WORD);
        memcpy(&after, &now[at], WORD);
        if(differing++ < 20)
            kx7_debug("[DBG]: chunk %d, byte %zu: %08x is now %08x\n", number, at, before, after);
    }
    return differing;
}

void CSaveScenes::CompareLoadedGame() {
    if(!isComparing)
        return;
    CSaveImage file, again, now;
    if(!PcSaveHelper.Read(LoadFileName.c_str(), file))
        return;
    const size_t KIND = 67;
    IsQuickSave = file.GetChunk(SAVE_CHUNK_SIMPLE_VARIABLES).data[KIND];
    const bool isSaved = GenericSave(again) && now.Take(again.GetBytes());
    IsQuickSave = SAVEKIND_MENU;
    if(!isSaved)
        return kx7_usererror("the loaded game cannot be saved again");
    uint32_t differing = 0;
    for(int i = 0; i < std::min(file.GetNumChunks(), now.GetNumChunks()); i++) {
        std::vector<uint8_t> bytes = GetChunk(now, i);
        TurnRound(i, bytes);
        differing += PrintDifferences(i, GetChunk(file, i), bytes);
    }
    kx7_debug("[DBG]: saved again, %u words of the loaded game differ\n", differing);
}

// In a mission, a replay or the door of his car no game is ever saved.
static bool IsGoodMoment() {
    const CPlayerPed *player = FindPlayerPed();
    const bool isAtDoor = player && player->m_bInVehicle && player->m_nPedState != PED_DRIVING;
    return !CTheScripts::IsPlayerOnAMission() && !CReplay::IsPlayingBack() && !isAtDoor;
}

static bool wantsToSaveAndLoad; // as soon as he could

static void SaveAndLoad() {
    if(!wantsToSaveAndLoad || !IsGoodMoment())
        return;
    if(CPlayerPed *player = FindPlayerPed(); player && player->m_bInVehicle)
        player->SetPedPositionInCar(); // an input script may just have moved it away below him
    if(!SaveGameForPause(SAVEKIND_AT_ANY_TIME))
        return;
    wantsToSaveAndLoad = false;
    isComparing = CheckSlotDataValid(SAVE_SLOT_AUTOMATIC);
    FrontEndMenuManager.m_nSelectedSaveSlot = SAVE_SLOT_AUTOMATIC;
    FrontEndMenuManager.m_bWantToLoad = FrontEndMenuManager.m_bRestartRequested = isComparing;
}

// ---------------------------------------------------------------- damaged games

static bool isLoadingDamaged;
static int32_t gamesInFrame = 1;
static CSaveImage good;
static uint32_t numGames, numBlocks;

static uint32_t Random(uint32_t limit) {
    return (static_cast<uint32_t>(myrand() & 0x7FFF) << 15 | (myrand() & 0x7FFF)) % limit;
}

// A few numbers of it become others, most of them such as nobody expects.
static void Damage(uint8_t *data, uint32_t size) {
    static const uint32_t numbers[] = { 0,          1,          0xFFFFFFFF, 0x7FFFFFFF, 0x80000000,
                                        0x7FC00000, 0x7F800000, 0xFF800000, 0x7149F2CA, 0xFF,
                                        0x7F,       0x10000,    1000 };
    for(uint32_t i = Random(12) + 1; i > 0 && size >= sizeof(uint32_t); i--) {
        const uint32_t place = Random(size - 3);
        if(Random(3) == 0)
            data[place] = static_cast<uint8_t>(Random(256));
        else
            memcpy(data + place, &numbers[Random(std::size(numbers))], sizeof(uint32_t));
    }
}

static CSaveImage DamageAll() {
    std::vector<uint8_t> bytes = good.GetBytes();
    for(int i = 0; i < NUM_SAVE_CHUNKS; i++) {
        const CSaveImage::Block chunk = good.GetChunk(i);
        const uint32_t sizeOfBlock = i == SAVE_CHUNK_SIMPLE_VARIABLES ? 0 : sizeof(uint32_t);
        Damage(bytes.data() + (chunk.data - good.GetBytes().data()) + sizeOfBlock, chunk.size - sizeOfBlock);
    }
    const uint32_t sum = std::accumulate(bytes.begin(), bytes.end() - sizeof(uint32_t), 0u);
    memcpy(&bytes[bytes.size() - sizeof(sum)], &sum, sizeof(sum));
    CSaveImage image;
    image.Take(std::move(bytes));
    return image;
}

template <class Pool>
static void Clear(Pool &pool) {
    for(auto *entity : pool)
        CWorld::RemoveAndDelete(entity);
}

// As a new game is before it is filled.
static void ClearWorld() {
    Clear(*CPools::ms_pPedPool);
    Clear(*CPools::ms_pVehiclePool);
    CObject::DeleteAllMissionObjects();
    for(cAudioScriptObject *object : *CPools::ms_pAudioScriptObjectPool)
        delete object;
}

// These two read files, which takes longer than everything else.
static bool IsSlow(int chunk) { return chunk == SAVE_CHUNK_SIMPLE_VARIABLES || chunk == SAVE_CHUNK_STREAMING; }

static void Load(const CSaveImage &image) {
    ClearWorld();
    for(int chunk = 0; chunk < NUM_SAVE_CHUNKS; chunk++) {
        if(IsSlow(chunk) && Random(8) > 0)
            continue;
        numBlocks++;
        if(!LoadSaveChunk(image, chunk))
            LoadSaveChunk(good, chunk);
    }
}

void CSaveScenes::Process() {
    SaveAndLoad();
    if(!isLoadingDamaged)
        return;
    if(good.GetBytes().empty()) {
        CSaveImage image;
        GenericSave(image);
        good.Take(image.GetBytes());
    }
    for(int i = 0; i < gamesInFrame; i++)
        Load(DamageAll());
    numGames += static_cast<uint32_t>(gamesInFrame);
    if(numGames % 1000 < static_cast<uint32_t>(gamesInFrame))
        kx7_tell("%u damaged blocks were loaded; %d entry nodes, %d objects", numBlocks,
                 CPools::ms_pEntryInfoNodePool->GetNoOfUsedSpaces(), CPools::ms_pObjectPool->GetNoOfUsedSpaces());
}

void CSaveScenes::Init() {
    const char *const PAGE = "Saves";
    DebugMenuAddCmd(PAGE, "Save here", [] {
        if(!CTheScripts::IsPlayerOnAMission()) // it could not go on
            FrontEndMenuManager.m_bSaveMenuRequested = true;
    });
    DebugMenuAddCmd(PAGE, "Save as before a mission", [] { SaveGameForPause(SAVEKIND_BEFORE_MISSION); });
    DebugMenuAddCmd(PAGE, "Save and load this moment", [] { wantsToSaveAndLoad = true; });
    DebugMenuAddVarBool(PAGE, "Compare loaded games with their files", &isComparing, nullptr);
    DebugMenuAddCmd(PAGE, "Print what the files hold", PrintSlots);
    DebugMenuAddVarBool(PAGE, "Load damaged games all the time", &isLoadingDamaged, nullptr);
    DebugMenuAddInt32(PAGE, "So many in a frame", &gamesInFrame, nullptr, 1, 1, 100, nullptr);
}
