shader     Morwent/LowPolyEditor/ColoringModel
// The mesh as it is painted, without light; and which way its faces look.
texture2D  _MainTex = white
pass       paint: cull=2
pass       sides: cull=2

[vertex]
out vec2 uv;
out vec3 at;

void vertex() {
    uv = uv0.xy * _MainTex_ST.xy + _MainTex_ST.zw;
    at = mat3(view) * wayTo(position);
    gl_Position = inPicture(wayTo(position));
}

[fragment]
#include "colors.glsl"

in vec2 uv;
in vec3 at;
out vec4 result;

#ifdef PASS_paint
void fragment() { // to be read as it looks
    result = vec4(toLooks(texture(_MainTex, uv).rgb), 1);
}
#else
void fragment() { result = vec4(normalize(cross(dFdx(at), dFdy(at))) * 0.5 + 0.5, 1); }
#endif
