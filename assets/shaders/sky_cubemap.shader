shader     Skybox/Cubemap
queue      1000, RenderType Background
textureCube _Tex = grey
float      _Exposure = 1
uses       all_around.glsl
pass       sky: cull=0 depthWrite=0

[fragment]
void fragment() { result = vec4(texture(_Tex, direction).rgb * _Exposure, 1); }
