#version 460

layout(location = 0) out vec4 texCoords;

// A rectangle over everything, the texture from edge to edge. Two triangles that make one, and two numbers more than
// needed: so drivers that draw with the processor see that they only have to copy.
void main() {
    const vec2 corners[6] = { vec2(0, 0), vec2(0, 1), vec2(1, 1), vec2(0, 0), vec2(1, 1), vec2(1, 0) };
    const vec2 corner = corners[gl_VertexIndex];
    gl_Position = vec4(corner.x * 2.0 - 1.0, 1.0 - corner.y * 2.0, 0.0, 1.0);
    texCoords = vec4(corner, 0.0, 0.0);
}
