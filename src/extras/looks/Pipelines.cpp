// How atomics are drawn by the game's own pipelines, and what its shaders are told.

#include "extras/looks/CustomPipes.h"
#include "extras/looks/RTShadows.h"
#include "extras/looks/TweakTables.h"
#include "fakerw/Rp.h"
#include "modelinfo/SimpleModelInfo.h"
#include "renderer/light/Lights.h"
#include "renderer/scene/VisibilityPlugins.h"
#include "renderer/sky/TimeCycle.h"
#include "renderer/sky/Weather.h"
#include "shaders/gameShaders.h"

#include <algorithm>
#include <cstdio>

namespace mtl = rw::mtl;

namespace CustomPipes {

rw::ObjPipeline *vehiclePipe, *worldPipe, *glossPipe, *rimPipe, *rimSkinPipe;
static mtl::Shader *neoVehicleShader, *neoWorldShader, *neoGlossShader, *neoWetShaders[2], *neoRimShader,
    *neoRimSkinShader;

mtl::Shader *CreateGameShader(const char *vertexName, const char *fragmentName, uint32_t flags) {
    const char *error = nullptr;
    mtl::Shader *shader = mtl::createShader(gameShaders, vertexName, fragmentName, flags, &error);
    if(error)
        fprintf(stderr, "Metal: can't load the game shader library: %s\n", error);
    return shader;
}

void DestroyGameShader(mtl::Shader *shader) { mtl::destroyShader(shader); }

void RenderIndexedPrimitive_UV2_Metal(RwPrimitiveType type, void *vertices, int numVertices, uint32_t stride,
                                      uint16_t *indices, int numIndices) {
    mtl::im2DRenderIndexedPrimitiveUV2(type, vertices, numVertices, stride, indices, numIndices);
}

// ---------------------------------------------------------------- what all of them do

static void SetState(rw::RenderState state, uint32_t value) { rw::SetRenderState(state, value); }

// From here on the shader draws the atomic, lit by all that falls on it. Null: there is nothing to draw.
static const mtl::InstanceDataHeader *Begin(RpAtomic *atomic, mtl::Shader *shader) {
    const mtl::InstanceDataHeader *header = mtl::instanceAtomic(atomic);
    if(!header)
        return nullptr;
    mtl::setWorldMatrix(RwFrameGetLTM(RpAtomicGetFrame(atomic)));
    mtl::lightingCB(atomic);
    if(!mtl::setupVertexInput(header))
        return nullptr;
    mtl::useShader(shader);
    return header;
}

static const RwRGBA WHITE = { 255, 255, 255, 255 };

static RwRGBA ColourOf(const RpGeometry *geometry, const RpMaterial *material) {
    return material && RpGeometryGetFlags(geometry) & RpGeometry::MODULATE ? material->color : WHITE;
}

static void SetMaterial(const RpMaterial *material, const RwRGBA &colour, const mtl::InstanceData &mesh) {
    mtl::setMaterial(colour, material ? material->surfaceProps : rw::defaultSurfaceProps);
    mtl::setTexture(0, material ? material->texture : nullptr);
    SetState(rw::VERTEXALPHA, mesh.hasVertexAlpha() || (material && material->color.alpha != 255));
}

template <class DrawMesh>
static void ForMeshes(const mtl::InstanceDataHeader *header, DrawMesh drawMesh) {
    const uint32_t vertexAlpha = rw::GetRenderState(rw::VERTEXALPHA);
    for(int i = 0; i < header->numMeshes; i++)
        drawMesh(header->meshes[i]);
    SetState(rw::VERTEXALPHA, vertexAlpha);
}

static void Store(float (&out)[4], const RwV3d &v, float last) {
    out[0] = v.x, out[1] = v.y, out[2] = v.z, out[3] = last;
}
static void Store(float (&out)[4], const Color &c) { out[0] = c.r, out[1] = c.g, out[2] = c.b, out[3] = c.a; }

static RwMatrix *CameraMatrix() { return RwFrameGetLTM(RwCameraGetFrame(rw::engine->currentCamera)); }

// ---------------------------------------------------------------- vehicles

VehicleBlock MakeVehicleBlock() {
    VehicleBlock block = {};
    const float power = Power.Get();
    const Color specular = SpecColor.Get();
    Store(block.eye, CameraMatrix()->pos, 0.0f);
    block.fresnel = Fresnel.Get();
    block.lightShare = specular.a;
    if(pDirect)
        Store(block.lightDirections[0], RwFrameGetLTM(RpLightGetFrame(pDirect))->at, power);
    for(int i = 0; i < NUM_EXTRA_DIRECTIONALS; i++) {
        const RpLight *lamp = pExtraDirectionals[i];
        block.lightDirections[i + 1][3] = 1.0f;
        if(!lamp || !(lamp->flags & RpLight::LIGHTATOMICS))
            continue;
        Store(block.lightDirections[i + 1], RwFrameGetLTM(RpLightGetFrame(lamp))->at, 2.0f * power);
        const RwRGBAf &colour = lamp->color;
        Store(block.lampColours[i], { colour.red, colour.green, colour.blue, colour.alpha });
    }
    Store(block.specularColour, { specular.r, specular.g, specular.b, 0.0f });
    return block;
}

// The picture that paint mirrors is that of a bright day: the sky of the hour tints it. It costs a second pass, so only
// vehicles nearby shine.
static void RenderWithMatFX(rw::ObjPipeline *pipeline, RpAtomic *atomic) {
    static const float RANGE = 45.0f, FADES = 20.0f; // m
    const CVector way = CVector(RwFrameGetLTM(RpAtomicGetFrame(atomic))->pos) - CVector(CameraMatrix()->pos);
    const float share = std::min((RANGE - way.Magnitude()) / FADES, 1.0f);
    if(!(share > 0.0f)) {
        mtl::defaultRenderCB(pipeline, atomic);
        return;
    }
    const RwRGBA whole = rw::MatFX::envMapColor;
    const auto part = [share](int32_t sky) { return static_cast<uint8_t>(static_cast<float>(sky) * share); };
    rw::MatFX::envMapColor = { part(CTimeCycle::m_nCurrentSkyBottomRed), part(CTimeCycle::m_nCurrentSkyBottomGreen),
                               part(CTimeCycle::m_nCurrentSkyBottomBlue), 255 };
    mtl::matfxRenderCB(pipeline, atomic);
    rw::MatFX::envMapColor = whole;
}

static void vehicleRenderCB(rw::ObjPipeline *pipeline, RpAtomic *atomic) {
    if(VehiclePipeSwitch == 0 || !neoVehicleShader) {
        RenderWithMatFX(pipeline, atomic);
        return;
    }
    const mtl::InstanceDataHeader *header = Begin(atomic, neoVehicleShader);
    if(!header)
        return;
    VehicleBlock block = MakeVehicleBlock();
    mtl::setTexture(1, EnvMapTex);
    SetState(rw::SRCBLEND, rw::BLEND_ONE); // reflections are as bright on glass as on paint
    ForMeshes(header, [&](const mtl::InstanceData &mesh) {
        SetMaterial(mesh.material, ColourOf(RpAtomicGetGeometry(atomic), mesh.material), mesh);
        const float specular = mesh.material ? mesh.material->surfaceProps.specular : 0.0f;
        block.shininess = specular * VehicleShininess;
        block.specularity = specular != 0.0f ? VehicleSpecularity : 0.0f;
        mtl::setAuxData(GAME_BLOCK, &block, sizeof(block));
        mtl::drawInst(header, mesh);
    });
    mtl::setTexture(1, nullptr);
    SetState(rw::SRCBLEND, rw::BLEND_SRCALPHA);
}

// ---------------------------------------------------------------- buildings and roads

// Where traced shadows darken the town, the light baked into its corners must not undo them.
static float FindPrelitCap(RpAtomic *atomic) {
    const CSimpleModelInfo *info =
        CRTShadows::Enabled() && mtl::rtAvailable() ? CVisibilityPlugins::GetAtomicModelInfo(atomic) : nullptr;
    return info ? std::min(info->GetPrelitCap(RpAtomicGetGeometry(atomic)) + CRTShadows::PrelitMargin(), 1.0f) : 1.0f;
}

static RwTexture *FindLightMap(const RpMaterial *material) {
    const bool isDual = material && RpMatFXMaterialGetEffects(material) == rw::MatFX::DUAL;
    return isDual ? rw::MatFX::get(material)->getDualTexture() : nullptr;
}

static bool HasLightMap(RpAtomic *atomic) {
    const rw::MaterialList &list = RpAtomicGetGeometry(atomic)->materialList;
    return std::any_of(list.materials, list.materials + list.count, FindLightMap);
}

// 0 by day, and on most things.
static float FindLightMapStrength(RpAtomic *atomic) {
    const float strength = LightmapEnable & 1 ? WorldLightmapBlend.Get() * LightmapMult : 0.0f;
    return strength != 0.0f && neoWorldShader && HasLightMap(atomic) ? strength : 0.0f;
}

static void renderWorld(rw::ObjPipeline *pipeline, RpAtomic *atomic) {
    const float strength = FindLightMapStrength(atomic);
    if(strength == 0.0f) {
        mtl::defaultRenderCB(pipeline, atomic);
        return;
    }
    const mtl::InstanceDataHeader *header = Begin(atomic, neoWorldShader);
    if(!header)
        return;
    ForMeshes(header, [&](const mtl::InstanceData &mesh) {
        RpMaterial *material = mesh.material;
        const uint8_t alpha = material ? material->color.alpha : 255;
        RwTexture *lightMap = FindLightMap(material);
        const float blend = lightMap ? strength : 0.0f;
        const float block[4] = { blend, blend, blend, alpha / 255.0f };
        mtl::setTexture(1, lightMap);
        mtl::setAuxData(GAME_BLOCK, block, sizeof(block));
        SetMaterial(material, { 255, 255, 255, alpha }, mesh);
        mtl::drawInst(header, mesh);
    });
    mtl::setTexture(1, nullptr);
}

static void worldRenderCB(rw::ObjPipeline *pipeline, RpAtomic *atomic) {
    mtl::setPrelitCap(FindPrelitCap(atomic));
    renderWorld(pipeline, atomic);
    mtl::setPrelitCap(1.0f);
}

static bool HasGloss(const mtl::InstanceDataHeader *header) {
    return std::any_of(header->meshes, header->meshes + header->numMeshes, [](const mtl::InstanceData &mesh) {
        return mesh.material && mesh.material->texture && GetGlossTex(mesh.material);
    });
}

static void setGloss(float wetness, float lightMapStrength = 0.0f) {
    float block[8] = {};
    const RwV3d &eye = CameraMatrix()->pos;
    block[0] = eye.x, block[1] = eye.y, block[2] = eye.z;
    block[4] = GlossMult;
    block[5] = wetness;
    block[6] = lightMapStrength;
    mtl::setAuxData(GAME_BLOCK, block, sizeof(block));
}

// Stone and water in one draw: nearly all roads are solid.
static bool renderWetAtOnce(RpAtomic *atomic, const mtl::InstanceDataHeader *header) {
    const auto isSolid = [](const mtl::InstanceData &mesh) {
        return !mesh.hasVertexAlpha() && mesh.material && mesh.material->color.alpha == 255 && mesh.material->texture &&
               !mtl::hasAlpha(mesh.material->texture);
    };
    const float strength = FindLightMapStrength(atomic);
    mtl::Shader *const shader = neoWetShaders[strength != 0.0f];
    if(!shader || !std::all_of(header->meshes, header->meshes + header->numMeshes, isSolid))
        return false;
    mtl::setPrelitCap(FindPrelitCap(atomic));
    if(Begin(atomic, shader))
        ForMeshes(header, [&](const mtl::InstanceData &mesh) {
            RwTexture *const gloss = GetGlossTex(mesh.material);
            RwTexture *const lightMap = strength != 0.0f ? FindLightMap(mesh.material) : nullptr;
            setGloss(gloss ? CWeather::WetRoads : 0.0f, lightMap ? strength : 0.0f);
            mtl::setTexture(1, gloss);
            mtl::setTexture(2, lightMap);
            SetMaterial(mesh.material, strength != 0.0f ? WHITE : ColourOf(RpAtomicGetGeometry(atomic), mesh.material),
                        mesh);
            mtl::drawInst(header, mesh);
        });
    mtl::setTexture(1, nullptr);
    mtl::setTexture(2, nullptr);
    mtl::setPrelitCap(1.0f);
    return true;
}

static void glossRenderCB(rw::ObjPipeline *pipeline, RpAtomic *atomic) {
    const bool isWet = GlossEnable == 1 && neoGlossShader && CWeather::WetRoads > 0.0f; // dry stones are dull
    const mtl::InstanceDataHeader *header = isWet ? mtl::instanceAtomic(atomic) : nullptr;
    const bool hasGloss = header && HasGloss(header);
    if(hasGloss && renderWetAtOnce(atomic, header))
        return;
    worldRenderCB(pipeline, atomic);
    if(!hasGloss || !mtl::setupVertexInput(header))
        return;
    mtl::useShader(neoGlossShader);
    setGloss(CWeather::WetRoads);

    const uint32_t vertexAlpha = rw::GetRenderState(rw::VERTEXALPHA);
    const uint32_t twoPasses = rw::GetRenderState(rw::GSALPHATEST);
    SetState(rw::GSALPHATEST, 0); // nothing is left out here: the second pass would wet the stone once more
    SetState(rw::SRCBLEND, rw::BLEND_ONE);
    SetState(rw::DESTBLEND, rw::BLEND_INVSRCALPHA);
    SetState(rw::ZWRITEENABLE, 0);
    SetState(rw::ALPHATESTFUNC, rw::ALPHATEST_ALWAYS);
    SetState(rw::VERTEXALPHA, 1);
    for(int i = 0; i < header->numMeshes; i++) {
        RpMaterial *material = header->meshes[i].material;
        RwTexture *gloss = material && material->texture ? GetGlossTex(material) : nullptr;
        if(!gloss)
            continue;
        mtl::setMaterial({ 255, 255, 255, material->color.alpha }, material->surfaceProps);
        mtl::setTexture(0, gloss);
        mtl::drawInst(header, header->meshes[i]);
    }
    SetState(rw::ZWRITEENABLE, 1);
    SetState(rw::ALPHATESTFUNC, rw::ALPHATEST_ATLEAST);
    SetState(rw::SRCBLEND, rw::BLEND_SRCALPHA);
    SetState(rw::DESTBLEND, rw::BLEND_INVSRCALPHA);
    SetState(rw::VERTEXALPHA, vertexAlpha);
    SetState(rw::GSALPHATEST, twoPasses);
}

// ---------------------------------------------------------------- people

RimBlock MakeRimBlock(bool lit) {
    RimBlock block = {};
    Store(block.viewDirection, CameraMatrix()->at, 0.0f);
    Store(block.rampStart, RampStart.Get());
    Store(block.rampEnd, RampEnd.Get());
    block.offset = Offset.Get();
    block.scale = Scale.Get();
    block.strength = lit ? Scaling.Get() * RimlightMult : 0.0f;
    return block;
}

void uploadRimData(bool lit) {
    const RimBlock block = MakeRimBlock(lit);
    mtl::setAuxData(GAME_BLOCK, &block, sizeof(block));
}

static void RenderWithRim(RpAtomic *atomic, mtl::Shader *shader, bool isSkinned) {
    const mtl::InstanceDataHeader *header = Begin(atomic, shader);
    if(!header)
        return;
    const RpGeometry *geometry = RpAtomicGetGeometry(atomic);
    uploadRimData(RpGeometryGetFlags(geometry) & RpGeometry::LIGHT);
    if(isSkinned)
        mtl::uploadSkinMatrices(atomic);
    ForMeshes(header, [&](const mtl::InstanceData &mesh) {
        SetMaterial(mesh.material, ColourOf(geometry, mesh.material), mesh);
        mtl::drawInst(header, mesh);
    });
}

static void rimRenderCB(rw::ObjPipeline *pipeline, RpAtomic *atomic) {
    if(!(RimlightEnable & 1) || !neoRimShader)
        mtl::defaultRenderCB(pipeline, atomic);
    else
        RenderWithRim(atomic, neoRimShader, false);
}

static void rimSkinRenderCB(rw::ObjPipeline *pipeline, RpAtomic *atomic) {
    if(!(RimlightEnable & 1) || !neoRimSkinShader || !RpSkinGeometryGetSkin(RpAtomicGetGeometry(atomic)))
        mtl::skinRenderCB(pipeline, atomic);
    else
        RenderWithRim(atomic, neoRimSkinShader, true);
}

// ---------------------------------------------------------------- life cycle

const uint32_t LIT = mtl::ALPHA_TEST | mtl::DIRECTIONAL_LIGHTS | mtl::POINT_LIGHTS | mtl::SPOT_LIGHTS;

void CreateVehiclePipe() {
    ReadVehicleTweakTable();
    neoVehicleShader = CreateGameShader("neoVehicle_vs", "neoVehicle_fs", LIT);
    vehiclePipe = mtl::createPipeline(vehicleRenderCB);
}

void CreateWorldPipe() {
    ReadWorldTweakTable();
    neoWorldShader = CreateGameShader("default_UV2_vs", "neoWorldVC_fs", mtl::ALPHA_TEST);
    worldPipe = mtl::createPipeline(worldRenderCB);
}

void CreateGlossPipe() {
    neoGlossShader = CreateGameShader("neoGloss_vs", "neoGloss_fs", mtl::ALPHA_TEST);
    const uint32_t LIGHT_MAP = 1;
    neoWetShaders[0] = CreateGameShader("neoWet_vs", "neoWet_fs", 0); // no sun shines on roads: it is in their colours
    neoWetShaders[1] = CreateGameShader("neoWet_vs", "neoWet_fs", LIGHT_MAP);
    glossPipe = mtl::createPipeline(glossRenderCB);
}

void CreateRimLightPipes() {
    ReadRimTweakTable();
    neoRimSkinShader = CreateGameShader("neoRimSkin_vs", "simple_fs", LIT);
    neoRimShader = CreateGameShader("neoRim_vs", "simple_fs", LIT);
    rimPipe = mtl::createPipeline(rimRenderCB);
    rimSkinPipe = mtl::createPipeline(rimSkinRenderCB);
}

static void Destroy(mtl::Shader *&shader) {
    DestroyGameShader(shader);
    shader = nullptr;
}

static void Destroy(rw::ObjPipeline *&pipeline) {
    if(pipeline)
        pipeline->destroy();
    pipeline = nullptr;
}

void DestroyVehiclePipe() {
    Destroy(neoVehicleShader);
    Destroy(vehiclePipe);
}
void DestroyWorldPipe() {
    Destroy(neoWorldShader);
    Destroy(worldPipe);
}
void DestroyGlossPipe() {
    Destroy(neoGlossShader);
    for(mtl::Shader *&shader : neoWetShaders)
        Destroy(shader);
    Destroy(glossPipe);
}
void DestroyRimLightPipes() {
    Destroy(neoRimShader);
    Destroy(neoRimSkinShader);
    Destroy(rimPipe);
    Destroy(rimSkinPipe);
}

} // namespace CustomPipes
