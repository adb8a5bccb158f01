// A texture of the engine in an array: a whole slice, or a part of one, see render_host/textures/texture_array.h.
vec4 arrayTexture(sampler2DArray all, float slice, vec4 part, bool repeats, vec2 uv) {
    if (part.zw == vec2(1, 0)) return texture(all, vec3(uv, slice));
    vec2 texels = textureSize(all, 0).xy * part.z, across = dFdx(uv) * texels, up = dFdy(uv) * texels;
    float last = part.z < 1 ? part.w - 3 : part.w - 1; // parts smaller than a block are not there
    float level = clamp(log2(max(dot(across, across), dot(up, up))) / 2, 0, max(last, 0));
    vec2 edge = exp2(ceil(level)) / texels / 2;
    uv = clamp(repeats ? fract(uv) : uv, edge, 1 - edge);
    return textureLod(all, vec3(part.xy + uv * part.z, slice), level);
}
