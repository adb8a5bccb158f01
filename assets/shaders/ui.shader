shader     UI/UIDefault
shader     Vorko/UI/Default
shader     Vorko/UI/Text
queue      3000, RenderType Transparent
instance   texture2D _MainTex = white
instance   color _Color = 1 1 1 1
int        _ZTest = 4
keywords   _SOFT_MASK _DISTANCE_FIELD
texture2D  _SoftMask = white
vector     _SoftMaskX = 0 0 0 0
vector     _SoftMaskY = 0 0 0 0
vector     _SoftMaskUv = 0 0 1 1
vector     _SoftMaskSides = 0 0 1 1
vector     _SoftMaskPicture = 0 0 1 1
vector     _SoftMaskTiles = 1 1 0 0
vector     _SoftMaskWeights = 0 0 0 1
vector     _ClipRect = -1e9 -1e9 1e9 1e9
int        _Stencil = 0
int        _StencilTest = 8
int        _StencilPass = 0
int        _ColorMask = 15

// Of letters that are distance fields
color      _FaceColor = 1 1 1 1
texture2D  _FaceTex = white
float      _FaceUVSpeedX = 0
float      _FaceUVSpeedY = 0
float      _FaceDilate = 0
color      _OutlineColor = 0 0 0 1
texture2D  _OutlineTex = white
float      _OutlineUVSpeedX = 0
float      _OutlineUVSpeedY = 0
float      _OutlineWidth = 0
texture2D  _Emoji = white

pass       ui: cull=0 blend=5,10 depthWrite=0 depthTest=_ZTest stencil=_Stencil stencilRead=31 stencilWrite=31 stencilTest=_StencilTest stencilPass=_StencilPass colorMask=_ColorMask

[vertex]
#include "colors.glsl"

out vec2 uv;
out vec4 tint;
out vec2 place;
flat out float shape;
#ifdef _DISTANCE_FIELD
out vec2 spread;
flat out float emoji;
#endif

void vertex() {
    place = position.xy;
    uv = uv0.xy * _MainTex_ST.xy + _MainTex_ST.zw;
    shape = uv0.z;
    tint = vec4(toLinear(max(color.rgb, 0)), color.a) * _Color;
#ifdef _DISTANCE_FIELD
    spread = uv1.xy;
    emoji = uv0.w;
#endif
    gl_Position = inPicture(wayTo(position));
}

[fragment]
in vec2 uv;
in vec4 tint;
in vec2 place;
flat in float shape; // 1: of an emoji that casts a shadow
out vec4 result;

#ifdef _SOFT_MASK
// Borders at both ends, so many tiles in between.
float inPicture(float at, float low, float high, float pictureLow, float pictureHigh, float tiles) {
    if (at < low) return at / low * pictureLow;
    if (at > high) return pictureHigh + (at - high) / (1 - high) * (1 - pictureHigh);
    float tile = (at - low) / max(high - low, 1e-6) * tiles;
    return mix(pictureLow, pictureHigh, tiles == 1 ? tile : fract(tile));
}

float softMask() {
    vec2 at = vec2(dot(_SoftMaskX, vec4(place, 0, 1)), dot(_SoftMaskY, vec4(place, 0, 1)));
    if (any(lessThan(at, vec2(0))) || any(greaterThan(at, vec2(1)))) return _SoftMaskTiles.w;
    vec4 sides = _SoftMaskSides, picture = _SoftMaskPicture;
    vec2 part = vec2(inPicture(at.x, sides.x, sides.z, picture.x, picture.z, _SoftMaskTiles.x),
                     inPicture(at.y, sides.y, sides.w, picture.y, picture.w, _SoftMaskTiles.y));
    vec4 texel = textureLod(_SoftMask, _SoftMaskUv.xy + part * _SoftMaskUv.zw, 0);
    float shown = clamp(dot(texel, _SoftMaskWeights), 0, 1);
    return _SoftMaskTiles.z > 0 ? 1 - shown : shown;
}
#endif

#ifdef _DISTANCE_FIELD
#include "letters.glsl"
#endif

void fragment() {
    if (any(lessThan(place, _ClipRect.xy)) || any(greaterThan(place, _ClipRect.zw))) discard;
#ifdef _DISTANCE_FIELD
    result = letter();
#else
    vec4 texel = texture(_MainTex, uv);
    if (texel.a < 0.001) discard; // it is no part of a mask's shape either
#ifdef MULTIPLIED // with its opacity already, as cameras do it
    texel.rgb /= texel.a;
#endif
    result = vec4(max(texel.rgb, shape), texel.a) * tint;
#endif
#ifdef _SOFT_MASK
    result.a *= softMask();
#endif
}
