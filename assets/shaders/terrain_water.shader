shader     Vorko/Terrain/Water
uses       water.glsl

pass       lit: cull=0 blend=5,10 depthWrite=0 depthTest=4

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
