// Lakes, and water in cells: its sides towards other cells look away from whoever sees it through its surface. Who dives
// sees the other side, and the game says so.
shader     Vorko/Scene/Voxel/Water
shader     Vorko/BasicPrimitive/CartoonWater
keywords   UNDERWATER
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
    if (n.y > 0.3) n = vec3(0, 1, 0); // flat up to the shore
#ifdef UNDERWATER
    vec4 water = waterFromBelow(world, n);
#else
    vec4 water = waterAt(world, n);
#endif
    result = vec4(withAir(water.rgb, world), water.a);
}
