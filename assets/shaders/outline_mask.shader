shader     Morwent/LowPolyOutlineMask
uses       standing.glsl
// Marks where a chosen thing is, hidden by others or not: with its number and how far away it is.
instance   float _Number = 1
pass       mark: cull=0

[vertex]
out float away;

void vertex() {
    vec3 way = standing();
    away = -(mat3(view) * way).z;
    gl_Position = inPicture(way);
}

[fragment]
in float away;
out vec4 result;
void fragment() { result = vec4(_Number, away, 0, 1); }
