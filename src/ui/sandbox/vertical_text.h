// Sets the text on its object in columns: letters from top to bottom, columns from left to right.
#pragma once
#include "stage/ui/mesh_effect.h"
#include "stage/ui/text_columns.h"

namespace ui {

// Each line of the text starts a column. Where the text cuts off what is too high, a line too long for a column goes on
// in the next.
class VerticalText : public stage::MeshEffect, public stage::TextColumns {
public:
    float spacing = 1; // between letters, as a part of the font's size

    void modifyMesh(stage::VertexBuilder& builder) override;
    std::vector<stage::Rect> rooms() const override;

    DESCRIBE(VerticalText, spacing)
};

} // namespace ui
