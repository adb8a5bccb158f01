shader     Vorko/Decal/Deferred
queue      2600, RenderType Transparent

instance   texture2D _MainTex = white
instance   color _MainColor = 1 1 1 1
instance   float _Transparency = 1
texture2D  _CameraDepthTexture = white
uses       lighting.glsl

// The far sides of the box: they are seen from inside, too. What no decal touches has marked its pixels.
pass       decal: cull=1 blend=5,10 depthWrite=0 depthTest=8 stencil=128 stencilRead=128 stencilTest=6

[vertex]
flat out mat4 pictureToBox, boxToWorld;
flat out vec4 tint;

void vertex() {
    pictureToBox = inverse(viewProjection * objectToWorld);
    boxToWorld = objectToWorld;
    tint = _MainColor * vec4(1, 1, 1, _Transparency);
    gl_Position = viewProjection * objectToWorld * vec4(position, 1);
}

[fragment]
flat in mat4 pictureToBox, boxToWorld;
flat in vec4 tint;
out vec4 result;

void fragment() {
    vec2 at = gl_FragCoord.xy / textureSize(_CameraDepthTexture, 0);
    vec4 seen = pictureToBox * vec4(vec3(at, texture(_CameraDepthTexture, at).r) * 2 - 1, 1);
    vec3 spot = seen.xyz / seen.w, world = (boxToWorld * vec4(spot, 1)).xyz;
    vec3 n = normalize(cross(dFdx(world), dFdy(world)));
    vec4 surface = texture(_MainTex, (spot.xy + 0.5) * _MainTex_ST.xy + _MainTex_ST.zw) * tint;
    if (any(greaterThan(abs(spot), vec3(0.5)))) discard;
    vec3 lit = reflectedLight(surface.rgb, world, dot(n, viewer.xyz - world) < 0 ? -n : n, 0, 0);
    result = vec4(withAir(lit, world), surface.a);
}
