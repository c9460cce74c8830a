#pragma once

#include "collision/LineBoxes.h"
#include "core/world/Sector.h"

#include <cstdint>

class CColModel;
class CEntity;

// Boxes round the buildings and dummies of each sector, packed in the order of its lists: a line then looks only at
// those that it may meet. They are worked out when a line first comes to a sector. After anything that stands was
// added, taken away or moved, or a model got another shape, they are forgotten; entities say so themselves in Add(),
// Remove() and UpdateRwFrame(), models in SetColModel().
// Whoever copies sector lists back says it too.
class CSectorBoxes {
public:
    struct Four {
        CFourBoxes boxes;
        CEntity *entities[4];
        CColModel *models[4]; // of them: asked for their own, they would look it up at three other places
    };
    struct Row {
        const Four *begin, *end;
    };
    struct Content {
        Row buildings, dummies; // those that reach in from other sectors included
    };

    static void Forget() { ms_generation++; }

    static Content Get(const CSector &sector); // good until the next call

private:
    static uint32_t ms_generation;
};
