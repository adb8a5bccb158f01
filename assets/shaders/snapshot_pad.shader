// Clear pixels take on the colour of what lies beside them, and stay clear.
shader     SnapShot/Padding
texture2D  _MainTex = black
vector     _TextureSize = 1 1 0 0
pass       pad: cull=0 depthTest=8 depthWrite=0

[vertex]
void vertex() { gl_Position = vec4(position.xy, 0, 1); }

[fragment]
#include "texels.glsl"

out vec4 result;

bool colored(vec4 c) { return c.a > 0 || c.rgb != vec3(0); }

void fragment() {
    result = texel(0, 0);
    if (colored(result)) return;
    vec4 around = vec4(0);
    for (int y = -1; y <= 1; ++y)
        for (int x = -1; x <= 1; ++x) {
            vec4 other = texel(x, y);
            if (colored(other)) around += vec4(other.rgb, 1);
        }
    result.rgb = around.rgb / max(around.a, 1);
}
