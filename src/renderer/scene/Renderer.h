// renderer/scene: what of the world is drawn, and in which order.
#pragma once

#include "core/math/Vector.h"
#include "core/math/Vector2D.h"
#include "core/pools/LinkList.h"

#include <cstdint>

class CEntity;
class CPtrList;
class CSector;

// What the camera sees, each frame anew: the scan walks the sectors in view, chooses the level of detail of everything
// it meets, asks for the models that are missing, and fills the lists that the drawing passes go through.
//     ConstructRenderList(); PreRender();
//     RenderRoads(); RenderEverythingBarRoads(); RenderBoats(); RenderFadingInEntities(); ...
class CRenderer {
public:
    static void Init(); // after the placements are loaded
    static void Shutdown();

    static void ClearForFrame();
    static void ConstructRenderList();
    static void PreRender();

    static void RenderRoads();
    static void RenderEverythingBarRoads();
    static void RenderBoats();
    static void RenderFadingInUnderwaterEntities();
    static void RenderFadingInEntities();
    static void RenderTransparentWater(); // after the boats, which it leaves dry inside
    static void RenderFirstPersonVehicle();

    // The other path: buildings, peds and vehicles apart.
    static void RenderWorld(int pass); // 0 roads, 1 the solid rest, 2 what can be seen through
    static void RenderPeds();
    static void RenderVehicles();

    static void RenderCollisionLines(); // what one bumps into, near the camera, for debugging
    // After a vehicle or somebody on foot was drawn with the sun and the lamps around.
    static bool SetupVehiclePedLights(CEntity *entity); // true: lamps are near, the colours want to be reset
    static void RemoveVehiclePedLights(CEntity *entity, bool reset);

    static void RenderOneRoad(CEntity *entity);
    static void RenderOneNonRoad(CEntity *entity);
    static void RenderOneBuilding(CEntity *entity, float distance);

    // Asks for the models in view before they are needed.
    static void RequestObjectsInFrustum();
    static bool ShouldModelBeStreamed(CEntity *entity, const CVector &point);

    static bool m_loadingPriority;         // something straight ahead is missing: what lies beside it waits
    static float ms_lodDistScale;          // a setting: how far details are drawn
    static CEntity *m_pFirstPersonVehicle; // drawn last, since the camera sits in it

    struct Statistics {
        int visible, faded, requested, offscreen, occluded;
    };
    static Statistics ms_statistics; // of the last scan

    static const int MAX_VISIBLE = 2000;
    struct VisibleList {
        CEntity *entities[MAX_VISIBLE];
        int count;

        void Add(CEntity *entity);
        CEntity **begin() { return entities; }
        CEntity **end() { return entities + count; }
    };
    static VisibleList ms_aVisibleEntityPtrs; // of the last scan; what fades or can be seen through waits elsewhere

private:
    friend class CRendererScan;

    enum Visibility { INVISIBLE, VISIBLE, OFFSCREEN, STREAMME };
    static const int MAX_INVISIBLE = 150;

    static void SortBIGBuildings();
    static void ScanWorld();
    static void AddVisible(CEntity *entity);
    static Visibility SetupEntityVisibility(CEntity *entity);
    static Visibility SetupBigBuildingVisibility(CEntity *entity);
    static Visibility SetupFirstPersonVehicle(CEntity *entity, bool &outIsDecided);

    static VisibleList ms_aVisibleVehiclePtrs; // and peds; on the new path only
    static VisibleList ms_aVisibleBuildingPtrs;
    static CEntity
        *ms_aInVisibleEntityPtrs[MAX_INVISIBLE]; // close behind the camera: their effects may reach into view
    static int ms_nNoOfInVisibleEntities;
    static CVector ms_vecCameraPosition;
};

extern bool gbNewRenderer; // buildings, peds and vehicles are drawn apart

// Switches for debugging.
extern bool gbDontRenderBuildings;
extern bool gbDontRenderBigBuildings;
extern bool gbDontRenderPeds;
extern bool gbDontRenderObjects;
extern bool gbDontRenderVehicles;
