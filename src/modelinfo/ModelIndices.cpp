#include "modelinfo/ModelIndices.h"

#include <cstring>

#define DEFINE_MODEL_INDEX(variable, name) int16_t variable = -1;
MODEL_INDICES(DEFINE_MODEL_INDEX)

namespace {

struct NamedModel {
    int16_t *variable;
    const char *name;
};

#define MODEL_INDEX_ROW(variable, name) { &variable, name },
const NamedModel namedModels[] = { MODEL_INDICES(MODEL_INDEX_ROW) };

} // namespace

void InitModelIndices() {
    for(const NamedModel &model : namedModels)
        *model.variable = -1;
}

void MatchModelString(const char *name, int16_t id) {
    for(const NamedModel &model : namedModels)
        if(!strcmp(model.name, name)) {
            *model.variable = id;
            return;
        }
}
