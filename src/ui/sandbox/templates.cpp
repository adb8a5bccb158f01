// What the objects of the sandbox UI are copied from.
#include "ui/sandbox/templates.h"
#include "stage/effects/video_player.h"
#include "stage/scene/resources.h"
#include "stage/ui/control_factory.h"
#include "stage/ui/fitters.h"
#include "stage/ui/mask.h"
#include "ui/sandbox/bold_outline.h"
#include "ui/sandbox/text_mesh_modifier.h"
#include "ui/sandbox/ui_canvas_impl.h"
#include "ui/sandbox/vertical_text.h"

namespace ui {
namespace {

// Common to the screen and the surface, which differ only in the mode. The mask clips widgets at
// the edge of the canvas.
void canvas(stage::SceneObject& root, stage::CanvasMode mode) {
    root.add<stage::Canvas>()->setMode(mode);
    root.add<UiGraphicsRaycaster>();
    root.add<stage::RectMask>();
    root.add<UiCanvasImpl>();
}

void screen(stage::SceneObject& root) {
    canvas(root, stage::CanvasMode::overlay);
    // Without a picture: touches that no widget wants are for signs in the world.
    stage::newObject("Panel", &root)->add<stage::RectTransform>();
}

void text(stage::SceneObject& root) {
    const auto text = root.add<stage::Text>();
    text->set(&stage::TextSettings::minSize, 1);
    text->set(&stage::TextSettings::maxSize, 300);
    root.add<stage::SizeFitter>();
    // In this order, which is that of their work.
    root.add<VerticalText>();
    // Works before the outline and the shadow added below, so these copy letters that are already
    // spaced out, along with the drawn line.
    root.add<TextMeshModifier>();
    // A braced list is evaluated from left to right, so the outline is added before the shadow.
    // The conversion gives both entries one type, which the loop needs.
    for (const stage::Ref<stage::Shadow> shadow :
         {stage::Ref<stage::Shadow>(root.add<stage::Outline>()), root.add<stage::Shadow>()})
        shadow->setUseGraphicAlpha(false);
}

} // namespace

// Name and build are kept by value in the loader, because it runs long after the caller's
// arguments are gone. For the same reason build must not hold references to locals of its caller.
void addTemplate(const std::string& name, std::function<void(stage::SceneObject&)> build) {
    stage::addAsset(typeid(stage::Template), "Prefabs/Ui/Runtime/" + name, [name, build = std::move(build)] {
        const auto root = stage::newTemplate(name);
        build(*root);
        return std::make_shared<stage::Template>(root);
    });
}

// Registers the widgets that only show something; addControlTemplates has to be called as well for
// the others. "Text" is then found as "Prefabs/Ui/Runtime/Text".
void addTemplates() {
    using stage::SceneObject;
    addTemplate("ScreenGUI", screen);
    addTemplate("SurfaceGUI", [](SceneObject& root) { canvas(root, stage::CanvasMode::world); });
    addTemplate("EmptyNode", [](SceneObject& root) { root.add<stage::RectTransform>(); });
    addTemplate("Image", [](SceneObject& root) { root.add<stage::Image>(); });
    addTemplate("Figure", [](SceneObject& root) {
        root.add<stage::Image>();
        root.add<BoldOutline>()->setUseGraphicAlpha(false);
    });
    addTemplate("Text", text);
    for (const char* const name : {"MeshUI", "Monitor"})
        addTemplate(name, [](SceneObject& root) { root.add<stage::RawImage>(); });
    addTemplate("VideoPlayer", [](SceneObject& root) {
        root.add<stage::RawImage>();
        // It must not start by itself, as the engine decides when with playVideo.
        root.add<stage::VideoPlayer>()->playOnAwake = false;
    });
}

} // namespace ui
