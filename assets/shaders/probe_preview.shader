// A ball at the place of each probe, lit as the probe says. Quads without a mesh, of which each instance has some.
shader     Hidden/VolumetricProbePreview
queue      2000, RenderType Opaque
vector     _VolumeGrid = 1 1 1 0
float      _RadiusScale = 0.03
float      _MinScreenFraction = 0
int        _InstancesPerGeometry = 16
int        _BatchOffset = 0
buffer     _PlaceBuffer
uses       baked_light.glsl
pass       lit: cull=0

[vertex]
#ifdef HAS_PlaceBuffer // where they do not stand evenly: places in the grid, and how many of it they are apart
layout(std430) readonly buffer _PlaceBuffer { vec4 places[]; };
#endif
flat out vec3 probe;
out vec2 spot; // on the ball, from -1 to 1

void vertex() {
    int number = (_BatchOffset + gl_InstanceID) * _InstancesPerGeometry + gl_VertexID / 4;
    gl_Position = vec4(0);
#ifdef HAS_PlaceBuffer
    if (number >= places.length() || places[number].w == 0) return;
    vec3 within = places[number].xyz / _VolumeGrid.xyz;
    float every = places[number].w;
#else
    ivec3 grid = ivec3(_VolumeGrid.xyz + 0.5);
    ivec3 at = ivec3(number % grid.x, number / grid.x % grid.y, number / (grid.x * grid.y));
    if (at.z >= grid.z) return;
    vec3 within = vec3(at) / max(grid - 1, 1);
    float every = 1;
#endif
    probe = _VolumeMin.xyz + within / _VolumeInvSize.xyz;

    vec3 way = probe - viewer.xyz;
    float away = inPicture(way).w;
    // Those right before the viewer hide no more than others do.
    float wide = away / projection[1][1], radius = clamp(2 * _RadiusScale * every, _MinScreenFraction * wide, 0.025 * wide);
    spot = vec2(gl_VertexID + 1 >> 1 & 1, gl_VertexID >> 1 & 1) * 2 - 1;
    gl_Position = inPicture(way + transpose(mat3(view)) * vec3(spot * radius, 0));
}

[fragment]
flat in vec3 probe;
in vec2 spot;
out vec4 result;

void fragment() {
    float near = 1 - dot(spot, spot);
    if (near < 0) discard;
    result = vec4(lightOf(probesAt(probe), transpose(mat3(view)) * vec3(spot, sqrt(near))), 1);
}
