#pragma once

#include "fakerw/RwTypes.h"

#include <cstdint>

// Turns data files into what the game works with.
class CFileLoader {
public:
    // Collision files. Each record goes to the model of its name; a model that no definition has is named and left out,
    // and so is a damaged record. New collision models belong to the collision slot.
    static void LoadCollisionFile(const char *path, uint8_t slot);

    // The same from memory, for slots that come and go. The first load of a slot also tells it which models it has, and
    // the later ones look for names only among those. False when something else than records stands there.
    static bool LoadCollisionFileFirstTime(const uint8_t *buffer, uint32_t size, uint8_t slot);
    static bool LoadCollisionFile(const uint8_t *buffer, uint32_t size, uint8_t slot);

    // Model files from the archive, for a model that is defined. Simple models and the others have a function each; a
    // big clump can be read in two frames of the game, from any two streams over the same data. False when the file is
    // damaged.
    static bool LoadAtomicFile(RwStream *stream, int id);
    static bool LoadClumpFile(RwStream *stream, int id);
    static bool StartLoadClumpFile(RwStream *stream, int id);
    static bool FinishLoadClumpFile(RwStream *stream, int id);

    // A model that is no model of the definitions. The caller owns it; null when there is none in the file.
    static RpClump *LoadAtomicFile2Return(const char *path);

    // Lines of the map's sections, with blanks between their words.
    static void LoadZone(const char *line); // one that is not complete makes no zone
    static void LoadCullZone(const char *line);
};
