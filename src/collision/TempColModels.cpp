#include "collision/TempColModels.h"

#include "collision/SurfaceTable.h"

CColModel CTempColModels::ms_colModelPed1;
CColModel CTempColModels::ms_colModelPed2;
CColModel CTempColModels::ms_colModelPedGroundHit;
CColModel CTempColModels::ms_colModelBBox;
CColModel CTempColModels::ms_colModelCutObj[NUM_CUTSCENE_OBJECT_MODELS];
CColModel CTempColModels::ms_colModelDoor1;
CColModel CTempColModels::ms_colModelBumper1;
CColModel CTempColModels::ms_colModelPanel1;
CColModel CTempColModels::ms_colModelBonnet1;
CColModel CTempColModels::ms_colModelBoot1;
CColModel CTempColModels::ms_colModelWheel1;
CColModel CTempColModels::ms_colModelBodyPart1;
CColModel CTempColModels::ms_colModelBodyPart2;
CColModel CTempColModels::ms_colModelWeapon;

static CColSphere Ball(float x, float y, float z, float radius, uint8_t surface, uint8_t piece = 0) {
    CColSphere sphere;
    sphere.Set(radius, CVector(x, y, z), surface, piece);
    return sphere;
}

static CColSphere s_aPedSpheres[] = {
    Ball(0, 0, -0.25f, 0.35f, SURFACE_PED),
    Ball(0, 0, 0.15f, 0.35f, SURFACE_PED),
    Ball(0, 0, 0.55f, 0.35f, SURFACE_PED),
};
static CColSphere s_aPed2Spheres[] = {
    Ball(0, 0.35f, -0.9f, 0.3f, SURFACE_PED),
    Ball(0, 0, -0.9f, 0.4f, SURFACE_PED),
    Ball(0, -0.35f, -0.9f, 0.3f, SURFACE_PED),
};
static CColSphere s_aPedGSpheres[] = {
    Ball(0, -0.4f, -0.9f, 0.35f, SURFACE_PED, 4),
    Ball(0, -0.1f, -0.9f, 0.35f, SURFACE_PED, 1),
    Ball(0, 0.25f, -0.9f, 0.35f, SURFACE_PED, 0),
    Ball(0, 0.65f, -0.9f, 0.3f, SURFACE_PED, 6),
};
static CColSphere s_aDoorSpheres[] = {
    Ball(0, -0.25f, -0.35f, 0.15f, SURFACE_CAR_PANEL),
    Ball(0, -0.95f, -0.35f, 0.15f, SURFACE_CAR_PANEL),
    Ball(0, -0.6f, 0.25f, 0.25f, SURFACE_CAR_PANEL),
};
static CColSphere s_aBumperSpheres[] = {
    Ball(0.85f, -0.05f, 0, 0.15f, SURFACE_CAR_PANEL),
    Ball(0.4f, 0.05f, 0, 0.15f, SURFACE_CAR_PANEL),
    Ball(-0.4f, 0.05f, 0, 0.15f, SURFACE_CAR_PANEL),
    Ball(-0.85f, -0.05f, 0, 0.15f, SURFACE_CAR_PANEL),
};
static CColSphere s_aPanelSpheres[] = {
    Ball(0.15f, 0.45f, 0, 0.15f, SURFACE_CAR_PANEL),
    Ball(0.15f, -0.45f, 0, 0.15f, SURFACE_CAR_PANEL),
    Ball(-0.15f, -0.45f, 0, 0.15f, SURFACE_CAR_PANEL),
    Ball(-0.15f, 0.45f, 0, 0.15f, SURFACE_CAR_PANEL),
};
static CColSphere s_aBonnetSpheres[] = {
    Ball(-0.4f, 0.1f, 0, 0.2f, SURFACE_CAR_PANEL),
    Ball(-0.4f, 0.9f, 0, 0.2f, SURFACE_CAR_PANEL),
    Ball(0.4f, 0.1f, 0, 0.2f, SURFACE_CAR_PANEL),
    Ball(0.4f, 0.9f, 0, 0.2f, SURFACE_CAR_PANEL),
};
static CColSphere s_aBootSpheres[] = {
    Ball(-0.4f, -0.1f, 0, 0.2f, SURFACE_CAR_PANEL),
    Ball(-0.4f, -0.6f, 0, 0.2f, SURFACE_CAR_PANEL),
    Ball(0.4f, -0.1f, 0, 0.2f, SURFACE_CAR_PANEL),
    Ball(0.4f, -0.6f, 0, 0.2f, SURFACE_CAR_PANEL),
};
static CColSphere s_aWheelSpheres[] = {
    Ball(-0.3f, 0, 0, 0.35f, SURFACE_LOOSE_WHEEL),
    Ball(0.3f, 0, 0, 0.35f, SURFACE_LOOSE_WHEEL),
};
static CColSphere s_aBodyPartSpheres1[] = {
    Ball(0, 0, 0, 0.2f, SURFACE_PED),
    Ball(0.8f, 0, 0, 0.2f, SURFACE_PED),
};
static CColSphere s_aBodyPartSpheres2[] = {
    Ball(0, 0, 0, 0.15f, SURFACE_PED),
    Ball(0.5f, 0, 0, 0.15f, SURFACE_PED),
};

static void SetBounds(CColModel &model, const CVector &centre, float radius, const CVector &min, const CVector &max) {
    model.boundingSphere = { centre, radius };
    model.boundingBox = { min, max };
}

template <int NUM_SPHERES>
static void UseSpheres(CColModel &model, CColSphere (&spheres)[NUM_SPHERES]) {
    model.ownsCollisionVolumes = false;
    model.spheres = spheres;
    model.numSpheres = NUM_SPHERES;
}

void CTempColModels::Initialise() {
    const CVector origin(0, 0, 0);
    SetBounds(ms_colModelPed1, origin, 1.25f, { -0.35f, -0.35f, -1 }, { 0.35f, 0.35f, 0.9f });
    SetBounds(ms_colModelPed2, origin, 2, { -0.7f, -0.7f, -1.2f }, { 0.7f, 0.7f, 0 });
    SetBounds(ms_colModelPedGroundHit, origin, 2, { -0.4f, -1, -1.25f }, { 0.4f, 1.2f, -0.5f });
    SetBounds(ms_colModelBBox, origin, 2, { -2, -2, -2 }, { 2, 2, 2 });
    for(CColModel &model : ms_colModelCutObj)
        SetBounds(model, origin, 2, { -2, -2, -2 }, { 2, 2, 2 });
    SetBounds(ms_colModelDoor1, { 0, -0.6f, 0 }, 1.5f, { -0.3f, 0, -0.6f }, { 0.3f, -1.2f, 0.6f });
    SetBounds(ms_colModelBumper1, { 0, -0.6f, 0 }, 2.2f, { -1.2f, -0.3f, -0.2f }, { 1.2f, 0.3f, 0.2f });
    SetBounds(ms_colModelPanel1, origin, 1.4f, { -0.3f, -0.6f, -0.15f }, { 0.3f, 0.6f, 0.15f });
    SetBounds(ms_colModelBonnet1, { 0, 0.5f, 0 }, 1.7f, { -0.7f, -0.2f, -0.3f }, { 0.7f, 1.2f, 0.3f });
    SetBounds(ms_colModelBoot1, { 0, -0.4f, 0 }, 1.4f, { -0.7f, -0.9f, -0.3f }, { 0.7f, 0.2f, 0.3f });
    SetBounds(ms_colModelWheel1, origin, 1.4f, { -0.7f, -0.4f, -0.4f }, { 0.7f, 0.4f, 0.4f });
    SetBounds(ms_colModelBodyPart1, { 0.4f, 0, 0 }, 0.7f, { -0.3f, -0.3f, -0.3f }, { 1.1f, 0.3f, 0.3f });
    SetBounds(ms_colModelBodyPart2, { 0.25f, 0, 0 }, 0.5f, { -0.2f, -0.2f, -0.2f }, { 0.7f, 0.2f, 0.2f });
    SetBounds(ms_colModelWeapon, origin, 0.25f, { -0.25f, -0.25f, -0.25f }, { 0.25f, 0.25f, 0.25f });

    UseSpheres(ms_colModelPed1, s_aPedSpheres);
    UseSpheres(ms_colModelPed2, s_aPed2Spheres);
    UseSpheres(ms_colModelPedGroundHit, s_aPedGSpheres);
    UseSpheres(ms_colModelDoor1, s_aDoorSpheres);
    UseSpheres(ms_colModelBumper1, s_aBumperSpheres);
    UseSpheres(ms_colModelPanel1, s_aPanelSpheres);
    UseSpheres(ms_colModelBonnet1, s_aBonnetSpheres);
    UseSpheres(ms_colModelBoot1, s_aBootSpheres);
    UseSpheres(ms_colModelWheel1, s_aWheelSpheres);
    UseSpheres(ms_colModelBodyPart1, s_aBodyPartSpheres1);
    UseSpheres(ms_colModelBodyPart2, s_aBodyPartSpheres2);
}
