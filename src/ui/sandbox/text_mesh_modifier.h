// Widens the space between the letters of the text on its object, and draws a line under or through them.
#pragma once
#include "stage/ui/mesh_effect.h"

namespace stage {
class Text;
}

namespace ui {

// Changes show with the next mesh of the text.
class TextMeshModifier : public stage::MeshEffect {
public:
    float prop_characterSpace = 0;
    float prop_lineWidth = 1;
    float prop_lineOffset = 0; // upwards
    stage::Color prop_lineColor = stage::Color::black;
    bool prop_lineMiddle = false;   // through the letters
    float prop_lineLengthRatio = 1; // how much of the whole text has a line, from its start
    bool prop_drawLine = true;

    void modifyMesh(stage::VertexBuilder& builder) override;

private:
    void drawLine(float left, float right, float y, const stage::Text& text, stage::VertexBuilder& builder) const;

    DESCRIBE(TextMeshModifier, prop_characterSpace, prop_lineWidth, prop_lineOffset, prop_lineColor, prop_lineMiddle,
             prop_lineLengthRatio, prop_drawLine)
};

} // namespace ui
