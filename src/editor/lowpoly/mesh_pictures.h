// Small pictures of the mesh that is being edited, for the editor to read: 4 bytes a pixel, alpha, red, green, blue,
// the bottom row first.
#pragma once
#include "stage/graphics/mesh.h"
#include "stage/graphics/texture.h"

namespace editor {

// As the main camera sees it, and as large as its picture. The colour is the number of the triangle, its lowest byte in
// red; where there is none, all is white.
class SelectHelper {
public:
    stage::Bytes GetBuffer(const stage::Matrix4& placement, const stage::Asset<stage::Mesh>& mesh) const;
};

// From a side of the editor's choice, to be painted on.
class ColoringModel {
public:
    struct View {
        int width, height;
        float offsetX, offsetY, scale;
        float yaw, pitch, roll;
    };
    stage::Bytes updateTexture(const stage::Asset<stage::Mesh>& mesh, const stage::Asset<stage::Texture>& texture,
                               const View& view);
    // From the mesh to the last picture, by columns. All 0 before the first.
    const std::array<float, 16>& getMatrix() const { return m_coloringModelMatrix; }

private:
    std::array<float, 16> m_coloringModelMatrix{};
};

} // namespace editor
