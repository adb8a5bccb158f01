// Lines or quads of one colour each, without a mesh: a buffer has the colour of each, then its corners. Each instance has
// 64 corners.
shader     Hidden/DrawLine
shader     Hidden/DrawQuad
queue      3000, RenderType Transparent
int        _InstancesPerGeometry = 32
int        _InstancesCount = 0
buffer     _InstanceBuffer
pass       lit: cull=0 blend=5,10 depthWrite=0

[vertex]
layout(std430) readonly buffer _InstanceBuffer { vec4 things[]; };
flat out vec4 tint;

void vertex() {
    int corners = 64 / _InstancesPerGeometry;
    int number = gl_InstanceID * _InstancesPerGeometry + gl_VertexID / corners;
    int at = number * (corners + 1);
    gl_Position = vec4(0);
    if (number >= _InstancesCount) return;
    tint = things[at];
    gl_Position = inPicture(things[at + 1 + gl_VertexID % corners].xyz - viewer.xyz);
}

[fragment]
flat in vec4 tint;
out vec4 result;

void fragment() { result = tint; }
