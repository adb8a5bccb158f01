shader     Custom/SightViewMaskMesh
queue      1900
// Marks what an agent sees. The mesh has offsets from its eye: the agent's place counts, its turn does not.
instance   float _visionHeight = 0
instance   float _circleHeight = 0
instance   vector _circleOrigin = 0 0 0 0
instance   float _circleRadiusSqr = 0

pass       mask: cull=0 depthTest=8 depthWrite=0 colorMask=0 stencil=32 stencilWrite=32 stencilPass=2

[vertex]
out vec3 world;

void vertex() {
    world = vec3(objectToWorld[3].x, _visionHeight, objectToWorld[3].z) + position;
    gl_Position = inPicture(world - viewer.xyz);
}

[fragment]
in vec3 world;

void fragment() {
    // The circle has a height of its own. There, the same pixel shows another place.
    vec2 there = mix(world.xz, viewer.xz, (_circleHeight - world.y) / (viewer.y - world.y)) - _circleOrigin.xy;
    if (dot(there, there) > _circleRadiusSqr) discard;
}
