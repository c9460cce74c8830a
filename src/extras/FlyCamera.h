#pragma once

// Flies through the city on W, A, S, D (Shift is faster), Q and E for down and up, and the mouse. It stands in for the
// player until there is one.
class CFlyCamera {
public:
    static void Process();
};
