#version 460

layout(constant_id = 0) const bool ONLY_RED = false;
layout(constant_id = 3) const bool INVERTED = false;

layout(location = 0) in vec4 value;
layout(location = 0) out vec4 colour;
layout(location = 1) out vec4 second; // of a pass with two targets

void main() {
    colour = ONLY_RED ? vec4(value.r, 0.0, 0.0, 1.0) : value;
    if(INVERTED)
        colour = 1.0 - colour;
    second = value * 2.0;
}
