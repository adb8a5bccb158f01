shader     Vorko/Decal/Filter
queue      2500, RenderType Opaque
uses       standing.glsl
// Marks the pixels of what no decal is to touch, once all that could hide it is drawn.
pass       filter: cull=_OwnCull colorMask=0 depthWrite=0 stencil=128 stencilWrite=128 stencilPass=2

[vertex]
void vertex() { gl_Position = inPicture(standing()); }

[fragment]
void fragment() {}
