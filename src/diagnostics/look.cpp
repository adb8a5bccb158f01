#include "diagnostics/look.h"
#include "stage/scene/layers.h"
#include "stage/scene/resources.h"
#include "stage/ui/canvas_scaler.h"
#include "stage/ui/fitters.h"
#include "stage/ui/graphic_raycaster.h"
#include "ui/sandbox/ui_canvas_impl.h"
#include "ui/small_scripts.h"

namespace diagnostics::look {

using namespace stage;

namespace {

constexpr int order = ui::UiCanvasImpl::Top + 100;

// The standard controls are made for light ground.
template <class Control> Ref<Control> darkened(const Ref<Control>& control, const char* name) {
    const auto object = control->object();
    object->name = name;
    for (const auto& text : object->template componentsBelow<Text>(true)) {
        text->set(&TextSettings::font, loadAsset<Font>("Font/Poppins-Regular"));
        text->set(&TextSettings::size, letters);
        text->setColor(ink);
    }
    wish(object, -1, controlHeight);
    return control;
}

// Into the room that it has.
void shrinkToFit(const Ref<Text>& text) {
    text->set(&TextSettings::vertical, VerticalWrap::truncate);
    text->set(&TextSettings::bestFit, true);
    text->set(&TextSettings::minSize, 8);
    text->set(&TextSettings::maxSize, letters);
}

void color(const Ref<SceneObject>& object, const char* path, const Color& color) {
    if (const auto part = *path ? object->find(path) : object) part->component<Image>()->setColor(color);
}

} // namespace

void addWindow(const std::string& path, void (*build)(const Ref<SceneObject>& root)) {
    addAsset(typeid(Template), path, [path, build] {
        const auto root = newTemplate(path.substr(path.rfind('/') + 1));
        root->layer = std::max(0, layerNumber("UI"));
        root->add<Canvas>()->setSortingOrder(order);
        const auto scaler = root->add<CanvasScaler>();
        scaler->set(&CanvasScalerValues::mode, ScaleMode::screenSize);
        scaler->set(&CanvasScalerValues::referenceResolution, {720, 720});
        scaler->set(&CanvasScalerValues::screenMatch, ScreenMatch::expand);
        root->add<GraphicRaycaster>();
        build(root.get());
        return std::make_shared<Template>(root);
    });
}

Ref<Image> panel(const char* name, const Parent& parent) {
    return app::look::plate(name, parent, glass, 14);
}

Ref<SceneObject> column(const Ref<SceneObject>& object, int padding, float spacing) {
    const auto layout = object->add<VerticalLayout>();
    layout->setPadding({padding, padding, padding, padding});
    layout->set(&LineLayoutValues::spacing, spacing);
    layout->set(&LineLayoutValues::childForceExpandHeight, false);
    object->add<SizeFitter>()->setVertical(FitMode::preferred);
    return object;
}

Ref<SceneObject> row(const char* name, const Parent& parent, float spacing) {
    const auto row = part(name, parent);
    const auto layout = row->add<HorizontalLayout>();
    layout->setChildAlignment(TextAnchor::middleLeft);
    layout->set(&LineLayoutValues::spacing, spacing);
    layout->set(&LineLayoutValues::childForceExpandWidth, false);
    layout->set(&LineLayoutValues::childForceExpandHeight, false);
    return row;
}

void wish(const Ref<SceneObject>& object, float width, float height) {
    const auto element = object->need<LayoutElement>();
    for (const auto value : {&LayoutElementValues::minWidth, &LayoutElementValues::preferredWidth})
        element->set(value, width);
    for (const auto value : {&LayoutElementValues::minHeight, &LayoutElementValues::preferredHeight})
        element->set(value, height);
    element->set(&LayoutElementValues::flexibleWidth, width < 0 ? 1.0f : -1.0f);
}

Ref<Text> text(const char* name, const Parent& parent, const char* content, const Color& color, TextAnchor anchor) {
    const auto text = app::look::label(name, parent, letters, app::look::Weight::regular, color, anchor);
    text->set(&TextSettings::markup, true);
    text->setText(content);
    const auto element = text->object()->add<LayoutElement>();
    element->set(&LayoutElementValues::minHeight, lineHeight);
    element->set(&LayoutElementValues::flexibleWidth, 1);
    return text;
}

Ref<Text> title(const char* content, const Parent& parent) {
    const auto title = text("Title", parent, content);
    title->set(&TextSettings::font, loadAsset<Font>("Font/Poppins-SemiBold"));
    return title;
}

Ref<Text> figure(const char* caption, const Parent& parent) {
    const auto line = row(caption, parent);
    const auto name = text("Caption", line, caption, quietInk);
    name->object()->component<LayoutElement>()->set(&LayoutElementValues::flexibleWidth, 0);
    const auto value = text("Value", line, "", ink, TextAnchor::middleRight);
    wish(value->object(), -1, lineHeight);
    value->object()->component<LayoutElement>()->set(&LayoutElementValues::preferredWidth, 0);
    shrinkToFit(value);
    return value;
}

Ref<Button> button(const char* name, const Parent& parent, const char* label) {
    const auto button = darkened(makeButton(parent), name);
    color(button->object(), "", raised);
    const auto text = button->object()->componentBelow<Text>(true);
    text->setText(label);
    shrinkToFit(text);
    text->rect().setOffsetMin({6, 2});
    text->rect().setOffsetMax({-6, -2});
    return button;
}

Ref<Toggle> toggle(const char* name, const Parent& parent, const char* label) {
    const auto toggle = darkened(makeToggle(parent), name);
    color(toggle->object(), "Background", raised);
    color(toggle->object(), "Background/Checkmark", accent);
    toggle->object()->find("Label")->component<Text>()->setText(label);
    place(toggle->object()->find("Background")->component<RectTransform>().operator*(), {0, 0.5f}, {0, -13}, {0, 0.5f},
          {26, 13});
    toggle->object()->find("Label")->component<RectTransform>()->setOffsetMin({34, 0});
    wish(toggle->object(), -1, 34);
    toggle->setOn(false);
    return toggle;
}

Ref<Slider> slider(const char* name, const Parent& parent, float from, float to) {
    const auto slider = darkened(makeSlider(parent), name);
    color(slider->object(), "Background", raised);
    color(slider->object(), "Fill Area/Fill", accent);
    slider->handleRect()->setSizeDelta({26, -12});
    slider->setMaxValue(to);
    slider->setMinValue(from);
    return slider;
}

Ref<Dropdown> dropdown(const char* name, const Parent& parent) {
    const auto dropdown = darkened(makeDropdown(parent), name);
    const auto object = dropdown->object();
    color(object, "", raised);
    color(object, "Arrow", ink);
    color(object, "Template", {0.12f, 0.15f, 0.2f, 1});
    object->find("Template")->add<ui::ProtectUIPenetrate>(); // it hangs out of its panel
    const auto list = object->find("Template")->component<ScrollView>();
    const auto item = list->content->object()->find("Item");
    color(item, "Item Background", {0.12f, 0.15f, 0.2f, 1});
    color(item, "Item Checkmark", accent);
    list->rect().setSizeDelta({0, 300});
    list->content->setSizeDelta({0, controlHeight + 8});
    item->component<RectTransform>()->setSizeDelta({-8, controlHeight});
    return dropdown;
}

Ref<InputField> inputField(const char* name, const Parent& parent, const char* placeholder) {
    const auto field = darkened(makeInputField(parent), name);
    color(field->object(), "", raised);
    const auto hint = field->placeholder.as<Text>();
    hint->setText(placeholder);
    hint->setColor(quietInk);
    field->customCaretColor = true;
    field->caretColor = accent;
    return field;
}

Ref<ScrollView> list(const char* name, const Parent& parent, float spacing) {
    const auto list = makeScrollView(parent);
    list->object()->name = name;
    list->object()->component<Image>()->setColor({0, 0, 0, 0});
    list->horizontal = false;
    list->movement = ScrollMovement::clamped;
    destroy(list->bar(Axis::horizontal)->object());
    for (const auto& part : list->bar(Axis::vertical)->object()->componentsBelow<Image>(true))
        part->setColor(part->object()->name == "Handle" ? quietInk : Color{1, 1, 1, 0.06f});
    list->setBarVisibility(Axis::vertical, BarVisibility::autoHide); // columns stay where they are when it comes
    list->viewport->setOffsetMax({-14, 0});
    column(list->content->object(), 0, spacing);
    return list;
}

} // namespace diagnostics::look
