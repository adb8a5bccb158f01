/*
 * Builds the screens' interactive controls: text field, dropdown, switch, row of segments,
 * progress bar and spinner. The standard controls pass through `asField`, which gives them their
 * ground and layout wishes, and then get their lettering from `setLetters`; the others are put
 * together from plates, parts and pictures. Motion has three sources: two small scripts that
 * follow the platform's clock, a tween that slides the indicator of the segments, and
 * `moveStripes`, which the owner of a progress bar has to call in each frame.
 */
#include "app/screens/look.h"
#include "audio/ui/ui_button_sfx.h"
#include "stage/device/platform.h"
#include "stage/scene/resources.h"
#include "stage/scene/tween.h"
#include "stage/ui/mask.h"
#include "stage/ui/soft_mask.h"

namespace app::look {

using namespace stage;

namespace {

class SwitchKnob : public Script {
public:
    Ref<Toggle> m_switch;

    void onEnable() override { move(1); }
    // Covers a share of the remaining way, so the knob slows down towards its goal. A delta of
    // 0.02 gives 0.32 of it; the limit of 1 keeps a long frame from carrying the knob past the
    // goal.
    void onUpdate() override { move(std::min(platform().clock.delta * 16, 1.0f)); }

private:
    void move(float share) const {
        // The switch is 96 wide and the knob 44, so a shift of 20 leaves a rim of 6 at the side,
        // the same as above and below.
        constexpr float way = 20; // to each side
        const auto rect = object()->component<RectTransform>();
        const float goal = m_switch->isOn() ? way : -way;
        rect->setAnchoredPosition({lerp(rect->anchoredPosition().x, goal, share), 0});
    }

    DESCRIBE(SwitchKnob, m_switch)
};

class Turning : public Script {
public:
    void onUpdate() override {
        constexpr double turnsInASecond = 0.8;
        const double turns = platform().clock.time * turnsInASecond;
        // Whole turns are dropped while the number is still a double, so the angle stays smooth
        // however long the clock has run. At time 2 there are 1.6 turns, which leaves 0.6 and thus
        // -216 degrees.
        object()->setLocalRotation(Quaternion::euler({0, 0, -360 * float(turns - std::floor(turns))}));
    }

private:
    DESCRIBE(Turning)
};

void setPreferred(const Ref<SceneObject>& object, Vector2 size) {
    const auto element = object->add<LayoutElement>();
    element->set(&LayoutElementValues::preferredWidth, size.x);
    element->set(&LayoutElementValues::preferredHeight, size.y);
}

// Of the standard controls, which have small ones.
void setLetters(const Ref<Text>& text, const Color& color, float left = 20, float right = 20) {
    text->set(&TextSettings::font, loadAsset<Font>("Font/Poppins-Regular"));
    text->set(&TextSettings::size, 28);
    text->setColor(color);
    // The anchors span the whole parent, so the offsets act as margins: 4 above and below, and the
    // given ones at the sides.
    place(text->rect(), {}, {left, 4}, {1, 1}, {-right, -4});
}

template <class Control> Ref<Control> asField(const Ref<Control>& control, const char* name) {
    const auto& object = control->object();
    object->name = name;
    fillPlate(object, quiet, 18);
    setPreferred(object, {0, 72});
    // Works on the element that `setPreferred` has just added, so it has to follow that call. A
    // preferred width of 0 with a flexible one of 1 makes the field live on the room that is left
    // in its row.
    object->template component<LayoutElement>()->set(&LayoutElementValues::flexibleWidth, 1);
    return control;
}

} // namespace

Ref<InputField> inputField(const char* name, const Parent& parent) {
    const auto field = asField(makeInputField(parent), name);
    setLetters(field->textPart, ink);
    const auto placeholder = field->placeholder->object()->component<Text>();
    // Removes the standard text, so a field whose owner sets no placeholder shows none.
    placeholder->setText("");
    placeholder->set(&TextSettings::style, FontStyle::normal);
    setLetters(placeholder, quietInk);
    field->caretWidth = 3;
    field->customCaretColor = true;
    field->caretColor = accent;
    return field;
}

Ref<Dropdown> dropdown(const char* name, const Parent& parent) {
    constexpr float rowHeight = 64, margin = 16;
    constexpr Color ground{0.85f, 0.88f, 0.93f, 1}; // of the list, which lies over cards and fields
    const auto dropdown = asField(makeDropdown(parent), name);
    const auto& object = dropdown->object();
    // The right margin of 64 keeps the caption clear of the arrow, which takes the strip from 52
    // to 24 units before the right edge.
    setLetters(dropdown->parts().captionText, ink, 20, 64);
    place(*object->find("Arrow")->component<RectTransform>(), {1, 0.5f}, {-52, -14}, {1, 0.5f}, {-24, 14});

    const auto list = dropdown->parts().listTemplate->object();
    fillPlate(list, ground, 18);
    // Hangs from the lower edge of the field, from 4 to 352 units below it, which makes the list
    // template 348 high.
    place(*list->component<RectTransform>(), {}, {0, -5.5f * rowHeight}, {1, 0}, {0, -4});
    const auto& content = list->component<ScrollView>()->content;
    content->setSizeDelta({0, rowHeight + margin});
    const auto row = content->object()->find("Item");
    row->component<RectTransform>()->setSizeDelta({-margin, rowHeight});
    fillPlate(row->find("Item Background"), ground, 14);
    // Starts at 56 because the checkmark takes the strip from 16 to 44.
    setLetters(dropdown->parts().itemText, ink, 56, 12);
    for (const auto& text : {dropdown->parts().captionText, dropdown->parts().itemText}) shrinkToFit(text, 18);
    place(*row->find("Item Checkmark")->component<RectTransform>(), {0, 0.5f}, {16, -14}, {0, 0.5f}, {44, 14});
    return dropdown;
}

Ref<Toggle> switchButton(const char* name, const Parent& parent) {
    constexpr Vector2 size{96, 56};
    const auto ground = plate(name, parent, {0.8f, 0.82f, 0.86f, 1}, size.y / 2);
    const auto object = ground->object();
    setPreferred(object, size);
    const auto on = plate("On", object, accent, size.y / 2);
    on->rect().stretch();
    // Lets touches through to the ground, which carries the toggle; the knob does the same.
    on->setRaycastTarget(false);
    const auto toggle = object->add<Toggle>();
    toggle->setGraphic(on);
    object->add<audio::UIButtonSFX_VORKO>();
    const auto knob = picture("Knob", object, size.y - 12);
    knob->setSprite(loadAsset<Sprite>("Textures/Ui/Circle"));
    knob->setRaycastTarget(false);
    // The knob reads the toggle in each frame, so it also slides when code changes the state.
    knob->object()->add<SwitchKnob>()->m_switch = toggle;
    return toggle;
}

Segments segments(const char* name, const Parent& parent, float width, int count) {
    constexpr float height = 80, rim = 5;
    const auto ground = plate(name, parent, quiet, 22)->object();
    ground->component<RectTransform>()->setSizeDelta({width, height});
    setPreferred(ground, {width, height});
    // Spans a rectangle from one segment border to another by anchors alone, so it follows the
    // width of the ground. With 4 segments, 1 to 2 becomes 0.25 to 0.5.
    const auto between = [count](RectTransform& rect, float from, float to) {
        rect.setAnchorMin({from / float(count), 0});
        rect.setAnchorMax({to / float(count), 1});
    };
    for (int i = 1; i < count; ++i) {
        const auto line = part("Separator", ground)->add<Image>();
        line->setColor({0, 0, 0, 0.08f});
        between(line->rect(), float(i), float(i));
        line->rect().setSizeDelta({2, -height / 2});
    }
    // Made after the lines and before the buttons, so that it covers the former and lies beneath
    // the texts.
    const auto indicator = plate("Indicator", ground, accent, 18);
    // One segment wide and centred for even counts too: 3 segments give 1 to 2, and 4 give 1.5 to
    // 2.5. `choose` relies on this, as it counts its shift from the middle.
    between(indicator->rect(), float(count - 1) / 2, float(count + 1) / 2);
    indicator->rect().setSizeDelta({-rim, -2 * rim});

    Segments segments{.buttons = {}, .indicator = &indicator->rect()};
    for (int i = 0; i < count; ++i) {
        const auto button = part("Button", ground);
        between(*button->component<RectTransform>(), float(i), float(i + 1));
        button->component<RectTransform>()->setSizeDelta({});
        const auto text = label("Text", button, 28, Weight::semiBold);
        text->rect().stretch();
        // The button gets no image here, so the text stretched over it has to feel the finger.
        text->setRaycastTarget(true);
        segments.buttons.push_back(pressable(button));
    }
    return segments;
}

// Turns the index into steps from the middle: the first of 4 buttons is -1.5 steps away, which on
// a ground 600 wide is -225 units. The width is read at the time of the call. A given index must
// be below the number of buttons. The chosen text gets the selected colour even if its button is
// disabled.
void Segments::choose(std::optional<std::size_t> chosen) const {
    const float all = indicator->object()->parent()->component<RectTransform>()->size().x;
    const float steps = chosen ? float(*chosen) - float(buttons.size() - 1) / 2 : 0;
    tweenPosition(indicator->object(), {steps * all / float(buttons.size()), 0, 0}, 0.5, Snap::toWholeUnits);
    for (std::size_t i = 0; chosen && i < buttons.size(); ++i)
        labelOf(buttons[i])
            ->setColor(i == *chosen                 ? colorSelected
                       : buttons[i]->interactable() ? colorNormal
                                                    : colorDisabled);
}

ProgressBar progressBar(const Parent& parent, float height) {
    ProgressBar bar;
    bar.ground = plate("Bar", parent, {1, 1, 1, 0.1f}, height / 2);
    const auto shape = filling("Shape", bar.ground->object());
    fillPlate(shape, paper, height / 2)->setEnabled(false);
    shape->add<SoftMask>();
    bar.fill = part("Fill", shape)->add<Image>();
    bar.fill->setColor(accent);
    // Cuts the stripes off at the end of the filled part, and at its left edge, beyond which
    // `moveStripes` pulls them.
    bar.fill->object()->add<RectMask>();
    bar.stripes = filling("Stripes", bar.fill->object())->add<Image>();
    bar.stripes->setSprite(loadAsset<Sprite>("Textures/Ui/Stripes"));
    bar.stripes->setType(ImageType::tiled);
    bar.stripes->setColor({1, 1, 1, 0.2f});
    bar.slider = bar.ground->object()->add<Slider>();
    // The slider only displays a value here; the player cannot drag it.
    bar.slider->setInteractable(false);
    bar.slider->setFillRect(&bar.fill->rect());
    return bar;
}

Ref<Image> spinner(const char* name, const Parent& parent, float side) {
    const auto ring = picture(name, parent, side);
    ring->setSprite(loadAsset<Sprite>("Textures/Ui/Ring"));
    ring->setColor(accent);
    ring->setType(ImageType::filled);
    ring->setFillMethod(FillMethod::radial360);
    // The gap in the ring is what makes its turning visible.
    ring->setFillAmount(0.7f);
    ring->object()->add<Turning>();
    return ring;
}

// Derives the offset from the frame number instead of adding it up, so no state is kept between
// calls. With 3 units a frame, frame 500 gives 1500 % 1000, so the left edge lies 500 units
// outside. The offset starts again at 0 after 1000 units, which keeps the rectangle from growing
// without end.
void moveStripes(const Ref<Image>& stripes, float unitsInAFrame) {
    constexpr int way = 1000;
    const auto offset = std::int64_t(unitsInAFrame * double(platform().clock.frame)) % way;
    stripes->rect().setOffsetMin({-float(offset), 0});
}

} // namespace app::look
