/*
 * Draws a sky over the whole picture, and sums up the light that it sends from all directions. For
 * the sum, the sky is drawn into a small target once for each face of a cube, read back, and added
 * up pixel by pixel into nine numbers for each colour. The result is kept for the last sky asked
 * for, until another or a new version of it comes. The view that was set before is put back at the
 * end.
 */
#include "stage/graphics/internal/sky.h"
#include "stage/graphics/builtin_meshes.h"
#include "stage/graphics/command_list.h"
#include "stage/graphics/internal/drawing.h"
#include "stage/graphics/internal/frame_counting.h"
#include "stage/scene/of_app.h"

namespace stage {

void drawSky(const Asset<Material>& sky) {
    CommandList list;
    list.drawMesh(wholePictureMesh(), Matrix4(), sky);
    list.execute();
}

Matrix4 cubeFaceView(int face, const Vector3& position) {
    // Shaders look a direction up in a picture whose axes run like this. That mirrors the view.
    constexpr Vector3 axes[6][3] = {{{0, 0, -1}, {0, -1, 0}, {1, 0, 0}}, {{0, 0, 1}, {0, -1, 0}, {-1, 0, 0}},
                                    {{1, 0, 0}, {0, 0, 1}, {0, 1, 0}},   {{1, 0, 0}, {0, 0, -1}, {0, -1, 0}},
                                    {{1, 0, 0}, {0, -1, 0}, {0, 0, 1}},  {{-1, 0, 0}, {0, -1, 0}, {0, 0, -1}}};
    // The rows are the picture's two axes and the reversed direction of looking, as a view looks
    // along -z. For face 0 from (5, 0, 0), the point (7, 0, 0) gets z = -7 + 5 = -2: two ahead.
    Matrix4 view;
    for (int row = 0; row < 3; ++row) {
        const Vector3 axis = row < 2 ? axes[face][row] : -axes[face][2];
        view(row, 0) = axis.x;
        view(row, 1) = axis.y;
        view(row, 2) = axis.z;
        view(row, 3) = -dot(axis, position);
    }
    return view;
}

const SphericalHarmonics& lightOf(const Asset<Material>& sky) {
    struct Kept {
        SphericalHarmonics light;
        Asset<Material> sky;
        std::uint64_t version = 0;
    };
    // These are references into what the app keeps. The light returned is one of them, so a later
    // call for another sky overwrites it in the caller's hands.
    auto& [light, last, lastVersion] = ofApp<Kept>();
    if (last == sky && lastVersion == sky->version()) return light;
    last = sky;
    lastVersion = sky->version();
    light = {};

    constexpr int side = 16;
    const auto target = RenderTarget::temporary({.width = side, .height = side, .format = GraphicsFormat::RGBA16Float});
    Drawing& drawing = Drawing::instance();
    const ViewConstants before = drawing.view();
    const Matrix4 projection = Matrix4::perspective(90, 1, 0.1f, 10);
    std::vector<Vector4> pixels(side * side);
    double weights = 0;
    for (int face = 0; face < 6; ++face) {
        // The inverse leads from a place in the picture back to its direction. The cube stands at
        // the origin, so a point found that way is itself the direction.
        const Matrix4 view = cubeFaceView(face, {}), back = (projection * view).inverse();
        drawing.setView(view, projection);
        drawing.setTarget({target}, nullptr);
        drawSky(sky);
        {
            const DriverTime driver;
            // Reading into plain memory waits until the GPU has drawn the face, which makes a new
            // sky costly.
            glGetTextureImage(stage::readable(*target), 0, GL_RGBA, GL_FLOAT, GLsizei(pixels.size() * sizeof(Vector4)),
                              pixels.data());
        }
        for (int i = 0; i < side * side; ++i) {
            // Middles of pixels, from -1 to 1: the first of 16 lies at 0.5 / 16 * 2 - 1 = -0.9375.
            const float x = (float(i % side) + 0.5f) / side * 2 - 1, y = (float(i / side) + 0.5f) / side * 2 - 1;
            const Vector3 n = normalized(back.projected({x, y, 1}));
            // Pixels towards a cube's corners cover less of the sky: the weight is 1 in the middle
            // of a face and nears 3^-1.5, about 0.19, at a corner.
            const float weight = std::pow(1 + x * x + y * y, -1.5f);
            weights += weight;
            // What a surface receives from the whole half of the sky before it, as a share of this light everywhere.
            const float shares[9] = {1,
                                     2 * n.y,
                                     2 * n.z,
                                     2 * n.x,
                                     3.75f * n.x * n.y,
                                     3.75f * n.y * n.z,
                                     0.3125f * (3 * n.z * n.z - 1),
                                     3.75f * n.x * n.z,
                                     0.9375f * (n.x * n.x - n.y * n.y)};
            for (int k = 0; k < 9; ++k) {
                light.at[0][k] += pixels[i].x * weight * shares[k];
                light.at[1][k] += pixels[i].y * weight * shares[k];
                light.at[2][k] += pixels[i].z * weight * shares[k];
            }
        }
    }
    // Dividing by the sum of weights makes the first number the mean colour. For a sky of one
    // colour it is that colour, and the others cancel out.
    for (auto& color : light.at)
        for (float& number : color) number /= float(weights);
    drawing.setView(before);
    RenderTarget::giveBack(target);
    return light;
}

} // namespace stage
