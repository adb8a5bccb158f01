shader     Hidden/SoftMask
// Makes a mask softer along one direction, half as large as it was drawn. It fills a part of the target.
texture2D  _DepthRT = black
vector     _BlurDirection = 0 0 0 0
uses       post.glsl
pass       blur: cull=0 depthTest=8 depthWrite=0

[fragment]
void fragment() {
    vec2 here = gl_FragCoord.xy / ((textureSize(_DepthRT, 0) + 1) / 2);
    vec2 texels = textureSize(_MainTex, 0), step = _BlurDirection.xy / 100 * vec2(texels.y / texels.x, 1);
    vec4 sum = vec4(0);
    float all = 0;
    for (int i = -6; i <= 6; ++i) {
        float share = exp(-float(i * i) / 10);
        sum += texture(_MainTex, here + step * i) * share;
        all += share;
    }
    result = sum / all;
}
