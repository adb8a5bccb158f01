shader     UI/UIDefault
shader     Vorko/UI/Default
queue      3000, RenderType Transparent
instance   texture2D _MainTex = white
instance   color _Color = 1 1 1 1
int        _ZTest = 4
vector     _ClipRect = -1e9 -1e9 1e9 1e9
int        _Stencil = 0
int        _StencilTest = 8
int        _StencilPass = 0
int        _ColorMask = 15
pass       ui: cull=0 blend=5,10 depthWrite=0 depthTest=_ZTest stencil=_Stencil stencilTest=_StencilTest stencilPass=_StencilPass colorMask=_ColorMask

[vertex]
out vec2 uv;
out vec4 tint;
out vec2 place;

// Colours of vertices are given as they look.
vec3 toLinear(vec3 c) { return mix(c / 12.92, pow((c + 0.055) / 1.055, vec3(2.4)), greaterThan(c, vec3(0.04045))); }

void vertex() {
    place = position.xy;
    uv = uv0.xy * _MainTex_ST.xy + _MainTex_ST.zw;
    tint = vec4(toLinear(max(color.rgb, 0)), color.a) * _Color;
    gl_Position = viewProjection * objectToWorld * vec4(position, 1);
}

[fragment]
in vec2 uv;
in vec4 tint;
in vec2 place;
out vec4 result;

void fragment() {
    if (any(lessThan(place, _ClipRect.xy)) || any(greaterThan(place, _ClipRect.zw))) discard;
    vec4 texel = texture(_MainTex, uv);
    if (texel.a < 0.001) discard; // it is no part of a mask's shape either
    result = texel * tint;
}
