// Wind for what grows: see plant.shader. Its values are those of a game's world, set for all.
texture2D  _WindRandomTex = grey
texture2D  _WindVectorFieldTex = black
float      _WindTexTiling = 0.02
vector     _WindDrift = 0 0 0 0
vector     _WindDirection = 1 0 0 0
float      _WindStretch = 0
float      _BendStrength = 0
float      _GlobalIdleWindSpeed = 1
float      _GlobalIdleWindTiling = 1
float      _Sway = 1

[both]
#define _SWAYS

[vertex]
// How far the wind moves a point of the world: the farther, the higher it lies above its object's origin.
vec3 sway(vec3 at) {
    vec3 root = objectToWorld[3].xyz;
    float high = at.y - root.y;
    if (high <= 0 || _BendStrength <= 0 || _Sway == 0) return vec3(0);
    float own = textureLod(_WindRandomTex, root.xz * 0.37, 0).r; // each plant a little apart
    float turn = time.x * _GlobalIdleWindSpeed * (0.8 + 0.4 * own) + 6.3 * own;
    vec2 wave = at.xz * _GlobalIdleWindTiling;
    vec2 idle = vec2(sin(turn + wave.x + wave.y), sin(turn * 1.3 + wave.x - wave.y)) * 0.04;
    vec2 drifted = _WindDrift.xy + _WindDrift.zw * time.x;
    float gust = textureLod(_WindVectorFieldTex, at.xz * _WindTexTiling - drifted, 0).r * (0.7 + 0.6 * own);

    vec2 lean = (idle + normalize(_WindDirection.xz + 1e-6) * gust * _WindStretch) * _BendStrength * _Sway;
    lean *= high / (1 + high); // stiffer near the ground
    float far = length(lean), angle = min(far, 1.3);
    if (!(far > 0 && far < 1e6)) return vec3(0); // games choose the wind, and some of its numbers are none
    lean *= sin(angle) / far;
    return vec3(lean.x, cos(angle) - 1, lean.y) * high;
}
