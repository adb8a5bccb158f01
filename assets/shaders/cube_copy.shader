// A level of a cube, seen from its middle.
shader     Hidden/CubeCopy
textureCube _MainTex = black
float      _Level = 0
pass       copy: cull=0 depthTest=8 depthWrite=0

[vertex]
out vec3 direction;

void vertex() {
    direction = directionAt(position.xy);
    gl_Position = vec4(position.xy, 0, 1);
}

[fragment]
in vec3 direction;
out vec4 result;

void fragment() { result = textureLod(_MainTex, direction, _Level); }
