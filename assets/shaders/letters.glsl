// A letter from its distance field, with face and outline. A dilation or a width of 1 takes half the field's reach, so
// that both together never leave it.
in vec2 spread; // of the letter's textures
flat in float emoji;

const float reach = 6; // in texels, to both sides of the edge

vec4 moving(sampler2D picture, vec4 placement, vec2 speed) {
    return texture(picture, spread * placement.xy + placement.zw + speed * time.x);
}

vec4 letter() {
    if (emoji > 0) {
        vec4 texel = texture(_Emoji, uv);
        if (texel.a < 0.001) discard;
        return vec4(max(texel.rgb, shape), texel.a) * tint;
    }
    vec2 texels = fwidth(uv) * textureSize(_MainTex, 0); // in a pixel
    float perTexel = 1 / max(length(texels) * 0.7071, 0.001);
    float field = texture(_MainTex, uv).r;
    float outside = (0.5 - field) * 2 * reach - _FaceDilate * reach / 2; // of the edge, in texels
    float rim = max(_OutlineWidth, 0) * reach / 2;
    float inner = clamp(0.5 - (outside + rim) * perTexel, 0, 1);
    float outer = clamp(0.5 - (outside - rim) * perTexel, 0, 1);
    float strength = outer * min(field * 2 * reach, 1); // beyond the field there is nothing
    if (strength < 0.001) discard; // a mask has the letter's shape

    vec4 face = _FaceColor * moving(_FaceTex, _FaceTex_ST, vec2(_FaceUVSpeedX, _FaceUVSpeedY)) * tint;
    vec4 outline = _OutlineColor * moving(_OutlineTex, _OutlineTex_ST, vec2(_OutlineUVSpeedX, _OutlineUVSpeedY));
    outline.a *= tint.a;
    vec4 color = mix(outline, face, inner / outer);
    color.a *= pow(strength, 0.75); // as strong as the letters of plain texts
    return color;
}
