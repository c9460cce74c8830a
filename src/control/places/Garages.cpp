#include "control/places/Garages.h"

#include "modelinfo/ModelIndices.h"

static const int16_t *const doorModels[] = {
    &MI_GARAGEDOOR2,  &MI_GARAGEDOOR3,  &MI_GARAGEDOOR4,  &MI_GARAGEDOOR5,  &MI_GARAGEDOOR6,  &MI_GARAGEDOOR7,
    &MI_GARAGEDOOR9,  &MI_GARAGEDOOR10, &MI_GARAGEDOOR11, &MI_GARAGEDOOR12, &MI_GARAGEDOOR13, &MI_GARAGEDOOR14,
    &MI_GARAGEDOOR15, &MI_GARAGEDOOR16, &MI_GARAGEDOOR18, &MI_GARAGEDOOR19, &MI_GARAGEDOOR20, &MI_GARAGEDOOR21,
    &MI_GARAGEDOOR22, &MI_GARAGEDOOR23, &MI_GARAGEDOOR24, &MI_GARAGEDOOR25, &MI_GARAGEDOOR26,
};

bool CGarages::IsModelIndexADoor(int model) {
    for(const int16_t *door : doorModels)
        if(*door == model)
            return model >= 0;
    return false;
}
