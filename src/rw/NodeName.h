#pragma once

#include "fakerw/RwTypes.h"

// Names of the engine's frames: model files bring them, and loaders and animations find frames by them.

bool NodeNamePluginAttach(); // before the engine is opened

const int NODE_NAME_SIZE = 24; // with the end mark
// At most 23 letters, empty without a name; null when the plugin is not attached.
char *GetFrameNodeName(RwFrame *frame);
