// Each pixel is covered as much as those around it: edges get soft. What a picture shows of something on clear ground is
// darker the more one sees through it; it gets its full colour.
shader     SnapShot/AlphaDownSample
texture2D  _MainTex = black
vector     _TextureSize = 1 1 0 0
pass       soften: cull=0 depthTest=8 depthWrite=0

[vertex]
void vertex() { gl_Position = vec4(position.xy, 0, 1); }

[fragment]
#include "texels.glsl"

out vec4 result;

void fragment() {
    vec4 own = texel(0, 0), around = vec4(0);
    for (int y = -1; y <= 1; ++y)
        for (int x = -1; x <= 1; ++x) {
            vec4 other = texel(x, y);
            if (other.a > 0) around += other * (2 - abs(x)) * (2 - abs(y)) / 16; // effects colour clear ground, too
        }
    vec4 seen = own.a > 0 ? own : around;
    result = vec4(seen.rgb / max(seen.a, 1e-4), around.a);
}
