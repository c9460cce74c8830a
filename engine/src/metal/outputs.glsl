// From the vertex functions to simple_fs. Few and full, as each costs at every corner and pixel; the flat one holds for
// the whole draw and costs a pixel nothing.
layout(location = 0) out vec4 outColour;
layout(location = 1) out vec3 outTexCoordsAndFog;
layout(location = 2) flat out vec4 outFogColourAndAlpha;

void writeOutputs(vec4 colour, vec2 texCoords, float fog) {
    outColour = vec4(colour.rgb * tint(), colour.a);
    outTexCoordsAndFog = vec3(texCoords, fog);
    outFogColourAndAlpha = vec4(fogColour().rgb, alphaLimit());
}
