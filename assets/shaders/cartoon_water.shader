// The surface of a lake, seen from one side: from above, or from below for whoever dives.
shader     Vorko/BasicPrimitive/CartoonWater
int        _Cull = 2
uses       water.glsl

pass       lit: cull=_Cull blend=5,10 depthWrite=0

[vertex]
out vec3 world, facing;

void vertex() {
    vec4 at = objectToWorld * vec4(position, 1);
    world = at.xyz;
    facing = worldNormal(normal);
    gl_Position = viewProjection * at;
}

[fragment]
in vec3 world, facing;
out vec4 result;

void fragment() {
    vec4 water = waterAt(world, normalize(facing));
    result = vec4(withAir(water.rgb, world), water.a);
}
