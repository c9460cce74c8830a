#include "peds/kinds/PedType.h"

#include "core/debug/Debug.h"
#include "core/files/FileMgr.h"
#include "core/files/SaveBuffer.h"
#include "core/files/SharedBuffers.h"
#include "core/files/TextWalk.h"

#include <array>
#include <cstdio>
#include <cstring>

CPedType *CPedType::ms_apPedType[NUM_PED_TYPES];

struct PedTypeName {
    const char *name;
    uint32_t flag;
};

// The first of these are the ped types in their order.
static const PedTypeName pedTypeNames[] = {
    { "PLAYER1", PED_FLAG_PLAYER1 },
    { "PLAYER2", PED_FLAG_PLAYER2 },
    { "PLAYER3", PED_FLAG_PLAYER3 },
    { "PLAYER4", PED_FLAG_PLAYER4 },
    { "CIVMALE", PED_FLAG_CIVMALE },
    { "CIVFEMALE", PED_FLAG_CIVFEMALE },
    { "COP", PED_FLAG_COP },
    { "GANG1", PED_FLAG_GANG1 << 0 },
    { "GANG2", PED_FLAG_GANG1 << 1 },
    { "GANG3", PED_FLAG_GANG1 << 2 },
    { "GANG4", PED_FLAG_GANG1 << 3 },
    { "GANG5", PED_FLAG_GANG1 << 4 },
    { "GANG6", PED_FLAG_GANG1 << 5 },
    { "GANG7", PED_FLAG_GANG1 << 6 },
    { "GANG8", PED_FLAG_GANG1 << 7 },
    { "GANG9", PED_FLAG_GANG1 << 8 },
    { "EMERGENCY", PED_FLAG_EMERGENCY },
    { "FIREMAN", PED_FLAG_FIREMAN },
    { "CRIMINAL", PED_FLAG_CRIMINAL },
    { nullptr, 0 },
    { "PROSTITUTE", PED_FLAG_PROSTITUTE },
    { "SPECIAL", PED_FLAG_SPECIAL },
    { nullptr, 0 },

    // What only frightens.
    { "GUN", PED_FLAG_GUN },
    { "COP_CAR", PED_FLAG_COP_CAR },
    { "FAST_CAR", PED_FLAG_FAST_CAR },
    { "EXPLOSION", PED_FLAG_EXPLOSION },
    { "DEADPEDS", PED_FLAG_DEADPEDS },
};

static int FindName(const char *name) {
    const int numNames = std::size(pedTypeNames);
    for(int i = 0; i < numNames; i++)
        if(pedTypeNames[i].name && strcmp(pedTypeNames[i].name, name) == 0)
            return i;
    return numNames;
}

ePedType CPedType::FindPedType(const char *name) {
    const int found = FindName(name);
    if(found < NUM_PED_TYPES)
        return static_cast<ePedType>(found);
    kx7_debug("[ERROR]: Unknown ped type, Pedtype");
    return NUM_PED_TYPES;
}

uint32_t CPedType::FindPedFlag(const char *name) {
    const int found = FindName(name);
    return found < static_cast<int>(std::size(pedTypeNames)) ? pedTypeNames[found].flag : 0;
}

// ---------------------------------------------------------------- life cycle

void CPedType::Initialise() {
    kx7_debug("[DBG]: Initialising CPedType...\n");
    delete[] ms_apPedType[0];
    CPedType *types = new CPedType[NUM_PED_TYPES]();
    for(int i = 0; i < NUM_PED_TYPES; i++) {
        types[i].flag = 1;
        ms_apPedType[i] = &types[i];
    }
    kx7_debug("[DBG]: Loading ped data...\n");
    LoadPedData();
    kx7_debug("[DBG]: CPedType ready\n");
}

void CPedType::Shutdown() {
    kx7_debug("[DBG]: Shutting down CPedType...\n");
    delete[] ms_apPedType[0];
    for(CPedType *&type : ms_apPedType)
        type = nullptr;
    kx7_debug("[DBG]: CPedType shut down\n");
}

static uint32_t ReadFlags(char *line) {
    uint32_t flags = 0;
    while(const char *word = TakeWord(line))
        flags |= CPedType::FindPedFlag(word);
    return flags;
}

// A line for each type, and behind it what this type fears and what it walks around.
void CPedType::LoadPedData() {
    CFileMgr::SetDir("DATA");
    const int size = CFileMgr::LoadFile("PED.DAT", work_buff, sizeof(work_buff));
    CFileMgr::SetDir("");
    char *text = reinterpret_cast<char *>(work_buff);
    if(size <= 0)
        return;
    CPedType unknown = {}; // takes what belongs to no type
    CPedType *current = &unknown;
    while(char *line = TakeDataLine(text)) {
        const char *word = TakeWord(line);
        if(strcmp(word, "Threat") == 0)
            current->threats = ReadFlags(line);
        else if(strcmp(word, "Avoid") == 0)
            current->avoids = ReadFlags(line);
        else {
            const ePedType type = FindPedType(word);
            current = type < NUM_PED_TYPES ? ms_apPedType[type] : &unknown;
            current->flag = FindPedFlag(word);
            float *numbers = current->numbers;
            sscanf(line, "%f %f %f %f %f", &numbers[0], &numbers[1], &numbers[2], &numbers[3], &numbers[4]);
            for(int i = 0; i < 3; i++)
                numbers[i] /= 50.0f;
        }
    }
}

// ---------------------------------------------------------------- saved games

const uint32_t PED_TYPES_BLOCK_SIZE = SAVE_HEADER_SIZE + NUM_PED_TYPES * sizeof(CPedType);
static_assert(PED_TYPES_BLOCK_SIZE == 744);

void CPedType::Save(uint8_t *buffer, uint32_t *size) {
    *size = PED_TYPES_BLOCK_SIZE;
    CSaveWriter writer(buffer);
    writer.WriteHeader("PTP", PED_TYPES_BLOCK_SIZE);
    writer.WriteBytes(ms_apPedType[0], NUM_PED_TYPES * sizeof(CPedType));
    writer.Finish(*size);
}

void CPedType::Load(uint8_t *buffer, uint32_t size) {
    CSaveReader reader(buffer, size);
    CPedType types[NUM_PED_TYPES];
    const bool hasHeader = reader.ReadHeader("PTP");
    reader.ReadBytes(types, sizeof(types));
    if(reader.Finish() && hasHeader)
        memcpy(ms_apPedType[0], types, sizeof(types));
}
