// Covers the whole target, and knows which way each of its pixels looks: skies, and the faces of cubes.
[vertex]
out vec3 direction;

void vertex() {
    direction = directionAt(position.xy);
    gl_Position = vec4(position.xy, 1, 1);
}

[fragment]
in vec3 direction;
out vec4 result;
