// Grass on all that looks up. It hangs over the edges; below there is earth.
shader     Vorko/Scene/Voxel/GrassGround
color      _GrassColor = 0.42 0.62 0.24 1
color      _DryColor = 0.62 0.68 0.32 1
color      _EarthColor = 0.5 0.37 0.26 1
uses       voxel.glsl

[fragment]
void fragment() {
    cutOut(tint.a);
#ifdef PASS_lit
    vec3 n = normalHere();
    vec2 along = vec2(world.x + world.z, world.x - world.z);
    float blades = chance(floor(along * 9)) * 0.16 + patches(along * 2.3) * 0.22;
    float grass = smoothstep(0.24, 0.3, n.y - blades + 0.12);

    float dry = patches(world.xz * 0.35) * 0.6 + patches(world.xz * 1.7) * 0.4;
    vec3 green = mix(_GrassColor.rgb, _DryColor.rgb, smoothstep(0.35, 0.9, dry));
    float near = clamp(1 - length(fwidth(world)) * 14, 0, 1); // farther away, blades and pebbles would flicker
    green *= 1 + near * 0.16 * (chance(floor(world.xz * 14)) - 0.5);

    vec3 earth = _EarthColor.rgb * (0.82 + 0.3 * patches(vec2(along.x * 1.3, world.y * 4)));
    vec2 place = onSide(n, world) * 4, cell = floor(place);
    vec2 middle = 0.3 + 0.4 * vec2(chance(cell + 5), chance(cell + 9));
    float pebble = smoothstep(0.22, 0.17, length((place - cell - middle) * vec2(0.8, 1.2)));
    earth *= 1 + near * pebble * step(0.6, chance(cell)) * (0.5 * chance(cell + 3) - 0.1);

    result = inAir(mix(earth, green, grass) * tint.rgb * shadeOfCell(n), n);
#endif
}
