#include "collision/Collision.h"

#include "collision/ColStore.h"
#include "core/camera/Camera.h"
#include "core/debug/Debug.h"
#include "core/game/LoadingScreen.h"
#include "core/streaming/Streaming.h"

#include <array>

void CCollision::Init() {
    ms_colModelCache.Init(NUM_MODELS_WITH_PLANES);
    ms_collisionInMemory = 0;
    CColStore::Initialise();
}

void CCollision::Shutdown() {
    while(ms_colModelCache.head.next != &ms_colModelCache.tail)
        RemoveTrianglePlanes(ms_colModelCache.head.next->item);
    ms_colModelCache.Shutdown();
    CColStore::Shutdown();
}

void CCollision::SortOutCollisionAfterLoad() {
    CColStore::LoadCollision(TheCamera.GetPosition());
    CStreaming::LoadAllRequestedModels(false);
}

void CCollision::LoadCollisionScreen(int level) {
    static const char *const levelKeys[] = { "", "IND_ZON", "COM_ZON" };
    if(!KX7_CHECK(level >= 0 && level < static_cast<int>(std::size(levelKeys))))
        return;
    // Twice: each of the two screen buffers shows it.
    LoadingIslandScreen(levelKeys[level]);
    LoadingIslandScreen(levelKeys[level]);
}
