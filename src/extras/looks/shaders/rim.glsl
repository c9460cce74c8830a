// Light that reaches round the edges of a body from behind: a ramp of colours, from where it faces the viewer to where
// it turns away. It is as bright as the light of the place.
vec3 rimLight(vec3 normal) {
    const vec4 params = block(7, 3u);    // offset, scale, strength
    const float turnedAway = clamp(params.x + params.y * dot(normal, block(7, 0u).xyz), 0.0, 1.0);
    return mix(block(7, 1u).rgb, block(7, 2u).rgb, turnedAway) * params.z * block(3, 4u).rgb;
}

vec4 colourWithRim(vec4 prelight, vec3 position, vec3 normal) {
    const vec4 lit = litColour(prelight, position, normal);
    return vec4(min(lit.rgb + rimLight(normal) * materialColour().rgb, vec3(1.0)), lit.a);
}
