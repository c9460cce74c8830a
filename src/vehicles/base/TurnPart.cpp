#include "vehicles/base/TurnPart.h"

#include "core/math/Matrix.h"
#include "fakerw/Rw.h"

void TurnPart(RwFrame *part, float x, float y, float z) {
    if(!part)
        return;
    CMatrix matrix(RwFrameGetMatrix(part), false);
    matrix.SetRotateOnly(x, y, z);
    matrix.UpdateRW();
    RwFrameUpdateObjects(part);
}
