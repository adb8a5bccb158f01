// For shaders that copy a picture pixel by pixel.
vec4 texel(int right, int up) {
    ivec2 at = ivec2(gl_FragCoord.xy) + ivec2(right, up);
    return texelFetch(_MainTex, clamp(at, ivec2(0), ivec2(_TextureSize.xy) - 1), 0);
}
