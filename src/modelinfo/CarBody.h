#pragma once

class CVehicleModelInfo;

// Adds a car's body in one piece to its model: two atomics, the second with the glass. They stand in for the doors,
// lids, wings and bumpers of a car that is some way off and has all of them closed and unharmed, and take a draw for
// each kind of surface where the parts take a draw or two each. Motorbikes get one, too, for farther away. Call it once
// the paint's materials are known.
void AddCarBody(CVehicleModelInfo &model);
