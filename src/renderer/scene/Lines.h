#pragma once

#include <cstdint>

class CLines {
public:
    // A 3D line in the current render states. Colours are 0xRRGGBBAA.
    static void RenderLineWithClipping(float x1, float y1, float z1, float x2, float y2, float z2, uint32_t colour1,
                                       uint32_t colour2);
};

void LittleTest(); // counts its calls
