#include "extras/looks/WorldRender.h"

#include "fakerw/Rp.h"
#include "renderer/light/Lights.h"

#include <algorithm>

namespace mtl = rw::mtl;

WorldRender::BlendInst WorldRender::blendInsts[NUM_BLEND_LISTS][MAX_BLEND_INSTS];
int32_t WorldRender::numBlendInsts[NUM_BLEND_LISTS];

void WorldRender::ClearForFrame() {
    for(int32_t &count : numBlendInsts)
        count = 0;
}

static const RwRGBA WHITE = { 255, 255, 255, 255 };

static bool NeedsBlending(const mtl::InstanceData &mesh) {
    const RpMaterial *material = mesh.material;
    return mesh.hasVertexAlpha() || (material && (material->color.alpha != 255 || mtl::hasAlpha(material->texture)));
}

bool WorldRender::IsSolid(RpAtomic *atomic) {
    const mtl::InstanceDataHeader *header = mtl::instanceAtomic(atomic);
    return header && std::none_of(header->meshes, header->meshes + header->numMeshes, NeedsBlending);
}

static bool Begin(const WorldRender::BlendInst &inst) {
    mtl::setWorldMatrix(&inst.matrix);
    mtl::setAmbientLight(inst.isLit && pAmbient ? &pAmbient->color : nullptr);
    return mtl::setupVertexInput(inst.header);
}

static void DrawMesh(const mtl::InstanceDataHeader *header, const mtl::InstanceData &mesh, const RwRGBA &colour) {
    mtl::setMaterial(colour, mesh.material ? mesh.material->surfaceProps : rw::defaultSurfaceProps);
    mtl::setTexture(0, mesh.material ? mesh.material->texture : nullptr);
    mtl::drawInst(header, mesh);
}

static bool MakeInst(RpAtomic *atomic, int alpha, WorldRender::BlendInst &inst) {
    inst.header = mtl::instanceAtomic(atomic);
    if(!inst.header || inst.header->numMeshes == 0)
        return false;
    inst.matrix = *RwFrameGetLTM(RpAtomicGetFrame(atomic));
    inst.alpha = static_cast<uint8_t>(alpha);
    inst.isLit = RpGeometryGetFlags(RpAtomicGetGeometry(atomic)) & RpGeometry::LIGHT;
    return true;
}

static void DrawBlended(const WorldRender::BlendInst &inst) {
    if(!Begin(inst))
        return;
    for(int i = 0; i < inst.header->numMeshes; i++) {
        const mtl::InstanceData &mesh = inst.header->meshes[i];
        if(inst.alpha == 255 && !NeedsBlending(mesh))
            continue;
        RwRGBA colour = mesh.material ? mesh.material->color : WHITE;
        colour.alpha = static_cast<uint8_t>(inst.alpha * colour.alpha / 255);
        DrawMesh(inst.header, mesh, colour);
    }
}

// With a full list the building is blended at once, over what stands by now.
static void Keep(const WorldRender::BlendInst &inst, int list) {
    if(WorldRender::numBlendInsts[list] < WorldRender::MAX_BLEND_INSTS) {
        WorldRender::blendInsts[list][WorldRender::numBlendInsts[list]++] = inst;
        return;
    }
    const uint32_t vertexAlpha = rw::GetRenderState(rw::VERTEXALPHA);
    rw::SetRenderState(rw::VERTEXALPHA, 1);
    mtl::useShader(mtl::defaultShader);
    DrawBlended(inst);
    rw::SetRenderState(rw::VERTEXALPHA, vertexAlpha);
}

void WorldRender::AtomicFirstPass(RpAtomic *atomic, int list) {
    BlendInst inst;
    if(!MakeInst(atomic, 255, inst))
        return;
    const bool modulates = RpGeometryGetFlags(RpAtomicGetGeometry(atomic)) & RpGeometry::MODULATE;
    bool hasBegun = false, isKept = false;
    for(int i = 0; i < inst.header->numMeshes; i++) {
        const mtl::InstanceData &mesh = inst.header->meshes[i];
        if(NeedsBlending(mesh)) {
            isKept = true;
            continue;
        }
        if(!hasBegun) {
            mtl::useShader(mtl::defaultShader);
            if(!Begin(inst))
                return;
            hasBegun = true;
        }
        DrawMesh(inst.header, mesh, mesh.material && modulates ? mesh.material->color : WHITE);
    }
    if(isKept)
        Keep(inst, list);
}

void WorldRender::AtomicFullyTransparent(RpAtomic *atomic, int list, int alpha) {
    BlendInst inst;
    if(MakeInst(atomic, alpha, inst))
        Keep(inst, list);
}

void WorldRender::RenderBlendPass(int list) {
    mtl::useShader(mtl::defaultShader);
    for(int i = 0; i < numBlendInsts[list]; i++)
        DrawBlended(blendInsts[list][i]);
}
