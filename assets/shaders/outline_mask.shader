shader     Morwent/LowPolyOutlineMask
uses       standing.glsl
// Marks where a chosen thing is, seen or not.
pass       mask: cull=0 depthTest=8 depthWrite=0 colorMask=0 stencil=64 stencilWrite=64 stencilPass=2

[vertex]
void vertex() { gl_Position = inPicture(standing()); }

[fragment]
void fragment() {}
