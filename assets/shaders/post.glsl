// What passes over a whole picture have in common. They read it as _MainTex and cover all of their target.
texture2D  _MainTex = black

[vertex]
out vec2 uv;

void vertex() {
    uv = uv0.xy;
    gl_Position = vec4(position.xy, 0, 1);
}

[fragment]
in vec2 uv;
out vec4 result;

// Of the corners of a square that reaches so many of the source's pixels to each side.
vec3 blurred(sampler2D source, float radius) {
    vec2 step = radius / vec2(textureSize(source, 0));
    return (texture(source, uv + step).rgb + texture(source, uv - step).rgb +
            texture(source, uv + vec2(step.x, -step.y)).rgb + texture(source, uv - vec2(step.x, -step.y)).rgb) / 4;
}

float lightness(vec3 c) { return dot(c, vec3(0.2126, 0.7152, 0.0722)); }

// Both between 0 and 1: by chance, and different for neighbours, which taken together show no pattern.
float dice(vec2 at) { return fract(sin(dot(at, vec2(12.9898, 78.233))) * 43758.547); }
float threshold(vec2 pixel) { return fract(52.9829189 * fract(dot(pixel, vec2(0.06711056, 0.00583715)))); }
