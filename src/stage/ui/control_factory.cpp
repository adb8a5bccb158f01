/*
 * Builds each control as a small tree of objects and returns its main component. Every object
 * starts in part(), which gives it a layer and a rect; image() and text() add what is seen, and
 * place() and stretch() fit it to its parent. A control is put on an object first, its children
 * are made below that, and then the ones it works with are handed to it. Larger controls reuse
 * smaller ones: a dropdown's list is a scroll view, and that has two scroll bars.
 */
#include "stage/ui/control_factory.h"
#include "stage/scene/layers.h"
#include "stage/scene/resources.h"
#include "stage/ui/mask.h"

namespace stage {
namespace {

constexpr Color ink{0.2f, 0.2f, 0.2f, 1}, accent{0.2f, 0.5f, 0.95f, 1}, shade{0.87f, 0.88f, 0.91f, 1};

Ref<SceneObject> part(const char* name, const Parent& parent) {
    const auto object = newObject(name, parent);
    // A negative layer number becomes layer 0.
    object->layer = std::max(0, layerNumber("UI"));
    object->add<RectTransform>()->setAnchoredPosition({}); // else it stands at the parent's pivot
    return object;
}

// Anchored to a part of its parent, with its edges so far away from there.
RectTransform& place(const Ref<SceneObject>& object, Vector2 anchorMin, Vector2 anchorMax, Vector2 offsetMin = {},
                     Vector2 offsetMax = {}) {
    // The offsets run from the lower left anchor to the lower left corner, and from the upper
    // right anchor to the upper right corner. Insets on the right and at the top are therefore
    // negative. Where both anchors are the same point, the difference of the offsets is the size.
    const auto rect = object->component<RectTransform>();
    rect->setAnchorMin(anchorMin);
    rect->setAnchorMax(anchorMax);
    rect->setOffsetMin(offsetMin);
    rect->setOffsetMax(offsetMax);
    return *rect;
}
RectTransform& stretch(const Ref<SceneObject>& object, Vector2 offsetMin = {}, Vector2 offsetMax = {}) {
    return place(object, {0, 0}, {1, 1}, offsetMin, offsetMax);
}

Ref<Image> image(const char* name, const Parent& parent, const char* sprite = nullptr,
                 const Color& color = Color::white) {
    const auto image = part(name, parent)->add<Image>();
    if (sprite) image->setSprite(loadAsset<Sprite>(std::string("Textures/builtin_images/") + sprite));
    // Without a sprite, or with a border.x of 0, the image is drawn simple.
    const bool hasBorder = image->sprite() && image->sprite()->border.x > 0;
    image->setType(hasBorder ? ImageType::sliced : ImageType::simple);
    image->setColor(color);
    return image;
}

Ref<Text> text(const char* name, const Parent& parent, const char* content, TextAnchor anchor) {
    const auto text = part(name, parent)->add<Text>();
    text->setSettings({.font = loadAsset<Font>("Arial.ttf"), .size = 14, .anchor = anchor});
    text->setColor(ink);
    text->setText(content);
    return text;
}

// A control whose own image shows its state.
template <class Control> Ref<Control> control(const Ref<Image>& image, Vector2 size) {
    // The control sits on the object of the image, so this size is the control's size as well.
    image->rect().setSizeDelta(size);
    const auto control = image->object()->add<Control>();
    control->setTargetGraphic(image);
    return control;
}

} // namespace

Ref<Image> makeImage(const Parent& parent) {
    const auto made = image("Image", parent);
    made->rect().setSizeDelta({100, 100});
    return made;
}

Ref<RawImage> makeRawImage(const Parent& parent) {
    const auto made = part("RawImage", parent)->add<RawImage>();
    made->rect().setSizeDelta({100, 100});
    return made;
}

Ref<Text> makeText(const Parent& parent) {
    const auto made = text("Text", parent, "New Text", TextAnchor::upperLeft);
    made->rect().setSizeDelta({160, 30});
    return made;
}

Ref<Image> makePanel(const Parent& parent) {
    const auto made = image("Panel", parent, "Background", {1, 1, 1, 0.4f});
    stretch(made->object());
    return made;
}

Ref<Button> makeButton(const Parent& parent) {
    const auto made = control<Button>(image("Button", parent, "UISprite"), {160, 30});
    // The text covers the whole button, so its anchor alone keeps it in the middle.
    stretch(text("Text", made->object(), "Button", TextAnchor::middleCenter)->object());
    return made;
}

Ref<Toggle> makeToggle(const Parent& parent) {
    const auto made = part("Toggle", parent)->add<Toggle>();
    made->rect().setSizeDelta({160, 20});
    const auto box = image("Background", made->object(), "InputFieldBackground");
    // Both anchors are the middle of the left edge, so this is a box of 20 by 20, centred in
    // height.
    place(box->object(), {0, 0.5f}, {0, 0.5f}, {0, -10}, {20, 10});
    const auto check = image("Checkmark", box->object(), "Checkmark", accent);
    // Two units in from each edge of the box leave 16 by 16 for the checkmark.
    stretch(check->object(), {2, 2}, {-2, -2});
    // Starts 6 units to the right of the box, which ends at 20.
    stretch(text("Label", made->object(), "Toggle", TextAnchor::middleLeft)->object(), {26, 0});
    made->setTargetGraphic(box);
    made->setGraphic(check);
    // Turned on only after the checkmark is known to the toggle.
    made->setOn(true);
    return made;
}

Ref<Slider> makeSlider(const Parent& parent) {
    const auto made = part("Slider", parent)->add<Slider>();
    made->rect().setSizeDelta({160, 20});
    const auto groove = image("Background", made->object(), "Background", shade);
    groove->setPixelsPerUnitMultiplier(3);
    // A groove 6 units high, 3 in from either end. The fill gets the same height and the same
    // multiplier, so that the two match.
    place(groove->object(), {0, 0.5f}, {1, 0.5f}, {3, -3}, {-3, 3});
    // The handle's middle stays within the ends.
    const auto fillArea = part("Fill Area", made->object());
    place(fillArea, {0, 0.5f}, {1, 0.5f}, {10, -3}, {-10, 3});
    const auto fill = image("Fill", fillArea, "Background", accent);
    fill->setPixelsPerUnitMultiplier(3);
    // The fill area starts at 10, so 7 further left is 3, where the groove begins.
    stretch(fill->object(), {-7, 0});
    const auto handleArea = part("Handle Slide Area", made->object());
    // The inset of 10 is half the handle's width of 20. On a slider 160 wide the area runs from 10
    // to 150, and a handle centred on either end just reaches the slider's edge.
    stretch(handleArea, {10, 0}, {-10, 0});
    const auto handle = image("Handle", handleArea, "Knob");
    handle->rect().setSizeDelta({20, 0});
    made->setTargetGraphic(handle);
    made->setFillRect(&fill->rect());
    made->setHandleRect(&handle->rect());
    return made;
}

Ref<ScrollBar> makeScrollBar(const Parent& parent) {
    const auto track = image("Scrollbar", parent, "Background", shade);
    track->rect().setSizeDelta({160, 12});
    const auto made = track->object()->add<ScrollBar>();
    const auto area = part("Sliding Area", made->object());
    stretch(area);
    const auto handle = image("Handle", area, "Background", {0.6f, 0.63f, 0.69f, 1});
    made->setTargetGraphic(handle);
    made->setHandleRect(&handle->rect());
    for (const auto& each : {track, handle}) each->setPixelsPerUnitMultiplier(1.5f);
    return made;
}

Ref<ScrollView> makeScrollView(const Parent& parent) {
    const auto frame = image("Scroll View", parent, "Background");
    frame->rect().setSizeDelta({200, 200});
    const auto made = frame->object()->add<ScrollView>();
    const auto viewport = part("Viewport", made->object());
    stretch(viewport);
    // Cuts off whatever part of the content lies outside the viewport.
    viewport->add<RectMask>();
    const auto content = part("Content", viewport);
    // Anchored along the viewport's upper edge, the content takes over its width. With the pivot
    // at the top, the height of 300 extends downwards, 100 beyond a viewport of 200.
    RectTransform& rect = place(content, {0, 1}, {1, 1});
    rect.setPivot({0, 1});
    rect.setSizeDelta({0, 300});
    made->viewport = viewport->component<RectTransform>();
    made->content = &rect;

    constexpr float width = 8, gap = 3;
    // Their size from makeScrollBar() is replaced by the offsets below.
    const auto across = makeScrollBar(made->object()), upright = makeScrollBar(made->object());
    across->object()->name = "Scrollbar Horizontal";
    // In a view of 200 by 200 this bar spans 3 to 186 across and 3 to 11 up. The upright one spans
    // 189 to 197 across and 14 to 197 up, so they leave the corner free and never overlap.
    place(across->object(), {0, 0}, {1, 0}, {gap, gap}, {-width - 2 * gap, width + gap});
    upright->object()->name = "Scrollbar Vertical";
    upright->setDirection(Direction::bottomToTop);
    place(upright->object(), {1, 0}, {1, 1}, {-width - gap, width + 2 * gap}, {-gap, -gap});
    made->setBar(Axis::horizontal, across);
    made->setBar(Axis::vertical, upright);
    for (const Axis axis : {Axis::horizontal, Axis::vertical})
        made->setBarVisibility(axis, BarVisibility::autoHideAndExpandViewport);
    made->horizontalSpacing = made->verticalSpacing = 2 * gap;
    return made;
}

Ref<Dropdown> makeDropdown(const Parent& parent) {
    const auto made = control<Dropdown>(image("Dropdown", parent, "UISprite"), {160, 30});
    const auto caption = text("Label", made->object(), "", TextAnchor::middleLeft);
    // The 28 units on the right keep the caption clear of the arrow, which starts 25 from that
    // edge.
    stretch(caption->object(), {10, 2}, {-28, -2});
    const auto arrow = image("Arrow", made->object(), "DropdownArrow", ink);
    place(arrow->object(), {1, 0.5f}, {1, 0.5f}, {-25, -8}, {-9, 8});

    const auto list = makeScrollView(made->object());
    list->object()->name = "Template";
    list->object()->component<Image>()->setSprite(loadAsset<Sprite>("Textures/builtin_images/UISprite"));
    // The list moves only up and down, so the bar across is destroyed.
    list->horizontal = false;
    list->movement = ScrollMovement::clamped;
    destroy(list->bar(Axis::horizontal)->object());
    list->rect().setPivot({0.5f, 1});
    // Hangs from the lower edge of the dropdown with a gap of 2: from -2 down to -152, which makes
    // it 150 high and as wide as the dropdown.
    place(list->object(), {0, 0}, {1, 0}, {0, -152}, {0, -2});
    constexpr float height = 28, margin = 8;
    // One item of 28 and a margin of 8 make 36. The item is centred in that, which leaves 4 above
    // and 4 below.
    list->content->setSizeDelta({0, height + margin});
    const auto item = part("Item", list->content->object())->add<Toggle>();
    place(item->object(), {0, 0.5f}, {1, 0.5f}, {4, -height / 2}, {-4, height / 2});
    const auto ground = image("Item Background", item->object(), "Background");
    stretch(ground->object());
    const auto check = image("Item Checkmark", item->object(), "Checkmark", accent);
    // The mark is 14 by 14 and ends at 19; the label follows at 25.
    place(check->object(), {0, 0.5f}, {0, 0.5f}, {5, -7}, {19, 7});
    const auto label = text("Item Label", item->object(), "Option", TextAnchor::middleLeft);
    stretch(label->object(), {25, 1}, {-4, -1});
    item->setTargetGraphic(ground);
    item->setGraphic(check);
    // The list serves as a template only, so it is hidden once its parts are complete.
    list->object()->setActive(false);

    made->set(&DropdownParts::captionText, caption);
    made->set(&DropdownParts::listTemplate, &list->rect());
    made->set(&DropdownParts::itemText, label);
    // Comes after the caption and the item's label have been handed over.
    made->setOptions({{"Option A", {}}, {"Option B", {}}, {"Option C", {}}});
    return made;
}

Ref<InputField> makeInputField(const Parent& parent) {
    const auto made = control<InputField>(image("InputField", parent, "InputFieldBackground"), {160, 30});
    const auto placeholder = text("Placeholder", made->object(), "Enter text...", TextAnchor::middleLeft);
    placeholder->set(&TextSettings::style, FontStyle::italic);
    // The ink of other texts at half opacity, to tell the hint from what was typed.
    placeholder->setColor({ink.r, ink.g, ink.b, 0.5f});
    const auto content = text("Text", made->object(), "", TextAnchor::middleLeft);
    // Otherwise typed tags such as <b> would be taken as markup instead of being shown.
    content->set(&TextSettings::markup, false);
    // Equal insets let typed text begin exactly where the placeholder stood.
    for (const auto& each : {placeholder, content}) stretch(each->object(), {10, 4}, {-10, -4});
    made->textPart = content;
    made->placeholder = placeholder;
    return made;
}

} // namespace stage
