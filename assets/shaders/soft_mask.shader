shader     Hidden/SoftMask
texture2D  _MainTex = black
vector     _BlurDirection = 0 0 0 0
pass       blur: cull=0 depthTest=8 depthWrite=0

[vertex]
out vec2 uv;

void vertex() {
    uv = uv0.xy;
    gl_Position = vec4(position.xy, 0, 1);
}

[fragment]
in vec2 uv;
out vec4 result;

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
