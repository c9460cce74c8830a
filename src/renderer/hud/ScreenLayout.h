#pragma once

#include "renderer/scene/Draw.h"
#include "skel/RsGlobal.h"

// What lies over the picture is laid out on a screen of 640 x 480. These turn its lengths into pixels, so that things
// keep their shape on a wide screen; from the right and from the bottom measure with the difference.
inline float ScreenX(float x) { return x * RsGlobal.width / 640.0f * (4.0f / 3.0f) / CDraw::ms_fAspectRatio; }
inline float ScreenY(float y) { return CDraw::ScaleY(y * RsGlobal.height / 480.0f); }
