// The blocks that every draw brings along (mtlblocks.cpp writes them), and the light that falls on a vertex.
#ifndef METAL_BLOCKS_GLSL
#define METAL_BLOCKS_GLSL
#extension GL_EXT_control_flow_attributes : require

layout(constant_id = 0) const bool ALPHA_TEST = false;
layout(constant_id = 1) const bool DIRECTIONAL_LIGHTS = false;
layout(constant_id = 2) const bool POINT_LIGHTS = false;
layout(constant_id = 3) const bool SPOT_LIGHTS = false;

// A fragment is kept from this alpha on; with a negative limit, up to below its positive.
float alphaLimit() { return ALPHA_TEST ? block(1, 0u).x : 0.0; }

// A matrix that places things: its last row is known, and needs no reading.
mat4 placement(const uint slot, uint i) {
    return mat4(vec4(block(slot, i).xyz, 0.0), vec4(block(slot, i + 1u).xyz, 0.0), vec4(block(slot, i + 2u).xyz, 0.0),
                vec4(block(slot, i + 3u).xyz, 1.0));
}
mat4 worldMatrix() { return placement(3, 0u); }

// Some things are drawn again by another function, over what has the same depth: then all must find the same place, to
// the last bit.
invariant gl_Position;

// From a place in the world. Answers its distance from the camera, along the view.
float putOnScreen(vec4 place) {
    const float depth = dot(drawValues[2], place);
    const vec4 terms = drawValues[3];
    gl_Position = vec4(dot(drawValues[0], place), dot(drawValues[1], place), depth * terms.x + terms.y,
                       mix(1.0, depth, terms.z));
    return depth;
}

vec4 unpacked(float bytes) {
    const uint bits = floatBitsToUint(bytes);
    return vec4(bits & 0xFFu, bits >> 8 & 0xFFu, bits >> 16 & 0xFFu, bits >> 24) * (1.0 / 255.0);
}
vec4 materialColour() { return unpacked(drawValues[5].z); }
vec4 fogColour() { return unpacked(drawValues[5].w); }    // tinted already

// What every colour of the scene is multiplied with in the end: see setSceneTint().
vec3 tint() {
    const uint bits = floatBitsToUint(drawValues[3].w);
    return vec3(bits & 0x3FFu, bits >> 10 & 0x3FFu, bits >> 20) * (1.0 / 512.0);
}

// 1 clear, 0 all fog
float fogFactor(float depth) { return clamp(depth * drawValues[5].x + drawValues[5].y, 0.0, 1.0); }

// Where the processor draws, whatever is read inside of a branch is read once for each corner: so there is none, and the
// places without a light are black. DIRECTIONAL_LIGHTS alone stands for a single one.
vec3 lightOn(vec3 position, vec3 normal) {
    if(!POINT_LIGHTS && !SPOT_LIGHTS)
        return block(3, 29u).rgb * max(dot(normal, -block(3, 21u).xyz), 0.0);
    vec3 light = vec3(0.0);
    [[unroll]] for(uint i = 0u; i < 8u; i++) {
        const vec4 params = block(3, 5u + i);    // type, radius, -cosine of the cone, 1 for a hard edge
        const vec3 along = block(3, 21u + i).xyz;
        const vec3 to = block(3, 13u + i).xyz - position;
        const float distance = max(length(to), 0.0001);
        const float near = max(dot(normal, to / distance), 0.0) * clamp(1.0 - distance / params.y, 0.0, 1.0);
        const float edge = -params.z, inside = dot(-to / distance, along);
        const float soft = max(clamp((inside - edge) / max(1.0 - edge, 0.0001), 0.0, 1.0), params.w);
        const float cone = params.x == 3.0 ? soft * step(edge, inside) : 1.0;
        light += block(3, 29u + i).rgb * (params.x == 1.0 ? max(dot(normal, -along), 0.0) : near * cone);
    }
    return light;
}

vec4 litColour(vec4 prelight, vec3 position, vec3 normal) {
    const vec4 light = drawValues[4];    // from everywhere, and the most that the vertices bring
    vec3 colour = min(prelight.rgb, light.www) + light.rgb;
    if(DIRECTIONAL_LIGHTS || POINT_LIGHTS || SPOT_LIGHTS)
        colour += lightOn(position, normal) * block(4, 0u).z;
    return vec4(clamp(colour, 0.0, 1.0), prelight.a) * materialColour();
}

vec3 turned(mat4 matrix, vec3 normal) {
    const vec3 n = mat3(matrix) * normal;
    return n * inversesqrt(max(dot(n, n), 1e-12));
}

#endif
