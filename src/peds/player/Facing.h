#pragma once

#include <optional>

class CPlayerPed;

// With the free camera he faces where he throws, and he faces what is too far round for his arm; his legs lead him
// elsewhere meanwhile, backwards or to the side.

bool FacesWhereHeThrows(const CPlayerPed &player);
std::optional<float> FindWayOfLegs(const CPlayerPed &player); // a heading; nothing when he runs where he faces
