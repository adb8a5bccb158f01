// Makes a square picture smaller: each pixel is the mean of those that it takes the place of.
shader     Unlit/Atlas
float      _OutSize = 1
float      _TextureSize = 1
uses       post.glsl
pass       reduce: cull=0 depthTest=8 depthWrite=0

[fragment]
void fragment() {
    float step = _TextureSize / _OutSize;
    ivec2 from = ivec2(floor(gl_FragCoord.xy) * step);
    int count = max(1, int(step));
    result = vec4(0);
    for (int y = 0; y < count; ++y)
        for (int x = 0; x < count; ++x) result += texelFetch(_MainTex, from + ivec2(x, y), 0) / (count * count);
}
