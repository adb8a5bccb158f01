shader     Hidden/Selector
uses       standing.glsl
// Each thing in the colour of its id, bit for bit.
instance   vector _meshID = 1 1 1 1
pass       pick: cull=_OwnCull

[vertex]
void vertex() { gl_Position = inPicture(standing()); }

[fragment]
out vec4 result;
void fragment() { result = _meshID; }
