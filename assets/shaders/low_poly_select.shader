shader     Morwent/LowPolyEditor/SelectHelper
// Each triangle in the colour of its number, counted through all parts of the mesh.
int        _FirstTriangle = 0
pass       pick: cull=2

[vertex]
void vertex() { gl_Position = inPicture(wayTo(position)); }

[fragment]
out vec4 result;
void fragment() { result = unpackUnorm4x8(uint(_FirstTriangle + gl_PrimitiveID)); }
