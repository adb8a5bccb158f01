// What lies between the viewer and the picture: frost, water, speed, a broken line.
shader     Post/Screen
texture2D  _OverTex = grey
float      _Radius = 1
float      _Distortion = 0
float      _Speed = 1
color      _Tint = 0 0 0 1
float      _TintRadius = 0
float      _TintStrength = 0
vector     _Center = 0.5 0.5 0 0
int        _Samples = 8
float      _Offset = 0
float      _Split = 0
float      _Fade = 1
vector     _Blocks = 8 13 8 13
vector     _Calm = 20 8.8 0 0
uses       post.glsl

pass       frost: cull=0 depthTest=8 depthWrite=0
pass       water: cull=0 depthTest=8 depthWrite=0
pass       rush: cull=0 depthTest=8 depthWrite=0
pass       glitch: cull=0 depthTest=8 depthWrite=0

[fragment]
// 0 in the middle, 1 in the corners.
float rimward(vec2 at) { return length(at * 2 - 1) / 1.4142; }

vec2 upright(vec2 at) { return at * vec2(size.x / size.y, 1); }

#ifdef PASS_frost
// It grows inwards from the rim, bends what is seen and whitens it.
void fragment() {
    vec3 ice = texture(_OverTex, upright(uv)).rgb;
    float thick = lightness(ice), part = smoothstep(1 - _Radius, 1.25 - _Radius * 0.5, rimward(uv) + (thick - 0.5) * 0.4);
    vec2 slope = vec2(dFdx(thick), dFdy(thick)) * size.xy / 720;
    vec4 seen = texture(_MainTex, uv + slope * _Distortion * part * 0.12);
    vec3 frosted = seen.rgb * 0.6 + vec3(0.1, 0.13, 0.16) + ice * ice * vec3(0.5, 0.58, 0.65);
    result = vec4(mix(seen.rgb, frosted, part), seen.a);
}
#endif

#ifdef PASS_water
// Two layers of waves cross each other.
void fragment() {
    float seconds = time.x * _Speed;
    vec2 at = upright(uv), drift = vec2(0.05, 0.07) * seconds;
    vec2 wave = texture(_OverTex, at * 0.6 + drift).rg + texture(_OverTex, at.yx * 0.9 - drift).rg - 1;
    wave += vec2(sin(at.y * 9 + seconds * 2), cos(at.x * 8 + seconds * 1.7)) * 0.25;
    float part = smoothstep(1 - _Radius, 1.3 - _Radius, rimward(uv));
    vec4 seen = texture(_MainTex, uv + wave * _Distortion * part * 0.05);
    float deep = smoothstep(1 - _TintRadius, 1.6 - _TintRadius, rimward(uv));
    result = vec4(mix(seen.rgb, _Tint.rgb * (0.4 + 0.6 * lightness(seen.rgb)), clamp(deep * _TintStrength, 0, 1)), seen.a);
}
#endif

#ifdef PASS_rush
// Away from a middle, the farther the more.
void fragment() {
    vec2 way = (_Center.xy - uv) * _Radius;
    vec4 sum = vec4(0);
    float turn = threshold(gl_FragCoord.xy) - 0.5;
    for (int i = 0; i < _Samples; ++i) sum += texture(_MainTex, uv + way * ((i + 0.5 + turn) / _Samples));
    result = sum / _Samples;
}
#endif

#ifdef PASS_glitch
// Blocks of two sizes slip sideways, now and then, and colours part.
void fragment() {
    float turn = floor(time.x * _Speed * 8);
    float one = dice(floor(uv * _Blocks.xy) + turn), two = dice(floor(uv * _Blocks.zw) - turn);
    float slip = (pow(one, _Calm.x) - pow(two, _Calm.y) * pow(dice(vec2(turn)), 3)) * _Offset;
    float part = _Split * (dice(vec2(turn, 3)) * 0.6 + 0.4) * 0.01 + abs(slip) * 0.2 * min(_Split, 1);
    vec4 seen = texture(_MainTex, uv);
    vec3 broken = vec3(texture(_MainTex, uv + vec2(slip + part, 0)).r, texture(_MainTex, uv + vec2(slip, 0)).g,
                       texture(_MainTex, uv + vec2(slip - part, 0)).b);
    result = vec4(mix(seen.rgb, broken, _Fade), seen.a);
}
#endif
