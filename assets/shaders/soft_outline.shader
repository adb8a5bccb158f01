shader     Hidden/MirelOutline
uses       standing.glsl
// A mask of chosen things in their colours, fainter where they are hidden; then what makes a soft line of it.
instance   color _OutlineColor = 1 1 1 1
instance   float _BackFade = 0.3
vector     _OutlineTint = 1 1 1 1
texture2D  _MainTex = black
texture2D  _DepthRT = black

pass       whole: cull=0 depthTest=8 depthWrite=0
pass       seen: cull=0 depthWrite=0
pass       lay: cull=0 depthTest=8 depthWrite=0 blend=1,10

[vertex]
void vertex() {
#if defined PASS_whole || defined PASS_seen
    gl_Position = inPicture(standing());
    gl_Position.z -= 1e-4 * gl_Position.w; // it was drawn at this depth
#else
    gl_Position = vec4(position.xy, 0, 1);
#endif
}

[fragment]
out vec4 result;

#ifdef PASS_whole
void fragment() { result = vec4(_OutlineColor.rgb, 1) * _BackFade * _OutlineColor.a; }
#endif

#ifdef PASS_seen
void fragment() { result = vec4(_OutlineColor.rgb, 1) * _OutlineColor.a; }
#endif

#ifdef PASS_lay
void fragment() {
    ivec2 at = ivec2(gl_FragCoord.xy);
    vec4 here = texelFetch(_DepthRT, at, 0);
    if (here.a == 0) {
        vec4 spread = texture(_MainTex, gl_FragCoord.xy / textureSize(_DepthRT, 0));
        result = spread * _OutlineTint * min(2, 1 / max(spread.a, 1e-3)); // at the edge, half of it has gone
        return;
    }
    // Inside, a thin line where another colour begins.
    int wide = max(1, int(textureSize(_DepthRT, 0).y / 720.0 + 0.5));
    result = vec4(0);
    for (int i = 0; i < 4; ++i) {
        ivec2 way = ivec2[](ivec2(1, 0), ivec2(-1, 0), ivec2(0, 1), ivec2(0, -1))[i] * wide;
        vec4 beside = texelFetch(_DepthRT, at + way, 0);
        if (beside.a > 0 && distance(here.rgb / here.a, beside.rgb / beside.a) > 0.02)
            result = here * _OutlineTint;
    }
}
#endif
