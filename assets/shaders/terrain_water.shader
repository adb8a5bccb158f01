shader     Vorko/Terrain/Water
uses       water.glsl brush_marker.glsl

pass       lit: cull=2 blend=5,10 depthWrite=0
pass       below: cull=1 blend=5,10 depthWrite=0

[vertex]
out vec3 world, facing;
out vec3 inVolume;

void vertex() {
    vec4 at = objectToWorld * vec4(position, 1);
    world = at.xyz;
    facing = worldNormal(normal);
    inVolume = (_World2Volume * at).xyz;
    gl_Position = inPicture(wayTo(position));
}

[fragment]
in vec3 world, facing;
in vec3 inVolume;
out vec4 result;

void fragment() {
#ifdef PASS_below
    vec4 water = waterFromBelow(world, normalize(facing));
#else
    vec4 water = waterAt(world, normalize(facing));
#endif
    result = vec4(withAir(withBrush(water.rgb, inVolume), world), water.a);
}
