// What the player presses, drags and chooses.
#include "stage/ui/dropdown.h"
#include "stage/ui/slider.h"
#include "ui/vorko/binding.h"
#include "ui/vorko/button_ext.h"
#include "ui/vorko/engine_paced.h"
#include "ui/vorko/vorko_ui_joystick.h"

namespace ui {

using stage::Axis;

// Works on whatever control is there, a slider or a toggle for example, and makes none itself; an
// element without one is passed over. That is why it stands at the end of the list of bindings,
// after those that make the controls.
BINDING(VorkoUISelectableBinding, sVorkoUISelectableComponent, stage::Selectable) {
    target = Target::foundIfAny;
    SET(interactable, to.setInteractable(value));
    SET(transition, to.setTransition(value));
    SET(colors, to.setColors(value));
    SET(spriteState, to.setSprites(value));
    LINK(targetGraphic, to.setTargetGraphic(UIUtils::getComponent<stage::Graphic>(value)));
}

BINDING(VorkoUIButtonBinding, sVorkoUIButtonComponent, stage::Button) { TELL(clicked, from.invokeClickEvent()); }

BINDING(VorkoUIButtonExtBinding, sVorkoUIButtonExtComponent, ButtonExt) {
    SET(onLongWaitTime, to.onLongWaitTime = value);
    SET(onLongContinue, to.onLongContinue = value);
    SET(onDoubleClickTime, to.onDoubleClickTime = value);
    SET(needDownAndUpAnim, to.needDownAndUpAnim = value);
    // No name from the engine becomes an empty one.
    SET(customEventName, to.customEventName = value.value_or(""));
    // ButtonExt answers a click with onClick and not with `clicked`, so this is the event to
    // listen to.
    TELL(onClick, from.invokeOnClickEvent());
    TELL(onLongPress, from.invokeOnLongPressEvent());
    TELL(onDoubleClick, from.invokeOnDoubleClickEvent());
    TELL(onDown, from.invokeOnDownEvent());
    TELL(onUp, from.invokeOnUpEvent());
    TELL(onEnter, from.invokeOnEnterEvent());
    TELL(onExit, from.invokeOnExitEvent());

    // Nothing here uses them.
    From::mirel_set_showDirector = engine::Ignored();
    From::mirel_set_hideDirector = engine::Ignored();
    From::mirel_set_downDirector = engine::Ignored();
    From::mirel_set_upDirector = engine::Ignored();
}

BINDING(VorkoUIToggleBinding, sVorkoUIToggleComponent, stage::Toggle) {
    // When the element is first made, the group is not linked yet, since LINK waits for the
    // children; until then it has no say in this value.
    SET(isOn, to.setOn(value));
    SET(toggleTransition, to.setToggleTransition(value));
    // Added after isOn is set, so the first value is not told back to the engine as if the player
    // had chosen it.
    TELL(valueChanged, from.invokeValueChangedEvent(value));
    LINK(graphic, to.setGraphic(UIUtils::getComponent<stage::Graphic>(value)));
    LINK(group, to.setGroup(UIUtils::getComponent<stage::ToggleGroup>(value)));
}

BINDING(VorkoUIToggleGroupBinding, sVorkoUIToggleGroupComponent, stage::ToggleGroup) {
    SET(allowSwitchOff, to.setAllowSwitchOff(value));
}

BINDING(VorkoUISliderBinding, sVorkoUISliderComponent, stage::Slider) {
    SET(direction, to.setDirection(value));
    // Both ends of the range are in place before the value is set.
    SET(maxValue, to.setMaxValue(value));
    SET(minValue, to.setMinValue(value));
    SET(value, to.setValue(value));
    SET(wholeNumbers, to.setWholeNumbers(value));
    // Comes after `value`, so when the element is made this one has the final say in where the
    // slider stands.
    SET(normalizedValue, to.setNormalizedValue(value));
    // The slider may be gone by the time the event arrives; then nothing is told.
    TELL(valueChanged, if (to) from.invokeValueChangedEvent(value));
    LINK(fillRect, to.setFillRect(UIUtils::getComponent<stage::RectTransform>(value)));
    LINK(handleRect, to.setHandleRect(UIUtils::getComponent<stage::RectTransform>(value)));
}

BINDING(VorkoUIScrollBarBinding, sVorkoUIScrollBarComponent, stage::ScrollBar) {
    SET(direction, to.setDirection(value));
    SET(numberOfSteps, to.setNumberOfSteps(value));
    SET(size, to.setSize(value));
    SET(value, to.setValue(value));
    TELL(valueChanged, from.invokeValueChangedEvent(value));
    LINK(handleRect, to.setHandleRect(UIUtils::getComponent<stage::RectTransform>(value)));
}

BINDING(VorkoUIScrollRectBinding, sVorkoUIScrollRectComponent, VorkoUIScrollRect) {
    SET(decelerationRate, to.deceleration = value);
    SET(elasticity, to.elasticity = value);
    SET(horizontal, to.horizontal = value);
    SET(scrollSensitivity, to.sensitivity = value);
    SET(vertical, to.vertical = value);
    SET(inertia, to.inertia = value);
    SET(movementType, to.movement = value);
    TELL(valueChanged, from.invokeValueChangedEvent(value.x, value.y));
    LINK(viewport, to.viewport = UIUtils::getComponent<stage::RectTransform>(value));
    LINK(verticalScrollbar, to.setBar(Axis::vertical, UIUtils::getComponent<stage::ScrollBar>(value)));
    LINK(horizontalScrollbar, to.setBar(Axis::horizontal, UIUtils::getComponent<stage::ScrollBar>(value)));
    LINK(content, to.content = UIUtils::getComponent<stage::RectTransform>(value));

    // Without a bar they are not read.
    CHANGE(horizontalScrollbarSpacing, to.horizontalSpacing = value);
    CHANGE(horizontalScrollbarVisibility, to.setBarVisibility(Axis::horizontal, value));
    CHANGE(verticalScrollbarSpacing, if (to.content) to.verticalSpacing = value);
    CHANGE(verticalScrollbarVisibility, to.setBarVisibility(Axis::vertical, value));
    // Has to follow the LINK rows: they add to the same list of steps and set the bars that are
    // asked for here. A scroll view with just a vertical bar gets just the vertical spacing and
    // visibility.
    postCreate.push_back([](const From& from, To& to) {
        if (to.bar(Axis::horizontal)) {
            to.horizontalSpacing = from.__horizontalScrollbarSpacing();
            to.setBarVisibility(Axis::horizontal, shown(from.__horizontalScrollbarVisibility()));
        }
        if (to.bar(Axis::vertical)) {
            to.verticalSpacing = from.__verticalScrollbarSpacing();
            to.setBarVisibility(Axis::vertical, shown(from.__verticalScrollbarVisibility()));
        }
    });

    // Making the element does not read these two; they act when the engine changes one of them.
    CHANGE(horizontalNormalizedPosition, to.setPosition(Axis::horizontal, value));
    CHANGE(verticalNormalizedPosition, to.setPosition(Axis::vertical, value));
}

BINDING(VorkoUIVorkoJoystickBinding, sVorkoUIVorkoJoystickComponent, VorkoUIVariableJoystick) {
    // The settings arrive before background and handle are linked, so their setters cannot count
    // on the engine's rectangles.
    SET(joystickType, to.setType(value));
    SET(handleRange, to.setHandleRange(value));
    SET(deadZone, to.setDeadZone(value));
    SET(axisOptions, to.axisOptions = value);
    SET(snapX, to.snapX = value);
    SET(snapY, to.snapY = value);
    SET(moveThreshold, to.setMoveThreshold(value));
    TELL(m_OnPointerDown, from.invokePointerDownEvent());
    TELL(m_OnPointerUp, from.invokePointerUpEvent(value.x, value.y));
    TELL(m_OnDrag, from.invokeDragEvent(value.x, value.y));
    LINK(background, to.background = UIUtils::getComponent<stage::RectTransform>(value));
    LINK(handle, to.handle = UIUtils::getComponent<stage::RectTransform>(value));
}

namespace {

// As the engine has them, which may give up its own ones at any time. Pictures are made on the main thread.
struct Option {
    // A copy of its own, so it outlives the engine's string.
    std::string text;
    native::sVorkoUISprite image;
};
// Walks the engine's chain of options. With a count of 3 it takes the first as given and asks for
// the next one twice; with 0 it touches none and returns an empty list.
std::vector<Option> readOptions(engine::sVorkoUIOptionData option, int count) {
    std::vector<Option> options;
    for (int i = 0; i < count; ++i) {
        if (i) option = option.__next();
        options.push_back({option.__text().value_or(""), option.__image()});
    }
    return options;
}
struct OptionUtils {
    // Keeps the order, so an index means the same option on both sides.
    static std::vector<stage::DropdownOption> CreateOptions(const std::vector<Option>& options) {
        std::vector<stage::DropdownOption> created;
        for (const auto& [text, image] : options) created.push_back({text, VorkoUISpriteBinding::convert(image)});
        return created;
    }
};

} // namespace

#define PART(name, part, Kind) LINK(name, to.set(&stage::DropdownParts::part, UIUtils::getComponent<Kind>(value)))

BINDING(VorkoUIDropdownBinding, sVorkoUIDropdownComponent, stage::Dropdown) {
    // The options go in before `value` does, so that the index finds its option.
    create.push_back([](const From& from, To& to) {
        to.setOptions(OptionUtils::CreateOptions(readOptions(from.__options(), from.__options_count())));
    });
    // Written by hand, because a row takes one value and this change comes with two, the first
    // option and the count.
    From::mirel_set_options = [](int id, engine::sVorkoUIOptionData first, int count) {
        // The list is read here, during the engine's call, and moves into the lambda as a copy;
        // the pictures are made from it only when the dropdown is handed over.
        VorkoUIManager::getComponent<stage::Dropdown>(id, [options = readOptions(first, count)](stage::Dropdown& to) {
            to.setOptions(OptionUtils::CreateOptions(options));
        });
    };
    SET(value, to.setValue(value));
    TELL(valueChanged, from.invokeValueChangedEvent(value));
    SET(alphaFadeSpeed, to.alphaFadeSpeed = value);
    PART(captionImage, captionImage, stage::Image);
    PART(captionText, captionText, stage::Text);
    PART(itemImage, itemImage, stage::Image);
    PART(itemText, itemText, stage::Text);
    // `template` is a keyword, but the macros only paste it into longer names such as
    // mirel_set_template. The member of DropdownParts needs another name.
    PART(template, listTemplate, stage::RectTransform);
}

} // namespace ui
