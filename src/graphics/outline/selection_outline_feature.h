// Draws all outlines of chosen things into the pictures of the main camera and of an editor's.
#pragma once
#include "stage/graphics/pipeline.h"

namespace graphics {

class SelectionOutlineFeature : public stage::RendererFeature {
public:
    SelectionOutlineFeature() { name = "SelectionOutlineFeature"; }
    void addPasses(stage::CameraTurn& turn) override;
};

} // namespace graphics
