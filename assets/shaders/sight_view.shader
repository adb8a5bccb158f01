shader     Hidden/SightView
// Fog over all that nobody has marked as seen.
color      _Color = 0 0 0 1
texture2D  _MainTex = black
texture2D  _DepthRT = black

pass       seen: cull=0 depthTest=8 depthWrite=0 stencil=32 stencilRead=32 stencilTest=3
pass       lay: cull=0 depthTest=8 depthWrite=0 blend=5,10

[vertex]
void vertex() { gl_Position = vec4(position.xy, 0, 1); }

[fragment]
out vec4 result;

#ifdef PASS_seen
void fragment() { result = vec4(1); }
#else
void fragment() {
    float seen = texture(_MainTex, gl_FragCoord.xy / textureSize(_DepthRT, 0)).r;
    result = vec4(_Color.rgb, _Color.a * (1 - smoothstep(0.1, 0.9, seen)));
}
#endif
