#pragma once

class CVehicle;

// What vehicles ask of modules that are not there yet. Each call stands at its place already; its body joins the module
// named beside it when that lands.
namespace VehicleNeighbours {

inline void ClearBlipForEntity(CVehicle *vehicle) {} // CRadar, of the kind for cars

} // namespace VehicleNeighbours
