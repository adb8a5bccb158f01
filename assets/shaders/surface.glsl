// What the things of a game look like, by the values that their materials and the engine give them.
keywords   _TEXTUREMODE_TEXTUREARRAY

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
instance   float _VertexColor = 1
instance   float _Transparency = 1
instance   float _MainTexIndex = -1
instance   vector _MainTexAtlas = 0 0 1 0
instance   float _MainTexWrapMode = 0
texture2DArray _MainTexArray = white
uses       solid.glsl

[both]
#include "texture_spot.glsl"

[vertex]
#ifndef _SWAYS
#define sway(at) vec3(0)
#endif

out vec3 world, facing;
out vec3 spot, side; // where the texture lies, and which way it looks
out vec4 tint;
// Packed: what passes from here to the pixels costs more than anything else.
flat out vec4 texturing; // a matrix of 2 x 2
flat out vec4 start;     // of the texture; smoothness, metal
flat out vec4 glow;      // and the part of its own colour that glows

void vertex() {
    vec3 at = position, n = normal;
    bend(at, n);
    world = (objectToWorld * vec4(at, 1)).xyz;
    vec3 swayed = sway(world);
    world += swayed;
    facing = worldNormal(n);
    findTexture(_UVSpaceType, _PrimitiveScaleType, _ObjectScale.xyz, uv0.xy, position, normal, world, facing, spot, side);
    vec4 params = vec4(_UVParams.xy * _MainTex_ST.xy, _UVParams.zw);
    mat2 turn = textureTurn(params);
    texturing = vec4(turn[0], turn[1]);
    start.xy = textureStart(params, _UVOffsets.xy * _MainTex_ST.xy + _MainTex_ST.zw);
    start.zw = vec2(_Smoothness, _Metallic);
    glow = vec4(_EmissionColor.rgb * _EmissionIntensity, _EmissionStrength);
    // Meshes of avatars that have no colours hold zeros.
    tint = (color == vec4(0) || _VertexColor == 0 ? vec4(1) : color) * _MainColor * vec4(1, 1, 1, _Transparency);
    gl_Position = inPicture(wayTo(at) + swayed);
}

[fragment]
in vec3 world, facing;
in vec3 spot, side;
in vec4 tint;
flat in vec4 texturing, start, glow;
out vec4 result;

vec2 textureSpot() { return mat2(texturing) * flattened(spot, side) + start.xy; }

#include "array_texture.glsl"

// Things that are drawn together may have their textures in an array.
vec4 mainTexture(vec2 uv) {
#ifdef _TEXTUREMODE_TEXTUREARRAY
    if (_MainTexIndex >= 0)
        return arrayTexture(_MainTexArray, _MainTexIndex, _MainTexAtlas, _MainTexWrapMode == 0, uv);
#endif
#ifdef _DEBUG_VIEW
    textureLevel = textureQueryLod(_MainTex, uv).x;
#endif
    return texture(_MainTex, uv);
}

void fragment() {
    vec4 surface = mainTexture(textureSpot()) * tint;
    cutOut(surface.a);
#ifdef PASS_lit
#ifdef _SWAYS // leaves let light through to both sides
    vec3 n = normalize(facing);
#else
    vec3 n = normalize(gl_FrontFacing ? facing : -facing);
#endif
    vec3 lit = reflectedLight(surface.rgb, world, n, start.z, start.w) + glow.rgb + surface.rgb * glow.a;
    result = vec4(withAir(lit, world), shownOpacity(surface.a));
#endif
}
