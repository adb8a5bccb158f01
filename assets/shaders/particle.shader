shader     Vorko/Particle
queue      3000, RenderType Transparent
keywords   SOFTPARTICLES_ON

texture2D  _MainTex = white
color      _Color = 1 1 1 1
float      _SoftDistance = 0.5
float      _FogEnable = 0
int        _CustomDataEnable = 0
int        _Cull = 0
int        _SrcBlend = 5
int        _DstBlend = 10
int        _ZWrite = 0
int        _ZTest = 4
uses       air.glsl depth.glsl

pass       particle: cull=_Cull blend=_SrcBlend,_DstBlend depthWrite=_ZWrite depthTest=_ZTest

[vertex]
#include "colors.glsl"

out vec2 uv;
out vec4 tint;
out vec3 world;

// With custom data, each particle brings a colour, as its distance from white, and a way for its texture. Meshes that
// lack them have zeros and a one there, which change nothing.
void vertex() {
    uv = uv0.xy * _MainTex_ST.xy + _MainTex_ST.zw;
    tint = vec4(toLinear(max(color.rgb, 0)), color.a) * _Color;
    if (_CustomDataEnable != 0) {
        uv += uv2.xy;
        tint *= vec4(toLinear(max(1 + uv1.rgb, 0)), uv1.a);
    }
    world = (objectToWorld * vec4(position, 1)).xyz;
    gl_Position = inPicture(wayTo(position));
}

[fragment]
in vec2 uv;
in vec4 tint;
in vec3 world;
out vec4 result;

void fragment() {
    result = texture(_MainTex, uv) * tint;
#ifdef SOFTPARTICLES_ON
    result.a *= clamp(distanceBehind() / _SoftDistance, 0, 1);
#endif
    result.rgb = withAir(result.rgb, world);
    if (_DstBlend == 1) result.rgb -= withAir(vec3(0), world); // what glows adds light, not the air before it
}
