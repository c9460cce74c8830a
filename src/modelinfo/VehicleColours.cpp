// The paint of vehicles.

#include "core/debug/Debug.h"
#include "core/files/DataFile.h"
#include "core/files/FileMgr.h"
#include "core/files/SharedBuffers.h"
#include "core/files/TextWalk.h"
#include "fakerw/Rp.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/VehicleModelInfo.h"
#include "rw/RwHelper.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstring>

// The lines of the colour section in their order; the numbers in a vehicle's pairs are places in
// this table.
CRGBA CVehicleModelInfo::ms_vehicleColourTable[NUM_VEHICLE_COLOURS];
RwTexture *CVehicleModelInfo::ms_colourTextureTable[NUM_VEHICLE_COLOURS];
bool gbBlackCars;
bool gbPinkCars;

// ---------------------------------------------------------------- the file

// A name and up to eight pairs of colours.
static void ReadModelColours(char *line, CUnknownNames &unknown) {
    const char *name = TakeWord(line);
    CBaseModelInfo *mi = CModelInfo::GetModelInfo(name, nullptr);
    if(!kx7_check(mi && mi->m_type == MITYPE_VEHICLE, "mi", __FILE__, __LINE__, "LoadVehicleColours"))
        return unknown.Add(name);
    CVehicleModelInfo *info = static_cast<CVehicleModelInfo *>(mi);
    // Starts from nothing, so a later line for the same vehicle replaces its pairs instead of
    // adding to them.
    info->m_numColours = 0;
    while(info->m_numColours < MAX_VEHICLE_COLOURS) {
        int colour1, colour2, length;
        // %n stores how many characters were read and does not count in the result, so a full pair
        // gives 2. "1 1 4 1" yields two pairs; "1 1 4" yields one, because the second round
        // converts a single number and ends the loop.
        if(sscanf(line, "%d %d%n", &colour1, &colour2, &length) != 2)
            break;
        line += length;
        info->m_colours1[info->m_numColours] = static_cast<uint8_t>(colour1);
        info->m_colours2[info->m_numColours] = static_cast<uint8_t>(colour2);
        info->m_numColours++;
    }
}

void CVehicleModelInfo::LoadVehicleColours() {
    enum { NONE, COLOURS, MODELS } section = NONE;

    // Colours that the file does not define stay all zero, also when it cannot be read.
    std::fill(std::begin(ms_vehicleColourTable), std::end(ms_vehicleColourTable), CRGBA(0, 0, 0, 0));
    // This only forgets the pointers. Textures that are still held have to go through
    // DeleteVehicleColourTextures() before the colours are loaded again.
    std::fill(std::begin(ms_colourTextureTable), std::end(ms_colourTextureTable), nullptr);
    CFileMgr::ChangeDir("\\DATA\\");
    // The text is taken apart in the shared buffer itself, so nothing called from the loop below
    // may use work_buff for something else.
    const int size = CFileMgr::LoadFile("CARCOLS.DAT", work_buff, sizeof(work_buff));
    // Comes before the test of the size, so that a failed load also leaves the root as the current
    // directory.
    CFileMgr::ChangeDir("\\");
    if(size <= 0)
        return;
    char *text = reinterpret_cast<char *>(work_buff);
    int numColours = 0;
    CUnknownNames unknown("CARCOLS.DAT", "vehicles");
    while(char *line = TakeDataLine(text)) {
        // A section's name is looked for only outside a section, and "end" only inside one.
        // Otherwise the line is data of the open section.
        if(section != NONE && strncmp(line, "end", 3) == 0)
            section = NONE;
        else if(section == COLOURS) {
            // Numbers missing from the line count as 0. Lines beyond the size of the table are
            // read and dropped.
            int r = 0, g = 0, b = 0;
            sscanf(line, "%d %d %d", &r, &g, &b);
            if(numColours < NUM_VEHICLE_COLOURS)
                ms_vehicleColourTable[numColours++] =
                    CRGBA(static_cast<uint8_t>(r), static_cast<uint8_t>(g), static_cast<uint8_t>(b));
        } else if(section == MODELS)
            ReadModelColours(line, unknown);
        else if(strncmp(line, "col", 3) == 0)
            section = COLOURS;
        else if(strncmp(line, "car", 3) == 0)
            section = MODELS;
    }
}

// ---------------------------------------------------------------- textures of one colour

RwTexture *CVehicleModelInfo::CreateCarColourTexture(uint8_t red, uint8_t green, uint8_t blue) {
    const RwRGBA colour = { red, green, blue, 255 };
    RwImage *image = RwImageCreate(2, 2, 32);
    RwImageAllocatePixels(image);
    // Goes row by row by the stride, since a row in memory may be longer than its two pixels.
    for(int y = 0; y < 2; y++)
        std::fill_n(reinterpret_cast<RwRGBA *>(RwImageGetPixels(image) + y * RwImageGetStride(image)), 2, colour);
    RwTexture *texture = MakeTexture(image);
    return texture ? RwTextureSetName(texture, "@") : nullptr;
}

// Nulls each entry through the reference, so that a second call finds nothing left to destroy.
void CVehicleModelInfo::DeleteVehicleColourTextures() {
    for(RwTexture *&texture : ms_colourTextureTable) {
        if(texture)
            RwTextureDestroy(texture);
        texture = nullptr;
    }
}

// ---------------------------------------------------------------- materials

namespace {

// Materials of these colours take the paint.
const RwRGBA PRIMARY = { 60, 255, 0, 255 };
const RwRGBA SECONDARY = { 255, 0, 175, 255 };

// Carries the two lists and their lengths through the void pointer of the engine's callbacks. The
// arrays belong to the vehicle's model; only the counts live here.
struct EditableMaterials {
    RpMaterial **primary, **secondary;
    int numPrimary = 0, numSecondary = 0;

    // Alpha is left out, so a material with a marker colour counts as paint however transparent it
    // is.
    static bool IsPaint(const RwRGBA &colour, const RwRGBA &paint) {
        return colour.red == paint.red && colour.green == paint.green && colour.blue == paint.blue;
    }
    // Room for the null at the end is left.
    static RpMaterial *GetEditableMaterialListCB(RpMaterial *material, void *data) {
        EditableMaterials &lists = *static_cast<EditableMaterials *>(data);
        const RwRGBA &colour = *RpMaterialGetColor(material);
        if(IsPaint(colour, PRIMARY)) {
            if(lists.numPrimary < MAX_PRIMARY_MATERIALS - 1)
                lists.primary[lists.numPrimary++] = material;
        } else if(IsPaint(colour, SECONDARY)) {
            if(lists.numSecondary < MAX_SECONDARY_MATERIALS - 1)
                lists.secondary[lists.numSecondary++] = material;
        } else
            return material;
        // White replaces the marker colour, so a second search over the same materials would find
        // none and leave both lists empty. A material that found its list full turns white as
        // well, but SetVehicleColour() does not reach it.
        const RwRGBA white = { 255, 255, 255, 255 };
        return RpMaterialSetColor(material, &white);
    }
    static RpAtomic *AddAtomicCB(RpAtomic *atomic, void *lists) {
        // Returning the atomic keeps RpClumpForAllAtomics() going, as a null would end its walk.
        RpGeometryForAllMaterials(RpAtomicGetGeometry(atomic), GetEditableMaterialListCB, lists);
        return atomic;
    }
};

} // namespace

void CVehicleModelInfo::FindEditableMaterials() {
    EditableMaterials lists = { m_primaryMaterials, m_secondaryMaterials };
    RpClumpForAllAtomics(m_clump, EditableMaterials::AddAtomicCB, &lists);
    // The extras are held apart from the clump, so the walk over its atomics does not meet them.
    // They add to the same lists and counts.
    for(int i = 0; i < m_numExtras; i++)
        EditableMaterials::AddAtomicCB(m_extras[i], &lists);
    // Paint() stops at this null. The counts end at one below the size of each array, so there is
    // a place for it even when a list is full.
    m_primaryMaterials[lists.numPrimary] = nullptr;
    m_secondaryMaterials[lists.numSecondary] = nullptr;
}

static void Paint(RpMaterial *const *materials, const CRGBA &colour) {
    for(; *materials; materials++) {
        // Starts from the material's present colour so that its alpha is kept; the alpha in the
        // table is not used.
        RwRGBA painted = *RpMaterialGetColor(*materials);
        painted.red = colour.r;
        painted.green = colour.g;
        painted.blue = colour.b;
        RpMaterialSetColor(*materials, &painted);
    }
}

// Repaints only what differs from the last call: after (3, 7), a call with (3, 9) touches the
// secondary materials alone. The numbers index the table directly and must be below
// NUM_VEHICLE_COLOURS.
void CVehicleModelInfo::SetVehicleColour(uint8_t colour1, uint8_t colour2) {
    if(colour1 != m_appliedColour1)
        Paint(m_primaryMaterials, ms_vehicleColourTable[colour1]);
    if(colour2 != m_appliedColour2)
        Paint(m_secondaryMaterials, ms_vehicleColourTable[colour2]);
    m_appliedColour1 = colour1;
    m_appliedColour2 = colour2;
}
