#pragma once

class CVehicle;

// How far away the player wants the camera, by zoom level 1 to 3. The vehicles' are added to what their size asks for.
inline constexpr float pedZoomDistances[] = { 0.25f, 1.5f, 2.9f };
float FindCarZoomDistance(const CVehicle &vehicle, int level);
