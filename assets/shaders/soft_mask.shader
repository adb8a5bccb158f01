shader     Hidden/SoftMask
vector     _BlurDirection = 0 0 0 0
uses       post.glsl
pass       blur: cull=0 depthTest=8 depthWrite=0

[fragment]
void fragment() {
    vec2 texels = textureSize(_MainTex, 0), step = _BlurDirection.xy / 100 * vec2(texels.y / texels.x, 1);
    vec4 sum = vec4(0);
    float all = 0;
    for (int i = -6; i <= 6; ++i) {
        float share = exp(-float(i * i) / 10);
        sum += texture(_MainTex, uv + step * i) * share;
        all += share;
    }
    result = sum / all;
}
