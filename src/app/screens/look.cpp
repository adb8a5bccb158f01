/*
 * The building blocks from which the app's screens are put together in code. addScreen registers a
 * template whose root a callback then fills, mostly with cards, rows, labels and buttons from
 * here. Nearly everything visible starts as a part, which takes its layer from its parent, and
 * gets its look and layout components on top. Sizes are settled by layout groups: a card has a
 * fixed width and grows with its content, while texts shrink or are cut where their height is
 * limited.
 */
#include "app/screens/look.h"
#include "app/shell/ui_track.h"
#include "audio/ui/ui_button_sfx.h"
#include "audio/ui/ui_enable_panel_sfx.h"
#include "stage/effects/animator.h"
#include "stage/scene/layers.h"
#include "stage/scene/resources.h"
#include "stage/ui/canvas_group.h"
#include "stage/ui/fitters.h"
#include "stage/ui/layout_group.h"
#include "stage/ui/safe_padding.h"
#include "ui/small_scripts.h"

namespace app::look {

using namespace stage;

// Only registers the screen; the root is made and build called inside the callback. The root is
// named after the last piece of the path: "Prefabs/InitFlow" gives "InitFlow", and a path without
// a slash is used whole, because npos + 1 is 0.
void addScreen(const std::string& path, void (*build)(const Ref<SceneObject>& root)) {
    addAsset(typeid(Template), path, [path, build] {
        const auto root = newTemplate(path.substr(path.rfind('/') + 1));
        // Has to be set before build runs, as each part copies its parent's layer when it is made.
        // A negative number, for a layer that isn't found, becomes 0.
        root->layer = std::max(0, layerNumber("UI"));
        root->add<RectTransform>()->stretch();
        root->add<UiPageTrack>()->name = root->name; // those of its copies say that they are copies
        build(root.get());
        return std::make_shared<Template>(root);
    });
}

Ref<SceneObject> part(const char* name, const Parent& parent) {
    const auto object = newObject(name, parent);
    object->layer = parent->layer;
    object->add<RectTransform>()->setAnchoredPosition({});
    return object;
}

Ref<SceneObject> filling(const char* name, const Parent& parent) {
    const auto object = part(name, parent);
    object->component<RectTransform>()->stretch();
    return object;
}

Ref<SceneObject> safe(const Parent& parent) {
    const auto object = filling("Safe", parent);
    object->add<SafePadding>();
    return object;
}

void place(RectTransform& rect, Vector2 lower, Vector2 fromLower, Vector2 upper, Vector2 fromUpper) {
    // The anchors go first, because the offsets are distances from them.
    rect.setAnchorMin(lower);
    rect.setAnchorMax(upper);
    rect.setOffsetMin(fromLower);
    rect.setOffsetMax(fromUpper);
}

Ref<Image> plate(const char* name, const Parent& parent, const Color& color, float radius) {
    return fillPlate(part(name, parent), color, radius);
}
Ref<Image> fillPlate(const Ref<SceneObject>& object, const Color& color, float radius) {
    constexpr float spriteRadius = 44;
    // need instead of add, so that an object which already has an image keeps that one.
    const auto image = object->need<Image>();
    image->setSprite(loadAsset<Sprite>("Textures/Ui/Plate"));
    image->setType(ImageType::sliced);
    // The sprite's corners have a radius of 44, and a larger multiplier draws them smaller: a
    // button's radius of 22 gives 2, which halves them. The radius must not be 0.
    image->setPixelsPerUnitMultiplier(spriteRadius / radius);
    image->setColor(color);
    object->need<ui::ProtectUIPenetrate>();
    return image;
}

Ref<Image> picture(const char* name, const Parent& parent, float side) {
    const auto image = part(name, parent)->add<Image>();
    image->setPreserveAspect(true);
    // The size is given twice: the rect's counts where the parent has no layout group, the
    // element's within one. There the minimum equals the preferred size, so a crowded row can't
    // squeeze the picture.
    image->rect().setSizeDelta({side, side});
    const auto element = image->object()->add<LayoutElement>();
    for (const auto size : {&LayoutElementValues::minWidth, &LayoutElementValues::preferredWidth,
                            &LayoutElementValues::minHeight, &LayoutElementValues::preferredHeight})
        element->set(size, side);
    return image;
}

Ref<Image> coin(const Parent& parent, float side) {
    const auto image = picture("Coin", parent, side);
    image->setSprite(loadAsset<Sprite>("Textures/Ui/Circle"));
    image->setColor({1, 0.76f, 0.2f, 1});
    image->setRaycastTarget(false);
    return image;
}

Ref<Text> label(const char* name, const Parent& parent, int size, Weight weight, const Color& color,
                TextAnchor anchor) {
    const auto text = part(name, parent)->add<Text>();
    const char* font = weight == Weight::semiBold ? "Font/Poppins-SemiBold" : "Font/Poppins-Regular";
    // Markup is off, so tags in a name or message appear as plain characters. The text may
    // overflow downwards until shrinkToFit changes that.
    text->setSettings({.font = loadAsset<Font>(font),
                       .size = size,
                       .anchor = anchor,
                       .vertical = VerticalWrap::overflow,
                       .lineSpacing = 1.1f,
                       .markup = false});
    text->setColor(color);
    // Lets clicks through to the button that a label lies on.
    text->setRaycastTarget(false);
    return text;
}

namespace {

// Makes a layout give a text the height it wants, but no more than the limit: at 110, a text that
// wants 80 gets 80 and one that wants 200 gets 110. The width is left to the other layout parts.
// It needs a Text on the same object.
class HeightLimit : public UiComponent, public LayoutPart {
public:
    float height = 0;

    LayoutPart* layoutPart() override { return this; }
    int layoutPriority() const override { return 1; } // above the text's own
    LayoutWish layoutWish(Axis axis) override {
        if (axis == Axis::horizontal) return {};
        return {.preferred = std::min(height, object()->component<Text>()->preferredHeight())};
    }

private:
    DESCRIBE(HeightLimit, height)
};

} // namespace

// The size the text has now becomes the largest one, so set that before the call; a later change
// doesn't raise the limit. Truncating replaces the overflow from label, which would leave no
// height to fit into.
void shrinkToFit(const Ref<Text>& text, int smallest) {
    text->set(&TextSettings::vertical, VerticalWrap::truncate);
    text->set(&TextSettings::bestFit, true);
    text->set(&TextSettings::minSize, smallest);
    text->set(&TextSettings::maxSize, text->settings().size);
}

void limitHeight(const Ref<Text>& text, float height) {
    shrinkToFit(text, 18);
    text->object()->add<HeightLimit>()->height = height;
}

Ref<Text> message(const Parent& card) {
    const auto text = label("Message", card, 32);
    limitHeight(text, messageHeight);
    return text;
}

Ref<Button> pressable(const Ref<SceneObject>& object) {
    object->add<audio::UIButtonSFX_VORKO>();
    object->add<UiButtonTrack>();
    // Plates bring this script along already, but the picture under a close button doesn't, hence
    // need.
    object->need<ui::ProtectUIPenetrate>();
    return object->add<Button>();
}

Ref<Button> button(const char* name, const Parent& parent, Emphasis emphasis) {
    constexpr float height = 88;
    const bool high = emphasis == Emphasis::high;
    const auto ground = plate(name, parent, high ? accent : quiet, height / 4);
    const auto button = pressable(ground->object());
    button->setTargetGraphic(ground);
    const auto element = button->object()->add<LayoutElement>();
    element->set(&LayoutElementValues::minHeight, height);
    element->set(&LayoutElementValues::preferredHeight, height);
    element->set(&LayoutElementValues::preferredWidth, 0); // buttons side by side are equally wide
    const auto text = label("Text", button->object(), 30, Weight::semiBold, high ? paper : ink);
    text->rect().stretch();
    text->rect().setOffsetMin({16, 4});
    text->rect().setOffsetMax({-16, -4});
    shrinkToFit(text, 18);
    return button;
}

Ref<Text> labelOf(const Ref<Button>& button) { return button->object()->componentBelow<Text>(true); }

Ref<Image> addIcon(const Ref<Button>& button, const char* sprite) {
    constexpr float side = 40, distance = 24;
    // The icon copies the label's color as it is at this moment and doesn't follow later changes.
    const auto text = labelOf(button);
    const auto icon = part("Icon", button->object())->add<Image>();
    icon->setSprite(loadAsset<Sprite>(sprite));
    icon->setColor(text->color());
    icon->setRaycastTarget(false);
    // Fixed to the middle of the left edge: the icon lies from 24 to 64 across and from -20 to 20
    // in height. The label's left inset then grows from 16 to 76, which leaves 12 between them.
    place(icon->rect(), {0, 0.5f}, {distance, -side / 2}, {0, 0.5f}, {distance + side, side / 2});
    text->rect().setOffsetMin({distance + side + 12, 4});
    return icon;
}

Ref<Button> iconButton(const char* name, const Parent& parent, const char* sprite, float side) {
    const auto ground = plate(name, parent, quiet, side / 4);
    const auto element = ground->object()->add<LayoutElement>();
    element->set(&LayoutElementValues::preferredWidth, side);
    element->set(&LayoutElementValues::preferredHeight, side);
    const auto icon = picture("Icon", ground->object(), side / 2);
    icon->setSprite(loadAsset<Sprite>(sprite));
    icon->setColor(quietInk);
    icon->setRaycastTarget(false);
    const auto button = pressable(ground->object());
    button->setTargetGraphic(ground);
    return button;
}

Ref<Button> closeButton(const Parent& parent, const Color& color) {
    const auto button = pressable(picture("Close", parent, 56)->object());
    button->object()->component<Image>()->setColor({color.r, color.g, color.b, 0.12f});
    button->object()->component<Image>()->setSprite(loadAsset<Sprite>("Textures/Ui/Circle"));
    // Two thin bars, turned by 45 degrees either way, make the cross. They ignore clicks, so the
    // circle beneath gets them.
    for (const float angle : {45.0f, -45.0f}) {
        const auto bar = part("Bar", button->object())->add<Image>();
        bar->setColor(color);
        bar->setRaycastTarget(false);
        bar->rect().setSizeDelta({26, 4});
        bar->object()->setLocalRotation(Quaternion::euler({0, 0, angle}));
    }
    return button;
}

// Wishing for no width but all that is spare makes the text fill what its neighbours leave. In a
// row 600 wide, a close button of 56 and a spacing of 20 leave it 524. Long text therefore wraps
// or shrinks instead of pushing the button out.
void takeRest(const Ref<Text>& text) {
    const auto element = text->object()->add<LayoutElement>();
    element->set(&LayoutElementValues::preferredWidth, 0);
    element->set(&LayoutElementValues::flexibleWidth, 1);
}

// Lines up the children and lets the object's height follow them; the width remains the caller's
// business.
template <class Layout> Ref<Layout> arrange(const Ref<SceneObject>& object, int padding, float spacing) {
    const auto layout = object->add<Layout>();
    layout->setPadding({padding, padding, padding, padding});
    layout->setChildAlignment(TextAnchor::middleCenter);
    layout->set(&LineLayoutValues::spacing, spacing);
    layout->set(&LineLayoutValues::childForceExpandHeight, false);
    object->add<SizeFitter>()->setVertical(FitMode::preferred);
    return layout;
}
// The template's body is only in this file, so other files can link just the layouts instantiated
// here. Another layout type needs its own line.
template Ref<VerticalLayout> arrange(const Ref<SceneObject>&, int, float);
template Ref<HorizontalLayout> arrange(const Ref<SceneObject>&, int, float);

Ref<SceneObject> card(const Parent& parent, float width) {
    const auto card = plate("Card", parent, paper, 32);
    // The height is 0 because the fitter that arrange adds will set it. With a padding of 40 on
    // both sides, a card 680 wide has 600 for its content.
    card->rect().setSizeDelta({width, 0});
    arrange<VerticalLayout>(card->object(), 40, 36);
    return card->object();
}
void addVeil(const Ref<SceneObject>& object) {
    object->add<Image>()->setColor(veil);
    object->add<ui::ProtectUIPenetrate>();
}
Ref<SceneObject> dialogCard(const Ref<SceneObject>& root, float width) {
    addVeil(root);
    root->add<audio::UIEnablePanelSFX>();
    return card(root, width);
}

Ref<SceneObject> buttonRow(const Ref<SceneObject>& card) {
    const auto row = part("Buttons", card);
    // Unlike row, this leaves the layout's expanding at its default, so that the buttons share the
    // full width.
    row->add<HorizontalLayout>()->set(&LineLayoutValues::spacing, 20);
    return row;
}
Ref<SceneObject> row(const char* name, const Parent& parent) {
    const auto row = part(name, parent);
    const auto layout = row->add<HorizontalLayout>();
    layout->setChildAlignment(TextAnchor::middleCenter);
    layout->set(&LineLayoutValues::spacing, 20);
    layout->set(&LineLayoutValues::childForceExpandWidth, false);
    layout->set(&LineLayoutValues::childForceExpandHeight, false);
    return row;
}
Header header(const Ref<SceneObject>& card) {
    const auto line = row("Header", card);
    // Braced initializers run in order, so the title joins the row first and stands to the left of
    // the close button.
    const Header header{.title = label("Title", line, 36, Weight::semiBold, ink, TextAnchor::middleLeft),
                        .close = closeButton(line, ink)};
    takeRest(header.title);
    limitHeight(header.title, 110); // two lines
    return header;
}

// Needs a root whose card is a direct find by the name "Card"; without one, only the transparency
// changes. Halfway through FadeIn, at 0.075 seconds, way is 0.5, which gives an alpha of 0.5 and a
// scale of 0.97. FadeOut runs the same way backwards.
void addFading(const Ref<SceneObject>& root) {
    constexpr float seconds = 0.15f;
    root->add<CanvasGroup>();
    const auto show = [](SceneObject& object, float way) {
        object.component<CanvasGroup>()->setAlpha(way);
        if (const auto card = object.find("Card")) card->setLocalScale(Vector3::one * lerp(0.94f, 1, way));
    };
    root->add<Animator>()->states = {
        {.name = "FadeIn",
         .length = seconds,
         .pose = [=](SceneObject& object, float time) { show(object, time / seconds); }},
        {.name = "FadeOut",
         .length = seconds,
         .pose = [=](SceneObject& object, float time) { show(object, 1 - time / seconds); },
         .calls = {{.time = seconds, .operation = "OnHideAnimationFinish"}}},
    };
}

} // namespace app::look
