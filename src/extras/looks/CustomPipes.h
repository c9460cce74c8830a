#pragma once

#include <cstdint>

// Shine of vehicles, light round people, lightmaps and wet roads. The settings; the drawing joins them.
namespace CustomPipes {

inline int32_t VehiclePipeSwitch = 0; // 1: with the shine of vehicles
inline float VehicleShininess = 1.0f;
inline float VehicleSpecularity = 1.0f;
inline int32_t RimlightEnable = 0;
inline float RimlightMult = 1.0f;
inline int32_t LightmapEnable = 0;
inline float LightmapMult = 1.0f;
inline int32_t GlossEnable = 1;
inline float GlossMult = 1.0f;

} // namespace CustomPipes
