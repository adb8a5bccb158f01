// Lakes, and water in cells: its sides towards other cells look away from whoever sees it through its surface. Who dives
// sees the other side.
shader     Vorko/Scene/Voxel/Water
shader     Vorko/BasicPrimitive/CartoonWater
int        _Cull = 2
uses       water.glsl

pass       lit: cull=_Cull blend=5,10 depthWrite=0

[vertex]
out vec3 world, facing;

void vertex() {
    world = (objectToWorld * vec4(position, 1)).xyz;
    facing = worldNormal(normal);
    gl_Position = inPicture(wayTo(position));
}

[fragment]
in vec3 world, facing;
out vec4 result;

void fragment() {
    vec3 n = normalize(facing);
    vec4 water = waterAt(world, n.y > 0.3 ? vec3(0, 1, 0) : n); // flat up to the shore
    result = vec4(withAir(water.rgb, world), water.a);
}
