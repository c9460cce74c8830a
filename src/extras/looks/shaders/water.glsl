// Wet stone is darker from every side: the alpha takes away from it. Besides it mirrors the sky, not where one looks
// straight down, more the flatter one looks. How much of the way to the eye lies along the normal is its fourth part.
vec4 waterOn(vec3 gloss, vec4 toEye, vec4 sky) {
    const float flatness = 1.0 - clamp(toEye.w * inversesqrt(dot(toEye.xyz, toEye.xyz)), 0.0, 1.0);
    return vec4(gloss * sky.rgb * (flatness * flatness * flatness), sky.a);
}
