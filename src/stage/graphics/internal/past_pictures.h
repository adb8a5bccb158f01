// Edges without steps, and a large picture out of small ones: a camera draws each of its pictures another part of a
// pixel aside, and shows what the last ones come to.
#pragma once
#include "stage/graphics/internal/post_pass.h"

namespace stage {

class Camera;
struct ViewConstants;

class PastPictures {
public:
    // Those of a camera that is drawn in each frame.
    static PastPictures& of(const Camera& camera);
    // After each frame: cameras that were not drawn in it begin anew.
    static void tidy();

    // How the next picture is drawn, which has so many pixels.
    Matrix4 nextProjection(const Matrix4& projection, Vector2 pixels) const;
    // Fills a part of the target with what that picture and the last ones show. Shaders know its depth already; the
    // view is that of the camera.
    void show(const Asset<RenderTarget>& picture, const ViewConstants& view, const Asset<RenderTarget>& to,
              const TextureRegion& part);

private:
    static constexpr int count = 4;

    // The viewer stands apart: kilometres from the world's middle, matrices with his place in them are too coarse.
    struct View {
        Matrix4 turn, projection;
        Vector3 viewer;

        bool operator==(const View&) const = default;
        // To where this picture shows a point that the other one has.
        Matrix4 wayFrom(const View& other) const;
    };

    void keep(const Asset<RenderTarget>& picture, const View& view);

    Asset<RenderTarget> m_pictures; // a slice for each
    View m_views[count];
    int m_numbers[count] = {};
    int m_next = 0;            // number
    std::uint32_t m_frame = 0; // in which they were last shown
};

} // namespace stage
