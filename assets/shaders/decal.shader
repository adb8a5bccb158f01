shader     Vorko/Decal/Deferred
queue      2600, RenderType Transparent, ReadsDepth yes

instance   texture2D _MainTex = white
instance   color _MainColor = 1 1 1 1
instance   float _Transparency = 1
texture2D  _CameraDepthTexture = white
uses       lighting.glsl

// The far sides of the box: they are seen from inside, too. What no decal touches has marked its pixels.
pass       decal: cull=1 blend=5,10 depthWrite=0 depthTest=8 stencil=128 stencilRead=128 stencilTest=6

[vertex]
flat out mat4 pictureToBox, boxToViewer;
flat out vec4 tint;
out vec3 inView; // the view may fill only a part of the depth texture

void vertex() {
    boxToViewer = objectToWorld;
    boxToViewer[3].xyz -= viewer.xyz;
    pictureToBox = inverse(projection * mat4(mat3(view)) * boxToViewer);
    tint = _MainColor * vec4(1, 1, 1, _Transparency);
    gl_Position = inPicture(wayTo(position));
    inView = gl_Position.xyw;
}

[fragment]
flat in mat4 pictureToBox, boxToViewer;
flat in vec4 tint;
in vec3 inView;
out vec4 result;

void fragment() {
    float depth = texture(_CameraDepthTexture, gl_FragCoord.xy / textureSize(_CameraDepthTexture, 0)).r;
    vec4 seen = pictureToBox * vec4(inView.xy / inView.z, depth * 2 - 1, 1);
    vec3 spot = seen.xyz / seen.w, way = (boxToViewer * vec4(spot, 1)).xyz, world = viewer.xyz + way;
    vec3 n = normalize(cross(dFdx(way), dFdy(way)));
    vec4 surface = texture(_MainTex, (spot.xy + 0.5) * _MainTex_ST.xy + _MainTex_ST.zw) * tint;
    if (any(greaterThan(abs(spot), vec3(0.5)))) discard;
    vec3 lit = reflectedLight(surface.rgb, world, dot(n, way) > 0 ? -n : n, 0, 0);
    result = vec4(withAir(lit, world), surface.a);
}
