/*
 * Attaches texture effects to materials and an on/off flag to atomics, both as plugin data. A
 * material holds a pointer to a record with a type and two tagged slots; setEffects creates the
 * record and tags the slots, and the setters and getters then look a slot up by its tag. A setter
 * whose effect the type lacks changes nothing, so setEffects has to come first. The stream
 * callbacks carry the same slots in order, and registerMatFXPlugin provides the offsets by which
 * materials and atomics find their data.
 */
#include "rwanim.h"
#include "rwpixels.h"
#include "rwplatforms.h"
#include "rwstream.h"

#include <cstring>

namespace rw {

MatFXGlobals matFXGlobals;
RGBA MatFX::envMapColor = { 255, 255, 255, 255 };
bool MatFX::envMapFlipU;
bool MatFX::envMapApplyLight;
bool MatFX::envMapUseMatColor;

// What the two slots hold for each type.
static const uint32 slotTypes[MatFX::NUM_TYPES][2] = {
    { MatFX::NOTHING, MatFX::NOTHING },     // NOTHING
    { MatFX::BUMPMAP, MatFX::NOTHING },     // BUMPMAP
    { MatFX::ENVMAP, MatFX::NOTHING },      // ENVMAP
    { MatFX::BUMPMAP, MatFX::ENVMAP },      // BUMPENVMAP
    { MatFX::DUAL, MatFX::NOTHING },        // DUAL
    { MatFX::UVTRANSFORM, MatFX::NOTHING }, // UVTRANSFORM
    { MatFX::UVTRANSFORM, MatFX::DUAL },    // DUALUVTRANSFORM
};

// ---------------------------------------------------------------- records

// Calls the function with each place in the record that holds a texture.
template <class Function>
static void forTextures(MatFX *matfx, Function function) {
    // Frames and UV matrices are left out: the record merely points at them and holds no
    // reference, so clearing and copying a record have just the textures to count.
    for(MatFX::Effect &slot : matfx->slots) {
        if(slot.type == MatFX::BUMPMAP) {
            function(slot.bump.bumpedTex);
            function(slot.bump.tex);
        } else if(slot.type == MatFX::ENVMAP) {
            function(slot.env.tex);
        } else if(slot.type == MatFX::DUAL) {
            function(slot.dual.tex);
        }
    }
}

// Gives back the record's texture references but keeps its memory. Zeroing removes the tags along
// with the pointers, so a later setEffects starts from empty slots and no texture is released
// twice.
static void clearMatFX(MatFX *matfx) {
    forTextures(matfx, [](Texture *texture) {
        if(texture)
            texture->destroy();
    });
    memset(static_cast<void *>(matfx), 0, sizeof(MatFX));
}

// Returns the pointer itself by reference, so callers can both read it and put a new record in its
// place.
static MatFX *&matfxOf(void *material, int32 offset) { return *pluginData<MatFX *>(material, offset); }

void MatFX::setEffects(Material *material, uint32 newType) {
    MatFX *&matfx = matfxOf(material, matFXGlobals.materialOffset);
    // Zeroed memory matters here: the setters destroy whatever texture pointer a slot already has.
    if(!matfx) {
        matfx = static_cast<MatFX *>(RW_MUST_ALLOC(sizeof(MatFX), LIFE_OBJECT | ID_MATFX));
        memset(static_cast<void *>(matfx), 0, sizeof(MatFX));
    }
    // The same type again keeps all settings. Another type drops them, even those both types
    // share: going from BUMPMAP to BUMPENVMAP loses the bump texture and coefficient.
    if(matfx->type != NOTHING && matfx->type != newType)
        clearMatFX(matfx);
    matfx->type = newType;
    // The type indexes slotTypes, so it is checked before the table is read.
    if(newType < NUM_TYPES) {
        matfx->slots[0].type = slotTypes[newType][0];
        matfx->slots[1].type = slotTypes[newType][1];
    }
}

MatFX *MatFX::get(const Material *material) {
    // Without a positive offset there is no plugin data to read. The null answer becomes NOTHING
    // in getEffects.
    if(matFXGlobals.materialOffset <= 0)
        return nullptr;
    return matfxOf(const_cast<Material *>(material), matFXGlobals.materialOffset);
}

uint32 MatFX::getEffects(const Material *material) {
    const MatFX *matfx = get(material);
    return matfx ? matfx->type : uint32(NOTHING);
}

int32 MatFX::getEffectIndex(uint32 effectType) const {
    // The position depends on the type: ENVMAP is slot 0 in an ENVMAP record but slot 1 in a
    // BUMPENVMAP one. Asking for NOTHING finds the first empty slot, which is slot 1 for BUMPMAP,
    // and -1 if both are in use.
    return slots[0].type == effectType ? 0 : slots[1].type == effectType ? 1 : -1;
}

// The first slot of this kind, or null.
static MatFX::Effect *findSlot(const MatFX *matfx, uint32 type) {
    const int32 i = matfx->getEffectIndex(type);
    return i >= 0 ? const_cast<MatFX::Effect *>(&matfx->slots[i]) : nullptr;
}

// The slot takes a reference of its own, so the caller keeps the one it had and must still drop
// it. Null empties the slot.
static void replaceTexture(Texture *&place, Texture *texture) {
    // If the slot holds the last reference and gets the same texture again, the count goes 1, 2,
    // 1; the other order would reach 0 and free the texture before it is stored.
    if(texture)
        texture->addRef(); // first: it may be the same
    if(place)
        place->destroy();
    place = texture;
}

// Leaves bumpedTex alone; that one is filled by readSlot.
void MatFX::setBumpTexture(Texture *texture) {
    if(Effect *slot = findSlot(this, BUMPMAP))
        replaceTexture(slot->bump.tex, texture);
}
void MatFX::setBumpCoefficient(float32 coefficient) {
    if(Effect *slot = findSlot(this, BUMPMAP))
        slot->bump.coefficient = coefficient;
}
Texture *MatFX::getBumpTexture() const {
    const Effect *slot = findSlot(this, BUMPMAP);
    return slot ? slot->bump.tex : nullptr;
}
float32 MatFX::getBumpCoefficient() const {
    // Zero may be a stored coefficient or mean that there is no such slot; getEffectIndex tells
    // the two apart.
    const Effect *slot = findSlot(this, BUMPMAP);
    return slot ? slot->bump.coefficient : 0.0f;
}

void MatFX::setEnvTexture(Texture *texture) {
    if(Effect *slot = findSlot(this, ENVMAP))
        replaceTexture(slot->env.tex, texture);
}
void MatFX::setEnvFrame(Frame *frame) {
    // The frame is neither counted nor streamed. The caller must keep it alive while it is set,
    // and has to set it again after a material was read, since reading leaves it null.
    if(Effect *slot = findSlot(this, ENVMAP))
        slot->env.frame = frame;
}
void MatFX::setEnvCoefficient(float32 coefficient) {
    if(Effect *slot = findSlot(this, ENVMAP))
        slot->env.coefficient = coefficient;
}
void MatFX::setEnvFBAlpha(int32 useFBAlpha) {
    if(Effect *slot = findSlot(this, ENVMAP))
        slot->env.fbAlpha = useFBAlpha;
}
Texture *MatFX::getEnvTexture() const {
    const Effect *slot = findSlot(this, ENVMAP);
    return slot ? slot->env.tex : nullptr;
}
Frame *MatFX::getEnvFrame() const {
    const Effect *slot = findSlot(this, ENVMAP);
    return slot ? slot->env.frame : nullptr;
}
float32 MatFX::getEnvCoefficient() const {
    const Effect *slot = findSlot(this, ENVMAP);
    return slot ? slot->env.coefficient : 0.0f;
}
int32 MatFX::getEnvFBAlpha() const {
    const Effect *slot = findSlot(this, ENVMAP);
    return slot ? slot->env.fbAlpha : 0;
}

void MatFX::setDualTexture(Texture *texture) {
    if(Effect *slot = findSlot(this, DUAL))
        replaceTexture(slot->dual.tex, texture);
}
void MatFX::setDualSrcBlend(int32 blend) {
    if(Effect *slot = findSlot(this, DUAL))
        slot->dual.srcBlend = blend;
}
void MatFX::setDualDestBlend(int32 blend) {
    if(Effect *slot = findSlot(this, DUAL))
        slot->dual.dstBlend = blend;
}
Texture *MatFX::getDualTexture() const {
    const Effect *slot = findSlot(this, DUAL);
    return slot ? slot->dual.tex : nullptr;
}
int32 MatFX::getDualSrcBlend() const {
    const Effect *slot = findSlot(this, DUAL);
    return slot ? slot->dual.srcBlend : 0;
}
int32 MatFX::getDualDestBlend() const {
    const Effect *slot = findSlot(this, DUAL);
    return slot ? slot->dual.dstBlend : 0;
}

void MatFX::setUVTransformMatrices(Matrix *base, Matrix *dual) {
    // Stores the two pointers, not the matrices, so these must outlive the record or be replaced.
    // They are not written to streams either.
    if(Effect *slot = findSlot(this, UVTRANSFORM))
        slot->uvtransform = { base, dual };
}
void MatFX::getUVTransformMatrices(Matrix **base, Matrix **dual) const {
    const Effect *slot = findSlot(this, UVTRANSFORM);
    // Either output may be null if the caller does not want it. Without a UVTRANSFORM slot the
    // wanted ones are set to null.
    if(base)
        *base = slot ? slot->uvtransform.baseTransform : nullptr;
    if(dual)
        *dual = slot ? slot->uvtransform.dualTransform : nullptr;
}

// ---------------------------------------------------------------- atomics

static int32 &isEnabled(void *atomic, int32 offset) { return *pluginData<int32>(atomic, offset); }

void MatFX::enableEffects(Atomic *atomic) {
    isEnabled(atomic, matFXGlobals.atomicOffset) = 1;
    // The pipeline is picked for the platform set at this moment; a later change of platform does
    // not update the atomic.
    atomic->pipeline = matFXGlobals.pipelines[platform];
}

// Clears the flag alone; the atomic keeps the pipeline that enableEffects gave it.
void MatFX::disableEffects(Atomic *atomic) { isEnabled(atomic, matFXGlobals.atomicOffset) = 0; }

bool MatFX::getEffects(const Atomic *atomic) { return *pluginData<int32>(atomic, matFXGlobals.atomicOffset) != 0; }

static void *createAtomicMatFX(void *object, int32 offset, int32) {
    isEnabled(object, offset) = 0;
    return object;
}

static void *copyAtomicMatFX(void *dst, void *src, int32 offset, int32) {
    // A set flag is carried over. If the source has none, dst keeps its own value, which is 0
    // after createAtomicMatFX.
    if(isEnabled(src, offset))
        isEnabled(dst, offset) = 1;
    return dst;
}

static Stream *readAtomicMatFX(Stream *stream, int32 length, void *object, int32, int32) {
    ChunkReader chunk(stream, length, ID_MATFX, MODULE_CLUMP);
    // Goes through enableEffects so that the pipeline is set along with the flag. A stored 0
    // leaves the atomic as it is.
    if(chunk.readI32() != 0)
        MatFX::enableEffects(static_cast<Atomic *>(object));
    return chunk ? stream : nullptr;
}

static Stream *writeAtomicMatFX(Stream *stream, int32, void *object, int32 offset, int32) {
    stream->writeI32(isEnabled(object, offset));
    return stream;
}

static const uint32 ONLY_ENABLED_VERSION = 0x34000; // from it on atomics without effects say nothing

static int32 getSizeAtomicMatFX(void *object, int32 offset, int32) {
    // At version 0x33000 the size is 4 whatever the flag says, so a 0 can be written; at 0x35000
    // it is 4 with the flag set and 0 without.
    return version < ONLY_ENABLED_VERSION || isEnabled(object, offset) ? 4 : 0;
}

// ---------------------------------------------------------------- materials

static void *createMaterialMatFX(void *object, int32 offset, int32) {
    // Null means that no effects were set. Records are made on demand, by setEffects or by a copy.
    matfxOf(object, offset) = nullptr;
    return object;
}

// Also used by the copy and read callbacks to empty a material before it gets a new record, hence
// the reset to null after the free.
static void *destroyMaterialMatFX(void *object, int32 offset, int32) {
    MatFX *&matfx = matfxOf(object, offset);
    if(matfx) {
        clearMatFX(matfx);
        RW_FREE(matfx);
        matfx = nullptr;
    }
    return object;
}

static void *copyMaterialMatFX(void *dst, void *src, int32 offset, int32 size) {
    const MatFX *source = matfxOf(src, offset);
    // A source without a record leaves whatever dst has in place.
    if(!source)
        return dst;
    // The old record must go first, or its memory and texture references would be lost when the
    // pointer is overwritten.
    destroyMaterialMatFX(dst, offset, size);
    MatFX *copy = static_cast<MatFX *>(RW_MUST_ALLOC(sizeof(MatFX), LIFE_OBJECT | ID_MATFX));
    *copy = *source;
    // The plain copy duplicated the texture pointers, and both records will release them one day,
    // so each texture needs one more reference. Frame and matrix pointers are simply shared.
    forTextures(copy, [](Texture *texture) {
        if(texture)
            texture->addRef();
    });
    matfxOf(dst, offset) = copy;
    return dst;
}

// A word says whether a texture follows. The texture itself may still be missing: then the effect goes without.
static void readTexture(ChunkReader &chunk, Texture *&place) {
    const int32 isThere = chunk.readI32();
    if(isThere != 0 && isThere != 1)
        RW_BAD_DATA(chunk, "%d textures", isThere);
    if(place) // a damaged file may bring the same effect twice
        place->destroy();
    // The order of the tests matters: opening the texture chunk moves the stream, so it is tried
    // only while the reader is good and the word announced a texture. The slot then owns what
    // streamRead returns.
    place = chunk && isThere && chunk.open(ID_TEXTURE) ? Texture::streamRead(chunk.stream()) : nullptr;
}

static bool readSlot(ChunkReader &chunk, MatFX *matfx) {
    const uint32 type = chunk.readU32();
    MatFX::Effect *slot = findSlot(matfx, type);
    // Slots are found by tag, not by position, so the two effects may come in either order.
    // NOTHING is let through without a slot because a BUMPENVMAP record has no empty one to find.
    if(type != MatFX::NOTHING && !slot)
        return RW_BAD_DATA(chunk, "effect %u in a material of type %u", type, matfx->type);
    // Fields must be read in the order in which writeMaterialMatFX puts them out. UVTRANSFORM has
    // a tag and no data.
    if(type == MatFX::BUMPMAP) {
        slot->bump.coefficient = chunk.readF32();
        readTexture(chunk, slot->bump.bumpedTex);
        readTexture(chunk, slot->bump.tex);
    } else if(type == MatFX::ENVMAP) {
        slot->env.coefficient = chunk.readF32();
        slot->env.fbAlpha = chunk.readI32();
        readTexture(chunk, slot->env.tex);
    } else if(type == MatFX::DUAL) {
        slot->dual.srcBlend = chunk.readI32();
        slot->dual.dstBlend = chunk.readI32();
        readTexture(chunk, slot->dual.tex);
    }
    return chunk.ok();
}

static Stream *readMaterialMatFX(Stream *stream, int32 length, void *object, int32 offset, int32 size) {
    ChunkReader chunk(stream, length, ID_MATFX, MODULE_ENGINE);
    const uint32 type = chunk.readU32();
    // Checked before the old record is dropped, so a bad type leaves the material's present
    // effects untouched.
    if(type >= MatFX::NUM_TYPES)
        return RW_BAD_DATA(chunk, "material effects of type %u", type), nullptr;
    // setEffects would keep old settings if the type were the same, so the old record is removed
    // first.
    destroyMaterialMatFX(object, offset, size);
    // This call finds the record through matFXGlobals.materialOffset and the next line through the
    // offset passed in; the two must be the same.
    MatFX::setEffects(static_cast<Material *>(object), type);
    MatFX *matfx = matfxOf(object, offset);
    // The second slot is not read if the first fails. The record stays with the material then, and
    // destroyMaterialMatFX frees it later.
    return readSlot(chunk, matfx) && readSlot(chunk, matfx) ? stream : nullptr;
}

static void writeTexture(Stream *stream, Texture *texture) {
    stream->writeI32(texture != nullptr);
    if(texture)
        texture->streamWrite(stream);
}

static Stream *writeMaterialMatFX(Stream *stream, int32, void *object, int32 offset, int32) {
    // Expects a material with a record; for those without one getSizeMaterialMatFX answers -1.
    const MatFX *matfx = matfxOf(object, offset);
    stream->writeU32(matfx->type);
    for(const MatFX::Effect &slot : matfx->slots) {
        stream->writeU32(slot.type);
        if(slot.type == MatFX::BUMPMAP) {
            stream->writeF32(slot.bump.coefficient);
            writeTexture(stream, slot.bump.bumpedTex);
            writeTexture(stream, slot.bump.tex);
        } else if(slot.type == MatFX::ENVMAP) {
            stream->writeF32(slot.env.coefficient);
            stream->writeI32(slot.env.fbAlpha);
            writeTexture(stream, slot.env.tex);
        } else if(slot.type == MatFX::DUAL) {
            stream->writeI32(slot.dual.srcBlend);
            stream->writeI32(slot.dual.dstBlend);
            writeTexture(stream, slot.dual.tex);
        }
    }
    return stream;
}

static int32 getSizeMaterialMatFX(void *object, int32 offset, int32) {
    MatFX *matfx = matfxOf(object, offset);
    if(!matfx)
        return -1;
    // Three words: the record's type and the two slot tags.
    int32 size = 12;
    // A slot with data adds three more words: a bump slot its coefficient and two texture words,
    // an environment slot its coefficient, fbAlpha and one texture word, a dual slot two blends
    // and one texture word. BUMPENVMAP without textures thus takes 12 + 12 + 12 = 36 bytes. Any
    // change in writeMaterialMatFX has to be matched here.
    for(const MatFX::Effect &slot : matfx->slots)
        if(slot.type == MatFX::BUMPMAP || slot.type == MatFX::ENVMAP || slot.type == MatFX::DUAL)
            size += 12;
    forTextures(matfx, [&size](Texture *texture) {
        if(texture)
            size += CHUNK_HEADER_SIZE + texture->streamGetSize();
    });
    return size;
}

// ---------------------------------------------------------------- pipelines

static void *matfxOpen(void *object, int32, int32) {
    matFXGlobals.defaultPipeline = ObjPipeline::create();
    // Gives every platform a pipeline to start with, so enableEffects finds one even where no
    // platform puts in its own.
    for(ObjPipeline *&pipeline : matFXGlobals.pipelines)
        pipeline = matFXGlobals.defaultPipeline;
    return object;
}

static void *matfxClose(void *object, int32, int32) {
    // Entries that still share the default pipeline are cleared before it is destroyed, so none is
    // left pointing at freed memory. Other pipelines are not touched here.
    for(ObjPipeline *&pipeline : matFXGlobals.pipelines)
        if(pipeline == matFXGlobals.defaultPipeline)
            pipeline = nullptr;
    matFXGlobals.defaultPipeline->destroy();
    matFXGlobals.defaultPipeline = nullptr;
    return object;
}

void registerMatFXPlugin() {
    // The first driver's open makes the pipeline that all have; the platforms' own come behind it.
    Driver::s_plglist[0].registerPlugin(0, ID_MATFX, matfxOpen, matfxClose, nullptr);
    ps2::initMatFX();
    xbox::initMatFX();
    d3d8::initMatFX();
    d3d9::initMatFX();
    oldgl::initMatFX();
    gl3::initMatFX();
    Engine::backend->initMatFX();

    // There is no destructor to pass, since the flag owns nothing.
    matFXGlobals.atomicOffset =
        Atomic::s_plglist.registerPlugin(sizeof(int32), ID_MATFX, createAtomicMatFX, nullptr, copyAtomicMatFX);
    Atomic::s_plglist.registerStream(ID_MATFX, readAtomicMatFX, writeAtomicMatFX, getSizeAtomicMatFX);
    // The plugin data is just a pointer, so a material without effects pays for no more than that.
    matFXGlobals.materialOffset = Material::s_plglist.registerPlugin(sizeof(MatFX *), ID_MATFX, createMaterialMatFX,
                                                                     destroyMaterialMatFX, copyMaterialMatFX);
    Material::s_plglist.registerStream(ID_MATFX, readMaterialMatFX, writeMaterialMatFX, getSizeMaterialMatFX);
}

} // namespace rw
