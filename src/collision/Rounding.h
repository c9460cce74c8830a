#pragma once

// What rounding can move a contact out of its triangle: a fixed part, and one that grows with the distance from the
// model's origin.
const float MARGIN = 0.002f;
const float MARGIN_PER_METRE = 2.0e-5f;
