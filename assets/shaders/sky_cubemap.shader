shader     Skybox/Cubemap
queue      1000, RenderType Background
textureCube _Tex = grey
float      _Exposure = 1
pass       sky: cull=0 depthWrite=0

[vertex]
out vec3 direction;

void vertex() {
    direction = directionAt(position.xy);
    gl_Position = vec4(position.xy, 1, 1);
}

[fragment]
in vec3 direction;
out vec4 result;

void fragment() { result = vec4(texture(_Tex, direction).rgb * _Exposure, 1); }
