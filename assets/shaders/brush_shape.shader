shader     Vorko/Terrain/BrushShape
queue      3000, RenderType Transparent
color      _Color = 0.1 0.6 1 0.7
// Of a cube: how wide its edges are. 0 shows the rim of any shape.
float      _Edge = 0

pass       lit: cull=0 blend=5,10 depthWrite=0

[vertex]
out vec3 world, facing, spot;

void vertex() {
    world = (objectToWorld * vec4(position, 1)).xyz;
    facing = worldNormal(normal);
    spot = position;
    gl_Position = inPicture(wayTo(position));
}

[fragment]
in vec3 world, facing, spot;
out vec4 result;

void fragment() {
    float aside = 1 - abs(dot(normalize(facing), normalize(viewer.xyz - world))), shown = aside * aside;
    if (_Edge > 0) {
        // On a side one distance is 0, at an edge a second one, too.
        vec3 inside = 0.5 - abs(spot);
        float second = max(min(inside.x, inside.y), min(max(inside.x, inside.y), inside.z));
        shown = 1 - smoothstep(_Edge * 0.5, _Edge, second);
    }
    result = vec4(_Color.rgb, _Color.a * shown);
}
