shader     Morwent/LowPolyOutlineMask
uses       bones.glsl
// Marks where a chosen thing is, seen or not.
pass       mask: cull=0 depthTest=8 depthWrite=0 colorMask=0 stencil=64 stencilWrite=64 stencilPass=2

[vertex]
void vertex() {
    vec3 at = position, n = normal;
    bend(at, n);
    gl_Position = viewProjection * objectToWorld * vec4(at, 1);
}

[fragment]
void fragment() {}
