shader     Vorko/Scene/ShadowOnly
queue      2000, RenderType Opaque
int        _Cull = 2
pass       shadow: cull=_Cull colorMask=0

[vertex]
void vertex() { gl_Position = inPicture(wayTo(position)); }

[fragment]
void fragment() {}
