// What the things of a game look like, by the values that their materials and the engine give them.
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
instance   color _EmissionColor = 0 0 0 0
instance   float _EmissionIntensity = 1
instance   float _EmissionStrength = 0
instance   float _Transparency = 1
float      _Cutoff = 0.5
int        _Cull = 2
int        _SrcBlend = 1
int        _DstBlend = 0
int        _ZWrite = 1
uses       lighting.glsl

pass       lit: cull=_Cull blend=_SrcBlend,_DstBlend depthWrite=_ZWrite depthTest=4
pass       shadow: cull=_Cull colorMask=0
pass       depth: cull=_Cull colorMask=0

[vertex]
#ifndef _SWAYS
#define swaying(at) at
#endif

out vec3 world, facing;
out vec3 spot, side; // where the texture lies, and which way it looks
out vec4 tint;
// Packed: what passes from here to the pixels costs more than anything else.
flat out vec4 texturing; // a matrix of 2 x 2
flat out vec4 start;     // of the texture; smoothness, metal
flat out vec4 glow;      // and the part of its own colour that glows

void vertex() {
    world = swaying((objectToWorld * vec4(position, 1)).xyz);
    facing = worldNormal(normal);
    spot = vec3(uv0.xy, 0);
    side = vec3(0, 0, -1);
    if (_UVSpaceType == 2) {
        spot = world;
        side = facing;
    } else if (_UVSpaceType == 1 && _PrimitiveScaleType == 0) {
        spot = (position + 0.5) * _ObjectScale.xyz;
        side = normal;
    } else if (_UVSpaceType == 1) { // round a thin tube, then along it
        spot.xy *= vec2(0.314 * _ObjectScale.x, _ObjectScale.y);
    }
    // Turned about its middle, repeated, moved.
    vec2 often = _UVParams.xy * _MainTex_ST.xy;
    mat2 turn = mat2(_UVParams.w * often.x, -_UVParams.z * often.y, _UVParams.z * often.x, _UVParams.w * often.y);
    texturing = vec4(turn[0], turn[1]);
    start.xy = 0.5 * often - turn * vec2(0.5) + _UVOffsets.xy * _MainTex_ST.xy + _MainTex_ST.zw;
    start.zw = vec2(_Smoothness, _Metallic);
    glow = vec4(_EmissionColor.rgb * _EmissionIntensity, _EmissionStrength);
    tint = color * _MainColor * vec4(1, 1, 1, _Transparency);
    gl_Position = viewProjection * vec4(world, 1);
}

[fragment]
in vec3 world, facing;
in vec3 spot, side;
in vec4 tint;
flat in vec4 texturing, start, glow;
out vec4 result;

// Upright and readable from outside, whichever side looks at us.
vec2 textureSpot() {
    vec3 part = abs(side);
    vec2 uv = part.z >= max(part.x, part.y) ? vec2(-sign(side.z) * spot.x, spot.y)
              : part.x >= part.y            ? vec2(sign(side.x) * spot.z, spot.y)
                                            : vec2(sign(side.y) * spot.x, spot.z);
    return mat2(texturing) * uv + start.xy;
}

// Between 0 and 1, different for each of four by four neighbours.
float threshold(vec2 pixel) {
    vec4 at = floor(vec4(pixel, pixel / 2));
    vec2 steps = fract(at.xz / 2 + at.yw * at.yw * 0.75);
    return steps.x + steps.y / 4 + 0.03;
}

void fragment() {
    vec4 surface = texture(_MainTex, textureSpot()) * tint;
#ifdef _ALPHATEST_ON
    if (surface.a < _Cutoff) discard;
#endif
    bool opaque = _SrcBlend == 1 && _DstBlend == 0; // whatever the texture says
#ifdef PASS_shadow
    if (!opaque && surface.a < threshold(gl_FragCoord.xy)) discard; // it thins out with what casts it
#endif
#ifdef PASS_lit
#ifdef _SWAYS // leaves let light through to both sides
    vec3 n = normalize(facing);
#else
    vec3 n = normalize(gl_FrontFacing ? facing : -facing);
#endif
    vec3 lit = reflectedLight(surface.rgb, world, n, start.z, start.w) + glow.rgb + surface.rgb * glow.a;
    result = vec4(withAir(lit, world), opaque ? 1 : surface.a);
#endif
}
