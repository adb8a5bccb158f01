// What the widgets that can be touched are copied from.
#include "render_host/objects/rendering_object.h"
#include "stage/scene/resources.h"
#include "stage/ui/control_factory.h"
#include "stage/ui/mask.h"
#include "ui/sandbox/templates.h"
#include "ui/sandbox/ui_joystick.h"
#include "ui/sandbox/ui_panel.h"
#include "ui/sandbox/ui_scroller.h"
#include "ui/sandbox/vertical_text.h"

namespace ui {
namespace {

using stage::Axis;
using stage::Ref;
using stage::SceneObject;

// Without a sprite path the image is left without a picture, as for the joystick's touch surface.
Ref<stage::Image> image(const char* name, const Ref<SceneObject>& parent, const char* sprite = nullptr) {
    const auto image = stage::newObject(name, parent)->add<stage::Image>();
    if (sprite) image->setSprite(stage::loadAsset<stage::Sprite>(sprite));
    return image;
}

// For graphics that are only there to be touched.
void hide(stage::Image& image) {
    // Transparent rather than removed: the image has to stay on the object so that touches have
    // something to land on.
    image.setColor({0, 0, 0, 0});
    image.setCullsTransparent(true);
}

Ref<stage::ScrollView> scrollView(SceneObject& root) {
    const auto view = root.add<stage::ScrollView>();
    // The viewport fills the root and its mask clips what lies under it. The content is left to
    // the caller: panel() makes one, scroller() does not.
    view->viewport = stage::newObject("Viewport", &root)->add<stage::RectTransform>();
    view->viewport->stretch();
    view->viewport->object()->add<stage::RectMask>();
    return view;
}

// Along the lower edge, or along the right one.
Ref<stage::ScrollBar> scrollBar(SceneObject& root, Axis axis) {
    const auto bar = stage::makeScrollBar(&root);
    // Recursive, so that whatever the factory put under the bar shares the root's layer too.
    render_host::setLayerRecursive(bar->object(), root.layer);
    const bool across = axis == Axis::horizontal;
    bar->setDirection(across ? stage::Direction::leftToRight : stage::Direction::bottomToTop);
    // Equal anchors in one axis pin the bar to its edge; 0 to 1 in the other stretches it along
    // that edge. The pivot lies on the same edge, so a thickness given later grows into the
    // widget: upwards for a horizontal bar, leftwards for a vertical one.
    bar->rect().setAnchorMin(across ? stage::Vector2{0, 0} : stage::Vector2{1, 0});
    bar->rect().setAnchorMax(across ? stage::Vector2{1, 0} : stage::Vector2{1, 1});
    bar->rect().setPivot(across ? stage::Vector2{0.5f, 0} : stage::Vector2{1, 0.5f});
    bar->rect().setAnchoredPosition({});
    // Along the edge this is exactly the root's length; across it the thickness is 0 until someone
    // sets it.
    bar->rect().setSizeDelta({});
    return bar;
}

void panel(SceneObject& root) {
    hide(*root.add<stage::Image>());
    const auto view = scrollView(root);
    // It has to be below the viewport, not beside it, for the mask to clip it when it is scrolled.
    view->content = stage::newObject("Content", view->viewport->object())->add<stage::RectTransform>();
    stage::newObject("Panel", view->content->object())->add<stage::RectTransform>();
    root.add<UiPanelImpl>(); // hears of drags after the view
    for (const Axis axis : {Axis::horizontal, Axis::vertical})
        scrollBar(root, axis)->object()->add<ScrollBarDragEvent>();
}

void scroller(SceneObject& root) {
    root.add<stage::Image>();
    scrollView(root);
    root.add<stage::RecyclingList>();
    scrollBar(root, Axis::vertical);
}

void button(SceneObject& root) {
    // The comma works from left to right: the image is there before the button, and the button is
    // what is kept.
    const auto button = (root.add<stage::Image>(), root.add<stage::Button>());
    button->setTargetGraphic(root.component<stage::Image>());
    stage::newObject("Text", &root)->add<stage::Text>()->rect().stretch();
}

void inputField(SceneObject& root) {
    const auto field = (root.add<stage::Image>(), root.add<stage::InputField>());
    field->setTargetGraphic(root.component<stage::Image>());
    field->lineType = stage::LineType::severalSubmit;
    root.add<stage::EventTrigger>();
    const auto text = [&root](const char* name) {
        const auto text = stage::newObject(name, &root)->add<stage::Text>();
        text->object()->add<VerticalText>();
        // Tags that a player types are shown as they are instead of changing the look of the text.
        text->set(&stage::TextSettings::markup, false);
        text->rect().stretch();
        // Insets from the stretched rect: a field of 160 by 30 leaves 140 by 18 for the text.
        text->rect().setOffsetMin({10, 6});
        text->rect().setOffsetMax({-10, -6});
        return text;
    };
    const auto placeholder = text("Placeholder");
    placeholder->setColor({0.2f, 0.2f, 0.2f, 0.5f});
    field->placeholder = placeholder;
    field->textPart = text("Text");
}

void joystick(SceneObject& root) {
    const auto control = root.add<VariableJoystick>();
    root.add<stage::RectTransform>();
    // Has to stay the first child of the root: VariableJoystick::onPointerDown takes child 0 for
    // its work area and ignores presses outside it.
    hide(*image("Image", &root)); // takes the touches
    const auto background = image("Background", &root, "Textures/Ui/Dir_outline");
    control->background = &background->rect();
    control->background->stretch();
    // Handle and arrow are children of the background, so they move with it and vanish with it
    // when the joystick hides it.
    control->handle = &image("Handle", background->object(), "Textures/Ui/Dir_mid")->rect();
    control->arrow = &image("Arrow", background->object(), "Textures/Ui/Dir_arrow")->rect();
    // Otherwise these pictures, which lie over the touch surface, could catch the touches meant
    // for it.
    for (const auto& part : {control->background, control->handle, control->arrow})
        part->object()->component<stage::Image>()->setRaycastTarget(false);
}

} // namespace

void addControlTemplates() {
    addTemplate("Panel", panel);
    addTemplate("Scroller", scroller);
    addTemplate("Button", button);
    addTemplate("InputField", inputField);
    addTemplate("Variable Joystick", joystick);
    // Registered directly, because addTemplate would put its own folder before the name.
    stage::addAsset(typeid(stage::Template), "Prefabs/Ui/ItemCellView/ItemCellView", [] {
        const auto root = stage::newTemplate("ItemCellView");
        root->add<ItemCellView>();
        return std::make_shared<stage::Template>(root);
    });
}

} // namespace ui
