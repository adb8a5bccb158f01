shader     Vorko/Scene/Plant
queue      2000, RenderType Opaque
int        _Cull = 0
uses       wind.glsl surface.glsl
