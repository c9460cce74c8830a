// Strips may run over triangles that are not to be drawn. Here the marks of those live beside the geometry.

#include "ps2/ps2geometry.h"

#include <cstring>

namespace rw {
namespace ps2 {

// Doubles as the test for the plugin: allocateADC(), getADCbits() and unconvertADC() look at it
// before they reach for the data, since an offset of 0 would point at the geometry itself.
int32 adcOffset;

static const uint32 HINT = LIFE_OBJECT | ID_ADC;

static ADCData *dataOf(void *geometry, int32 offset) { return pluginData<ADCData>(geometry, offset); }

// Marks are stored in multiples of 4 bytes: 5 become 8, while 8 and 0 stay.
static int32 roundUp(int32 numBits) { return (numBits + 3) & ~3; }

// What is not there yet becomes 0.
static void resize(ADCData *adc, int32 numBits) {
    // Only for growing: with a smaller count the length of the memset could become negative. The
    // array may move, so pointers from getADCbits() do not outlive this.
    adc->adcBits = static_cast<int8 *>(RW_MUST_REALLOC(adc->adcBits, roundUp(numBits), HINT));
    // Needs the old numBits, so it comes before the assignment. From 5 to 10 marks it clears the
    // bytes 5 to 11, including the padding that writeADC() stores.
    memset(adc->adcBits + adc->numBits, 0, roundUp(numBits) - adc->numBits);
    adc->numBits = numBits;
}

// Clears hasAdc as well, so those who want marks afterwards set it again.
static void release(ADCData *adc) {
    RW_FREE(adc->adcBits);
    *adc = {};
}

// Starts over with every mark 0, that is, with all triangles drawn. The geometry must already have
// its mesh header, as that gives the number of marks.
void allocateADC(Geometry *geometry) {
    if(!adcOffset)
        return;
    ADCData *adc = dataOf(geometry, adcOffset);
    release(adc);
    // Set even without indices: there is no array then, but getSizeADC() still asks for a chunk
    // with a count of 0.
    adc->hasAdc = 1;
    if(geometry->meshHeader->totalIndices > 0)
        resize(adc, geometry->meshHeader->totalIndices);
}

// Makes sure that there is a mark for each index before anyone walks over them; added ones are 0.
// This may move the array, so take the pointer anew after each call.
int8 *getADCbits(Geometry *geometry) {
    ADCData *adc = adcOffset ? dataOf(geometry, adcOffset) : nullptr;
    if(!adc || !adc->adcBits)
        return nullptr;
    const int32 numIndices = geometry->meshHeader ? geometry->meshHeader->totalIndices : 0;
    if(adc->numBits < numIndices) // a file may bring too few
        resize(adc, numIndices);
    return adc->adcBits;
}

// Marks lie in the order of the meshes, so those before are skipped: after meshes of 10 and 7
// indices the third begins at mark 17. `mesh` must be one of this geometry's own, as nothing else
// ends the search, and the mesh header must exist even when there are no marks.
int8 *getADCbitsForMesh(Geometry *geometry, const Mesh *mesh) {
    int8 *bits = getADCbits(geometry);
    for(const Mesh *before = geometry->meshHeader->getMeshes(); bits && before != mesh; before++)
        bits += before->numIndices;
    return bits;
}

void convertADC(Geometry *) {}

// Puts the previous index twice in front of each marked one. With a mark on the 3, the strip 0 1 2
// 3 4 becomes 0 1 2 2 2 3 4: the triangle 1 2 3 is gone, and 2 3 4 keeps its winding because two
// indices were added, not one.
void unconvertADC(Geometry *geometry) {
    const int8 *marks = getADCbits(geometry);
    if(marks) {
        MeshHeader *old = geometry->meshHeader;
        // Taken out of the geometry but kept in `old`, since both passes below still read its
        // indices.
        geometry->meshHeader = nullptr;
        geometry->allocateMeshes(old->numMeshes, 0, true);
        geometry->meshHeader->flags = old->flags;
        uint32 numIndices = 0;
        const int8 *mark = marks;
        // The first pass only counts, so that the indices can be allocated at once. Its test must
        // match that of the second pass, which writes without looking at a limit.
        for(int32 i = 0; i < old->numMeshes; i++) {
            const Mesh &from = old->getMeshes()[i];
            Mesh &mesh = geometry->meshHeader->getMeshes()[i];
            mesh.material = from.material;
            mesh.numIndices = from.numIndices;
            for(uint32 j = 0; j < from.numIndices; j++)
                mesh.numIndices += *mark++ ? 2 : 0;
            numIndices += mesh.numIndices;
        }
        geometry->allocateMeshes(old->numMeshes, numIndices, false);

        mark = marks;
        for(int32 i = 0; i < old->numMeshes; i++) {
            const Mesh &from = old->getMeshes()[i];
            uint16 *out = geometry->meshHeader->getMeshes()[i].indices;
            for(uint32 j = 0; j < from.numIndices; j++) {
                if(*mark++) { // triangles without an area lead on to the next one
                    // The first index of a mesh has none before it and is repeated itself, so
                    // nothing reaches into the mesh before.
                    const uint16 last = from.indices[j > 0 ? j - 1 : 0];
                    *out++ = last;
                    *out++ = last;
                }
                *out++ = from.indices[j];
            }
        }
        RW_FREE(old);
    }
    // The marks counted the old indices and would no longer match the new ones.
    if(adcOffset)
        release(dataOf(geometry, adcOffset));
}

// ---------------------------------------------------------------- files

// A chunk of the same type inside the plugin's own: {i32 count, a byte each, up to a multiple of 4}
static Stream *readADC(Stream *stream, int32 length, void *object, int32 offset, int32) {
    ChunkReader chunk(stream, length, ID_ADC, MODULE_NATIVE);
    ChunkReader data = chunk.open(ID_ADC);
    const uint32 numBits = data.readU32();
    if(!data || !data.fits(numBits, 1, "marks"))
        return nullptr;
    ADCData *adc = dataOf(object, offset);
    // Comes after the checks, so a chunk with an impossible count leaves the earlier marks alone.
    release(adc);
    adc->hasAdc = 1;
    if(numBits > 0) {
        resize(adc, numBits);
        data.read(adc->adcBits, numBits);
    }
    return stream;
}

// Shared by writeADC() and getSizeADC(), so that the announced size and the written bytes agree.
static int32 numStored(const Geometry *geometry, const ADCData *adc) {
    return geometry->flags & Geometry::NATIVE ? 0 : adc->numBits; // there they lie in the packets
}

static Stream *writeADC(Stream *stream, int32 length, void *object, int32 offset, int32) {
    const ADCData *adc = dataOf(object, offset);
    const int32 numBits = numStored(static_cast<Geometry *>(object), adc);
    // `length` covers the inner header too, which is taken off: 5 marks give an inner chunk of 4 +
    // 8 = 12 bytes.
    writeChunkHeader(stream, ID_ADC, length - CHUNK_HEADER_SIZE);
    stream->writeI32(numBits);
    stream->write8(adc->adcBits, roundUp(numBits));
    return stream;
}

static int32 getSizeADC(void *object, int32 offset, int32) {
    const ADCData *adc = dataOf(object, offset);
    return adc->hasAdc ? CHUNK_HEADER_SIZE + 4 + roundUp(numStored(static_cast<Geometry *>(object), adc)) : 0;
}

static void *createADC(void *geometry, int32 offset, int32) {
    *dataOf(geometry, offset) = {};
    return geometry;
}

static void *destroyADC(void *geometry, int32 offset, int32) {
    release(dataOf(geometry, offset));
    return geometry;
}

static void *copyADC(void *dst, void *src, int32 offset, int32) {
    const ADCData *from = dataOf(src, offset);
    // Overwritten, not released: nothing that stands in the destination counts as its own. The
    // reallocation then starts from null, and each geometry ends up with an array of its own to
    // free.
    ADCData *adc = dataOf(dst, offset);
    *adc = {};
    adc->hasAdc = from->hasAdc;
    if(from->numBits > 0) {
        resize(adc, from->numBits);
        memcpy(adc->adcBits, from->adcBits, from->numBits);
    }
    return dst;
}

void registerADCPlugin() {
    adcOffset = Geometry::s_plglist.registerPlugin(sizeof(ADCData), ID_ADC, createADC, destroyADC, copyADC);
    Geometry::s_plglist.registerStream(ID_ADC, readADC, writeADC, getSizeADC);
}

} // namespace ps2
} // namespace rw
