#include "extras/looks/CustomPipes.h"

#include "core/debug/Debug.h"
#include "fakerw/Rp.h"
#include "rw/TexRead.h"
#include "rw/TxdStore.h"

#include <cstdio>

namespace CustomPipes {

static RwTexDictionary *neoTxd;
static RwTexDictionary *genericTxd;
static rw::Texture::Find defaultFindCB;

// ---------------------------------------------------------------- what materials carry

struct CustomMaterial {
    RwTexture *glossTexture; // the dictionary's
    bool wasLookedUp;
};
static int32_t CustomMatOffset = -1;

static CustomMaterial &DataOf(void *material, int32_t offset) {
    return *reinterpret_cast<CustomMaterial *>(static_cast<uint8_t *>(material) + offset);
}

void CustomPipeRegister() {
    const uint32_t ID_CUSTOM_MATERIAL = 0x253F280;
    CustomMatOffset = rw::Material::s_plglist.registerPlugin(
        sizeof(CustomMaterial), ID_CUSTOM_MATERIAL,
        [](void *object, int32_t offset, int32_t) {
            DataOf(object, offset) = {};
            return object;
        },
        nullptr,
        [](void *dst, void *src, int32_t offset, int32_t) {
            DataOf(dst, offset) = DataOf(src, offset);
            return dst;
        });
}

RwTexture *GetGlossTex(RpMaterial *material) {
    if(!neoTxd || CustomMatOffset < 0)
        return nullptr;
    CustomMaterial &data = DataOf(material, CustomMatOffset);
    if(!data.wasLookedUp) {
        char name[rw::Texture::NAME_SIZE + 8];
        snprintf(name, sizeof(name), "%s_gloss", RwTextureGetName(RpMaterialGetTexture(material)));
        data.glossTexture = RwTexDictionaryFindNamedTexture(neoTxd, name);
        data.wasLookedUp = true;
    }
    return data.glossTexture;
}

// ---------------------------------------------------------------- life cycle

static void LoadDictionary() {
    const char *const PATH = "neo/neo.txd";
    RwStream *stream = RwStreamOpen(rwSTREAMFILENAME, rwSTREAMREAD, PATH);
    if(!stream) {
        printf("Error: couldn't open '%s'\n", PATH);
        return;
    }
    if(RwStreamFindChunk(stream, rw::ID_TEXDICTIONARY, nullptr, nullptr))
        neoTxd = RwTexDictionaryQorStreamRead(stream);
    RwStreamClose(stream, nullptr);
    if(neoTxd)
        EnvMaskTex = RwTexDictionaryFindNamedTexture(neoTxd, "CarReflectionMask");
}

bool CustomPipeInit() {
    LoadDictionary();
    if(!CreateEnvMap()) {
        DestroyEnvMap();
        return false;
    }
    CreateVehiclePipe();
    CreateWorldPipe();
    CreateGlossPipe();
    CreateRimLightPipes();
    return true;
}

void CustomPipeShutdown() {
    DestroyVehiclePipe();
    DestroyWorldPipe();
    DestroyGlossPipe();
    DestroyRimLightPipes();
    DestroyEnvMap();
    if(neoTxd)
        RwTexDictionaryDestroy(neoTxd);
    neoTxd = nullptr;
    EnvMaskTex = nullptr;
    if(defaultFindCB)
        rw::Texture::findCB = defaultFindCB;
    defaultFindCB = nullptr;
    genericTxd = nullptr; // the store takes it with it
}

// ---------------------------------------------------------------- textures that everybody may use

RwTexture *customFindCB(const char *name, const char *mask) {
    RwTexture *found = defaultFindCB ? defaultFindCB(name, mask) : nullptr;
    return found || !genericTxd ? found : RwTexDictionaryFindNamedTexture(genericTxd, name);
}

void SetTxdFindCallback() {
    if(!defaultFindCB) { // a game that starts anew finds everything as it was
        const int slot = CTxdStore::FindTxdSlot("generic");
        if(slot >= 0) {
            CTxdStore::AddRef(slot);
            genericTxd = CTxdStore::GetSlot(slot)->texDict;
        }
        defaultFindCB = rw::Texture::findCB;
    }
    kx7_check(genericTxd, "genericTxd", "src/extras/custompipes", __LINE__, __func__);
    rw::Texture::findCB = customFindCB;
}

// ---------------------------------------------------------------- which pipeline an atomic has

template <void (*Attach)(RpAtomic *)>
static void AttachToAll(RpClump *clump) {
    RpClumpForAllAtomics(
        clump,
        [](RpAtomic *atomic, void *) {
            Attach(atomic);
            return atomic;
        },
        nullptr);
}

static void Attach(RpAtomic *atomic, rw::ObjPipeline *pipeline) {
    if(pipeline) // else nothing is drawn, or everything as the engine does it
        atomic->pipeline = pipeline;
}
void AttachVehiclePipe(RpAtomic *atomic) { Attach(atomic, vehiclePipe); }
void AttachWorldPipe(RpAtomic *atomic) { Attach(atomic, worldPipe); }
void AttachGlossPipe(RpAtomic *atomic) { Attach(atomic, glossPipe); }
void AttachRimPipe(RpAtomic *atomic) {
    Attach(atomic, RpSkinGeometryGetSkin(RpAtomicGetGeometry(atomic)) ? rimSkinPipe : rimPipe);
}
void AttachVehiclePipe(RpClump *clump) { AttachToAll<AttachVehiclePipe>(clump); }
void AttachWorldPipe(RpClump *clump) { AttachToAll<AttachWorldPipe>(clump); }
void AttachGlossPipe(RpClump *clump) { AttachToAll<AttachGlossPipe>(clump); }
void AttachRimPipe(RpClump *clump) { AttachToAll<AttachRimPipe>(clump); }

} // namespace CustomPipes
