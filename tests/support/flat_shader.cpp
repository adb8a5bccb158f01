/*
 * Makes materials that share one shader, written here as text: its vertex stage bends and projects
 * each point, and its fragment stage multiplies the texture by _MainColor.
 */
#include "support/flat_shader.h"

using namespace stage;

Asset<Material> flatMaterial(const Color& color) {
    // Read once, on the first call; the colour goes into a new material each time.
    static const auto shader = readShaders(R"(
        shader     Flat
        instance   color _MainColor = 1 1 1 1
        texture2D  _MainTex = white
        int        _Cull = 2
        uses       bones.glsl
        pass       flat: cull=_Cull

        [vertex]
        out vec2 uv;
        void vertex() {
            uv = uv0.xy;
            vec3 at = position, facing = normal;
            bend(at, facing);
            gl_Position = inPicture(wayTo(at));
        }
        [fragment]
        in vec2 uv;
        out vec4 result;
        void fragment() { result = texture(_MainTex, uv) * _MainColor; }
    )")[0];
    auto material = makeAsset<Material>(shader);
    material->set("_MainColor", color);
    return material;
}
