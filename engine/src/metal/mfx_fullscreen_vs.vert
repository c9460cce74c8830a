#version 460

layout(location = 0) out vec2 texCoords;

// One triangle over everything, the texture from edge to edge.
void main() {
    const vec2 corner = vec2(gl_VertexIndex == 1 ? 3.0 : -1.0, gl_VertexIndex == 2 ? 3.0 : -1.0);
    gl_Position = vec4(corner, 0.0, 1.0);
    texCoords = vec2(corner.x + 1.0, 1.0 - corner.y) * 0.5;
}
