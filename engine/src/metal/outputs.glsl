// From the vertex functions to simple_fs. The flat ones hold for the whole draw: read there, they cost no block a pixel.
layout(location = 0) out vec4 outColour;
layout(location = 1) out vec2 outTexCoords;
layout(location = 2) out float outFog;
layout(location = 3) flat out vec2 outAlphaReferences;
layout(location = 4) flat out vec3 outFogColour;

void writeOutputs(vec4 colour, vec2 texCoords, float fog) {
    outColour = colour;
    outTexCoords = texCoords;
    outFog = fog;
    outAlphaReferences = alphaReferences().xy;
    outFogColour = fogColour().rgb;
}
