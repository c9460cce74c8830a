#include "collision/ColStore.h"

#include "collision/ColModel.h"
#include "control/script/Script.h"
#include "core/camera/Camera.h"
#include "core/debug/Debug.h"
#include "core/game/Timer.h"
#include "core/level/FileLoader.h"
#include "core/menu/Frontend.h"
#include "core/streaming/Streaming.h"
#include "core/world/SectorBoxes.h"
#include "extras/debugmenu/debugmenu.h"
#include "modelinfo/BaseModelInfo.h"
#include "modelinfo/ModelInfo.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

#include <strings.h>

// How far inside its area a position must lie before a slot counts, in metres. The player alone needs no margin: what
// is asked for in advance must not flicker at the border of two areas.
const float POSTED_MARGIN = 119.0f;
const float REQUEST_MARGIN = 115.0f;
const float ENSURE_MARGIN = 110.0f;
const float MISSION_MARGIN = 80.0f;

CPool<ColDef> *CColStore::ms_pColPool;
bool CColStore::ms_bHasNeededPosn;
CVector2D CColStore::ms_vecNeededPosn;
bool CColStore::bDispColInMem;

// ---------------------------------------------------------------- slots

void CColStore::Initialise() {
    if(ms_pColPool)
        return;
    ms_pColPool = new CPool<ColDef>(NUM_COL_SLOTS, sizeof(ColDef));
    AddColSlot("generic");
    static const MenuEntry *entry =
        DebugMenuAddVarBool("Debug", "Display collision in memory", &bDispColInMem, nullptr);
    static_cast<void>(entry);
}

void CColStore::Shutdown() {
    for(int slot = 0; slot < NUM_COL_SLOTS; slot++)
        RemoveColSlot(slot);
    delete ms_pColPool;
    ms_pColPool = nullptr;
}

ColDef *CColStore::GetSlot(int slot) {
    if(!KX7_CHECK(slot >= 0) || !KX7_CHECK(ms_pColPool) || !KX7_CHECK(slot < ms_pColPool->GetSize()))
        return nullptr;
    return ms_pColPool->GetSlot(slot);
}

int CColStore::AddColSlot(const char *name) {
    ColDef *def = static_cast<ColDef *>(ms_pColPool->New(sizeof(ColDef)));
    if(!KX7_CHECK(def))
        return -1;
    new(def) ColDef;
    snprintf(def->name, sizeof(def->name), "%s", name);
    return ms_pColPool->GetJustIndex(def);
}

void CColStore::RemoveColSlot(int slot) {
    ColDef *def = GetSlot(slot);
    if(!def)
        return;
    if(def->isLoaded)
        RemoveCol(slot);
    ms_pColPool->Delete(def);
}

int CColStore::FindColSlot(const char *name) {
    for(int slot = 0; slot < NUM_COL_SLOTS; slot++) {
        const ColDef *def = GetSlot(slot);
        if(def && strncasecmp(def->name, name, sizeof(def->name) - 1) == 0)
            return slot;
    }
    return -1;
}

const char *CColStore::GetColName(int slot) {
    const ColDef *def = GetSlot(slot);
    return def ? def->name : "";
}

CRect &CColStore::GetBoundingBox(int slot) {
    static CRect nowhere;
    ColDef *def = GetSlot(slot);
    return def ? def->area : nowhere = CRect();
}

void CColStore::IncludeModelIndex(int slot, int id) {
    if(ColDef *def = GetSlot(slot)) {
        def->minIndex = static_cast<int16_t>(std::min<int>(def->minIndex, id));
        def->maxIndex = static_cast<int16_t>(std::max<int>(def->maxIndex, id));
    }
}

// ---------------------------------------------------------------- files

bool CColStore::LoadCol(int slot, const uint8_t *buffer, int size) {
    ColDef *def = GetSlot(slot);
    if(!def || size < 0)
        return false;
    const bool knowsItsModels = def->maxIndex >= def->minIndex;
    def->isLoaded = knowsItsModels ? CFileLoader::LoadCollisionFile(buffer, size, slot)
                                   : CFileLoader::LoadCollisionFileFirstTime(buffer, size, slot);
    CSectorBoxes::Forget(); // the models may have other sizes now
    if(!def->isLoaded)
        kx7_debug("[DBG]: Failed to load Collision\n");
    return def->isLoaded;
}

void CColStore::RemoveCol(int slot) {
    ColDef *def = GetSlot(slot);
    if(!def)
        return;
    def->isLoaded = false;
    for(int id = std::max<int>(def->minIndex, 0); id <= def->maxIndex; id++) {
        const CBaseModelInfo *info = CModelInfo::GetModelInfo(id);
        CColModel *model = info ? info->GetColModel() : nullptr;
        if(model && model->colStoreIndex == slot)
            model->RemoveCollisionVolumes();
    }
}

// ---------------------------------------------------------------- what is needed where

static bool LiesInside(const CRect &area, const CVector2D &pos, float margin) {
    CRect inner = area;
    inner.Grow(-margin);
    return inner.IsPointInside(pos);
}

// Calls visit(slot, def) for every streamed slot in use.
template <class Visitor>
static void ForAllStreamed(Visitor &&visit) {
    for(int slot = 1; slot < NUM_COL_SLOTS; slot++)
        if(ColDef *def = CColStore::GetSlot(slot))
            visit(slot, *def);
}

bool CColStore::IsWanted(int slot, const CVector2D &pos) {
    const ColDef *def = GetSlot(slot);
    if(!def)
        return false;
    CRect missionArea = def->area;
    missionArea.Grow(-MISSION_MARGIN);
    return LiesInside(def->area, pos, 0.0f) ||
           (ms_bHasNeededPosn && LiesInside(def->area, ms_vecNeededPosn, POSTED_MARGIN)) ||
           strcmp(def->name, "yacht") == 0 || CTheScripts::MissionCleanUp.NeedsGroundIn(missionArea);
}

// Names of the loaded files, for those who watch.
static void ShowWhatIsInMemory() {
    int y = 1;
    for(int slot = 0; slot < NUM_COL_SLOTS; slot++) {
        const ColDef *def = CColStore::GetSlot(slot);
        if(def && def->isLoaded)
            CDebug::PrintAt(def->name, 1, y++);
    }
}

void CColStore::LoadCollision(const CVector2D &pos) {
    if(bDispColInMem)
        ShowWhatIsInMemory();
    if(CStreaming::ms_disableStreaming)
        return;
    ForAllStreamed([&](int slot, ColDef &) {
        if(IsWanted(slot, pos))
            CStreaming::RequestModel(STREAM_OFFSET_COL + slot, STREAMFLAGS_PRIORITY);
        else
            CStreaming::RemoveModel(STREAM_OFFSET_COL + slot);
    });
    ms_bHasNeededPosn = false;
}

void CColStore::RequestCollision(const CVector2D &pos) {
    ForAllStreamed([&](int slot, ColDef &def) {
        if(LiesInside(def.area, pos, REQUEST_MARGIN))
            CStreaming::RequestModel(STREAM_OFFSET_COL + slot, STREAMFLAGS_PRIORITY);
    });
}

void CColStore::EnsureCollisionIsInMemory(const CVector2D &pos) {
    if(CStreaming::ms_disableStreaming)
        return;
    ForAllStreamed([&](int slot, ColDef &def) {
        if(!LiesInside(def.area, pos, ENSURE_MARGIN) || CStreaming::IsLoaded(STREAM_OFFSET_COL + slot))
            return;
        CStreaming::RequestModel(STREAM_OFFSET_COL + slot, 0);
        if(TheCamera.GetScreenFadeStatus() == 0)
            FrontEndMenuManager.MessageScreen("LOADCOL", false);
        CTimer::Suspend();
        CStreaming::LoadAllRequestedModels(false);
        CTimer::Resume();
    });
}

bool CColStore::HasCollisionLoaded(const CVector2D &pos) {
    if(!ms_pColPool)
        return true; // a world without files lacks none
    bool isLoaded = true;
    ForAllStreamed(
        [&](int slot, ColDef &def) { isLoaded &= def.isLoaded || !LiesInside(def.area, pos, REQUEST_MARGIN); });
    return isLoaded;
}

void CColStore::LoadAllCollision() {
    ForAllStreamed([](int slot, ColDef &def) {
        if(!def.isLoaded) { // another level list may have defined more models since the last time
            def.minIndex = ColDef().minIndex;
            def.maxIndex = ColDef().maxIndex;
        }
        CStreaming::RequestModel(STREAM_OFFSET_COL + slot, 0);
    });
    CStreaming::LoadAllRequestedModels(false);
}

void CColStore::RemoveAllCollision() {
    ForAllStreamed([](int slot, ColDef &) {
        if(!CStreaming::ms_aInfoForModel[STREAM_OFFSET_COL + slot].IsHeld())
            CStreaming::RemoveModel(STREAM_OFFSET_COL + slot);
    });
}
