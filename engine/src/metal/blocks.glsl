// The blocks that every draw brings along (mtlblocks.cpp writes them), and the light that falls on a vertex.
#ifndef METAL_BLOCKS_GLSL
#define METAL_BLOCKS_GLSL

layout(constant_id = 1) const bool DIRECTIONAL_LIGHTS = false;
layout(constant_id = 2) const bool POINT_LIGHTS = false;
layout(constant_id = 3) const bool SPOT_LIGHTS = false;

// A fragment is kept from this alpha on; with a negative limit, up to below its positive.
float alphaLimit() {
    const vec2 keptRange = block(1, 0u).xy;    // from the first up to below the second; one of them is far outside
    return keptRange.y > 1.0 ? max(keptRange.x, 0.0) : keptRange.y > 0.0 ? -keptRange.y : 1000.0;
}
vec4 fogColour() { return block(1, 2u); }

mat4 projectionMatrix() { return blockMatrix(2, 0u); }
mat4 viewMatrix() { return blockMatrix(2, 4u); }
mat4 worldMatrix() { return blockMatrix(3, 0u); }

// Some things are drawn again by another function, over what has the same depth: then all must find the same place, to
// the last bit.
invariant gl_Position;

// From a place in the world. Answers it as seen from the camera, with the distance as z.
vec4 putOnScreen(vec4 place) {
    const vec4 seen = viewMatrix() * place;
    gl_Position = projectionMatrix() * seen;
    return seen;
}

vec4 materialColour() { return block(4, 0u); }

// 1 clear, 0 all fog
float fogFactor(float depth) {
    const vec4 fog = block(1, 1u);    // start, end, 1 / (start - end), 1 when there is no fog
    return max(clamp((depth - fog.y) * fog.z, 0.0, 1.0), fog.w);
}

vec3 lightOn(vec3 position, vec3 normal) {
    vec3 light = vec3(0.0);
    for(uint i = 0u; i < 8u; i++) {
        const vec4 params = block(3, 5u + i);    // type, radius, -cosine of the cone, 1 for a hard edge
        if(params.x == 0.0)
            break;
        const vec3 colour = block(3, 29u + i).rgb;
        const vec3 along = block(3, 21u + i).xyz;
        if(params.x == 1.0) {
            if(DIRECTIONAL_LIGHTS)
                light += colour * max(dot(normal, -along), 0.0);
            continue;
        }
        if(!POINT_LIGHTS && !SPOT_LIGHTS)
            continue;
        const vec3 to = block(3, 13u + i).xyz - position;
        const float distance = max(length(to), 0.0001);
        float strength = max(dot(normal, to / distance), 0.0) * clamp(1.0 - distance / params.y, 0.0, 1.0);
        if(params.x == 3.0) {
            const float edge = -params.z, inside = dot(-to / distance, along);
            const float soft = clamp((inside - edge) / max(1.0 - edge, 0.0001), 0.0, 1.0);
            strength *= inside < edge ? 0.0 : params.w == 1.0 ? 1.0 : soft;
        }
        light += colour * strength;
    }
    return light;
}

vec4 litColour(vec4 prelight, vec3 position, vec3 normal) {
    const vec4 surface = block(4, 1u);    // ambient, specular, diffuse, extra
    const float prelitCap = block(4, 2u).x;
    vec3 colour = min(prelight.rgb, vec3(prelitCap)) + block(3, 4u).rgb * surface.x;
    if(DIRECTIONAL_LIGHTS || POINT_LIGHTS || SPOT_LIGHTS)
        colour += lightOn(position, normal) * surface.z;
    return vec4(clamp(colour, 0.0, 1.0), prelight.a) * materialColour();
}

vec3 turned(mat4 matrix, vec3 normal) {
    const vec3 n = mat3(matrix) * normal;
    return n * inversesqrt(max(dot(n, n), 1e-12));
}

#endif
