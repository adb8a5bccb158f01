shader     Custom/SightViewMask
queue      1900
// Marks what an agent sees, by asking for each pixel between which of its rays it lies.
vector     _circleOrigin = 0 0 0 0
int        _numSegments = 0
vectors    _edgeAngleLenghCut = 125
float      _extraRadius = 0
float      _maxDistance = 0
float      _unobscuredRadius = 0
float      _circleRadius = 0
float      _viewRadius = 0
float      _visionHeight = 0

pass       mask: cull=0 depthTest=8 depthWrite=0 colorMask=0 stencil=32 stencilWrite=32 stencilPass=2

[vertex]
out vec3 near, far; // from the viewer on, on the line that the pixel shows

vec3 unprojected(vec3 clip) {
    vec4 point = inverse(projection * mat4(mat3(view))) * vec4(clip, 1);
    return point.xyz / point.w;
}

void vertex() {
    near = unprojected(vec3(position.xy, -1));
    far = unprojected(vec3(position.xy, 1));
    gl_Position = vec4(position.xy, 0, 1);
}

[fragment]
in vec3 near, far;

vec2 wayOf(float angle) { return vec2(cos(radians(angle)), sin(radians(angle))); }
float cross2(vec2 a, vec2 b) { return a.x * b.y - a.y * b.x; }

void fragment() {
    // Seen from the agent, in the height of its eye.
    float along = (_visionHeight - viewer.y - near.y) / (far.y - near.y);
    vec2 there = mix(near.xz, far.xz, along) + (viewer.xz - _circleOrigin.xy);
    float away = length(there), reach = 0;
    if (along < 0 || away > min(_viewRadius, _maxDistance)) discard;
    float angle = degrees(atan(there.y, there.x));
    for (int i = 0; i < _numSegments; ++i) {
        vec4 a = _edgeAngleLenghCut[i], b = _edgeAngleLenghCut[(i + 1) % _numSegments];
        float between = _numSegments > 1 ? mod(b.x - a.x + 1, 360) - 1 : 360; // 0 or a bit back: corners in line
        if (mod(angle - a.x, 360) >= between) continue;
        vec2 from = wayOf(a.x) * a.y, edge = wayOf(b.x) * b.y - from;
        float wall = cross2(from, edge) / cross2(there / away, edge);
        reach = max(reach, a.z * b.z > 0 ? wall + _extraRadius : _circleRadius);
    }
    if (away > max(reach, _unobscuredRadius)) discard;
}
