shader     Vorko/Sky/Dome
queue      1000, RenderType Background
texture2D  _FrontTex = white
texture2D  _BackTex = white
texture2D  _LeftTex = white
texture2D  _RightTex = white
texture2D  _UpTex = white
texture2D  _DownTex = white
vector     _SunDir = 0 -1 0 0
float      _SunIntensity = 1
float      _SunAngularSize = 2000
color      _SunColor = 1 0.95 0.85 1
float      _Exposure = 1
color      _Tint = 1 1 1 1
float      _H = 0
float      _S = 1
float      _V = 1
uses       all_around.glsl
pass       sky: cull=0 depthWrite=0

[fragment]
// Up to its edge, but never round to the other one: the faces join without a seam.
vec3 inside(sampler2D face, vec2 at) {
    vec2 rim = 0.5 / vec2(textureSize(face, 0));
    return textureLod(face, clamp(at, rim, 1 - rim), 0).rgb;
}

// The six pictures stand upright round the viewer.
vec3 face(vec3 d) {
    vec3 a = abs(d);
    if (a.z >= a.x && a.z >= a.y) {
        vec2 at = vec2(d.x * sign(d.z), d.y) / a.z * 0.5 + 0.5;
        return d.z > 0 ? inside(_FrontTex, at) : inside(_BackTex, at);
    }
    if (a.x >= a.y) {
        vec2 at = vec2(-d.z * sign(d.x), d.y) / a.x * 0.5 + 0.5;
        return d.x > 0 ? inside(_RightTex, at) : inside(_LeftTex, at);
    }
    vec2 at = vec2(d.x, -d.z * sign(d.y)) / a.y * 0.5 + 0.5;
    return d.y > 0 ? inside(_UpTex, at) : inside(_DownTex, at);
}

void fragment() {
    vec3 d = normalize(direction);
    vec3 sky = face(d);

    // Turns the hue by _H degrees and scales saturation and value.
    float turn = radians(_H);
    vec3 axis = vec3(0.57735);
    sky = sky * cos(turn) + cross(axis, sky) * sin(turn) + axis * dot(axis, sky) * (1 - cos(turn));
    sky = mix(vec3(dot(sky, vec3(0.2126, 0.7152, 0.0722))), sky, _S) * _V;

    float sun = pow(max(dot(d, -normalize(_SunDir.xyz)), 0), _SunAngularSize) * _SunIntensity;
    result = vec4(max(sky * _Tint.rgb, 0) * _Exposure + _SunColor.rgb * sun * 4, 1);
}
