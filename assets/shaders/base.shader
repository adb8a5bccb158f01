shader     Vorko/Scene/Base
queue      2000, RenderType Opaque
keywords   _ALPHATEST_ON _STATIC_BATCH

instance   color _MainColor = 1 1 1 1
instance   texture2D _MainTex = white
instance   vector _ObjectScale = 1 1 1 0
instance   vector _UVParams = 1 1 0 1
instance   vector _UVOffsets = 0 0 0 0
instance   int _UVSpaceType = 0
instance   int _PrimitiveScaleType = 0
instance   float _Smoothness = 0
instance   float _Metallic = 0
instance   float _EmissionIntensity = 1
instance   float _Transparency = 0
color      _EmissionColor = 0 0 0 0
float      _Cutoff = 0.5
float      _FogEnable = 1
int        _Cull = 2
int        _SrcBlend = 1
int        _DstBlend = 0
int        _ZWrite = 1

pass       lit: cull=_Cull blend=_SrcBlend,_DstBlend depthWrite=_ZWrite depthTest=4
pass       shadow: cull=_Cull colorMask=0
pass       depth: cull=_Cull colorMask=0

[vertex]
out vec3 world, facing;
out vec2 uv;
out vec4 tint;

void vertex() {
    vec4 at = objectToWorld * vec4(position, 1);
    world = at.xyz;
    facing = worldNormal(normal);
    uv = uv0.xy * _MainTex_ST.xy + _MainTex_ST.zw;
    tint = color;
    gl_Position = viewProjection * at;
}

[fragment]
#include "lighting.glsl"

in vec3 world, facing;
in vec2 uv;
in vec4 tint;
out vec4 result;

void fragment() {
    vec4 surface = texture(_MainTex, uv) * _MainColor * tint;
#ifdef _ALPHATEST_ON
    if (surface.a < _Cutoff) discard;
#endif
#ifdef PASS_lit
    vec3 n = normalize(gl_FrontFacing ? facing : -facing);
    vec3 light = ambientLight(n) + directLight(world, n);
    vec3 lit = surface.rgb * light + _EmissionColor.rgb;
    bool opaque = _SrcBlend == 1 && _DstBlend == 0; // whatever the texture says
    result = vec4(mix(lit, withFog(lit, world), _FogEnable), opaque ? 1 : surface.a);
#endif
}
