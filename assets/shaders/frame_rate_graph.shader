shader     Diagnostics/FrameRateGraph
queue      3000, RenderType Transparent
color      _Color = 0.17 0.96 0.82 1
float      FPSSampleLength = 64
floats     FPSSample = 65
float      FPSUperBound = 1e9
float      FPSGraphHight = 0
float      FPSGraphPos = 0
vector     _ClipRect = -1e9 -1e9 1e9 1e9
pass       ui: cull=0 blend=5,10 depthWrite=0 depthTest=8

// The line of the last frame rates, the newest at the right, over bars of 30 and 60 frames a second. The highest of them
// decides how much fits in. On the screen, the graph begins at a place and has a height, and ends at the upper bound.
[vertex]
out vec2 uv;
out vec2 place;

void vertex() {
    place = position.xy;
    uv = uv0.xy;
    gl_Position = inPicture(wayTo(position));
}

[fragment]
in vec2 uv;
in vec2 place;
out vec4 result;

void fragment() {
    if (any(lessThan(place, _ClipRect.xy)) || any(greaterThan(place, _ClipRect.zw))) discard;
    if (FPSGraphPos + uv.y * FPSGraphHight > FPSUperBound) discard;
    float top = 60;
    for (int i = 0; i < int(FPSSampleLength); ++i) top = max(top, FPSSample[i]);
    top *= 1.15;
    // From one sample to the next. After the last one stands its value once more.
    float at = uv.x * (FPSSampleLength - 1);
    float from = FPSSample[int(at)] / top, to = FPSSample[int(at) + 1] / top, height = mix(from, to, fract(at));
    // As thick across as along, however steep it is.
    vec2 pixel = vec2(dFdx(uv.x), abs(dFdy(uv.y)));
    float slope = (to - from) / pixel.y * pixel.x * (FPSSampleLength - 1);
    float beyond = max(uv.y - max(from, to), min(from, to) - uv.y) / pixel.y;
    float away = max(abs(uv.y - height) / pixel.y / sqrt(1 + slope * slope), beyond);
    float line = clamp(2.0 - away, 0, 1);
    float below = uv.y < height ? mix(0.08, 0.4, uv.y / max(height, 1e-3)) : 0;
    result = vec4(_Color.rgb, max(line, below));
    for (int rate = 30; rate <= 60; rate += 30) {
        float grid = clamp(1.0 - abs(uv.y - float(rate) / top) / pixel.y, 0, 1) * 0.3;
        if (grid > result.a) result = vec4(vec3(1), grid);
    }
}
