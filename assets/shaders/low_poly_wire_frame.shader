shader     Morwent/LowPolyEditor/WireFrame
queue      3000
// Marks on the mesh that is being edited, a little nearer than that. Points are small squares.
float      ZOffset = 0
pass       marks: cull=0 depthWrite=0 blend=5,10

[vertex]
out vec4 tint;

void vertex() {
    tint = vec4(pow(color.rgb, vec3(2.2)), color.a);
    gl_PointSize = 8 * size.y / 720;
    gl_Position = inPicture(wayTo(position));
    gl_Position.z -= ZOffset * gl_Position.w;
}

[fragment]
in vec4 tint;
out vec4 result;
void fragment() { result = tint; }
