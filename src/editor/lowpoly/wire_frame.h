// Edges, corners and faces of the mesh that is being edited, laid over its object in the editor's colours.
#pragma once
#include "render_host/objects/rendering_object.h"
#include "stage/graphics/material.h"
#include "stage/graphics/mesh.h"
#include <array>

namespace editor {

class WireFrame {
public:
    enum Part { Face, Line, Point };

    WireFrame();
    ~WireFrame() { Clear(); }

    // Takes the place of the part that was there. The vertices are three floats each, in the object's own space; their
    // colours come later.
    void Draw(Part part, const render_host::Object& object, std::int64_t vertices, const void* data);
    // Four bytes for each vertex of the part: red, green, blue, alpha.
    void SetColors(Part part, const void* colors);
    void Clear();
    void SetVisible(bool visible); // parts that come later, too

private:
    struct Shown {
        render_host::Object object;
        stage::Asset<stage::Mesh> mesh = stage::makeAsset<stage::Mesh>();
        stage::Asset<stage::Material> material;
    };
    std::array<Shown, 3> m_parts;
    bool m_visible = true;
};

} // namespace editor
