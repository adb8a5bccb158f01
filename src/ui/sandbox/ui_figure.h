// A simple shape with an outline.
#pragma once
#include "stage/ui/image.h"
#include "ui/sandbox/bold_outline.h"
#include "ui/sandbox/ui_factory.h"

namespace ui {

// Holds the image and outline of its scene object and the engine's component from onInit on, and
// copies values from the latter to the former; cUiFigureFactory makes it from the prefab "Figure".
class UiFigure : public UiBase {
protected:
    void onInit() override;
    void onUpdate() override;
    const PropertyHandlers& handlers() const override;

private:
    void updateShape();
    void updateBorder();
    void updateFill();

    stage::Ref<stage::Image> m_canvasImage;
    stage::Ref<BoldOutline> m_boldOutline;
    engine::sUiFigureComponent m_figureComp;
};

struct cUiFigureFactory : UiFactory<UiFigure, engine::kType_cUiFigureObject> {
    cUiFigureFactory() : UiFactory("Figure") {}
};

} // namespace ui
