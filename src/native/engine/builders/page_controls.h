// What a player can touch on the pages of pages.h. What he does with it is told to the function that comes last.
//
//     auto& speed = slider(pages, {0, 40}, {200, 24}, gold, 0.5f, [&](float value) { boat.size({1, value, 1}); });
#pragma once
#include "native/engine/builders/pages.h"

namespace standin {

// What the engine does when it is told of something, with the first value of it if there is one.
template <class T> Value hears(std::function<void(T)> action) {
    // Reads the first argument without a check, so it suits only events that bring one of type T.
    // The action is copied into the answer and lives as long as that does. The comma runs it
    // first, then gives the engine an empty value.
    return [=](const Arguments& told) { return action(told[0].as<T>()), Value(); };
}
// For events whose values do not matter: what the engine tells is ignored, so there may be none.
inline Value hears(std::function<void()> action) {
    return [=](const Arguments&) { return action(), Value(); };
}

// Holds an element's own point `pivot` at the point `anchor` of what it is on, both from (0, 0) at the lower left.
inline Thing& pin(Thing& thing, Vector2 anchor, Vector2 pivot, Vector2 size) {
    // With both anchors at one point, the offsets are the distances of two opposite corners from
    // it. A size of (200, 100) with the pivot (0.5, 1) gives (-100, -100) and (100, 0), so the
    // element hangs centred below its anchor.
    const sVector2 lowerLeft{-pivot.x * size.x, -pivot.y * size.y};
    // Position, offsets and size all describe the same rectangle, so they have to change together.
    return thing.set("__anchorMin", anchor)
        .set("__anchorMax", anchor)
        .set("__pivot", pivot)
        .set("__anchoredPosition", sVector2{})
        .set("__anchoredPosition3D", sVector3{})
        .set("__offsetMin", lowerLeft)
        .set("__offsetMax", sVector2{lowerLeft.x + size.x, lowerLeft.y + size.y})
        .set("__sizeDelta", size);
}

// Grows darker while it is pressed.
inline Thing& touchable(Thing& thing) {
    const sColor plain = record(Color::white), pressed = record(rgb(0xb8b8b8)), off{1, 1, 1, 0.4f};
    // The tint goes to the thing's own image, so it has to bear one, as a panel does.
    return thing.with(kType_sVorkoUISelectableComponent,
                      {{"__interactable", true},
                       {"__transition", eUISelectableTransition::kColorTint},
                       {"__colors", sVorkoUIColorBlock{1, 0.1f, plain, pressed, plain, off, plain}},
                       {"__targetGraphic", thing.entity}});
}

// The common body of the buttons: a panel that answers to touch, with its text centred over the
// full size. An empty text adds no text element, but the panel still gets the empty name.
inline Thing& labelled(const Pages& pages, const std::string& text, Vector2 middle, Vector2 size, Color color) {
    Thing& made = touchable(pages.panel(text, middle, size, color));
    if (!text.empty()) pages.text(text, {}, size, 20, Color::white, eUITextAlignment::kMiddleCenter).on(made);
    return made;
}
inline Thing& button(const Pages& pages, const std::string& text, Vector2 middle, Vector2 size, Color color,
                     std::function<void()> pressed) {
    return labelled(pages, text, middle, size, color)
        .with(kType_sVorkoUIButtonComponent, {{"invokeClickEvent", hears(std::move(pressed))}});
}
// Can be held for half a second, too.
inline Thing& button(const Pages& pages, const std::string& text, Vector2 middle, Vector2 size, Color color,
                     std::function<void()> pressed, std::function<void()> held) {
    // Uses another component than the plain button, with its own event names. One function goes to
    // the click and one to the long press.
    return labelled(pages, text, middle, size, color)
        .with(kType_sVorkoUIButtonExtComponent, {{"__onLongWaitTime", 0.5f},
                                                 {"invokeOnClickEvent", hears(std::move(pressed))},
                                                 {"invokeOnLongPressEvent", hears(std::move(held))}});
}

// From 0 to 1.
inline Thing& slider(const Pages& pages, Vector2 middle, Vector2 size, Color color, float value,
                     std::function<void(float)> moved) {
    // Corners of half the height make the ends of the track round: 12 units for a track 24 high.
    Thing& made = touchable(pages.panel("slider", middle, size, faint(Color::black, 0.25f), size.y / 2));
    // Across its way, each is as much larger than the track as it says.
    Thing& fill = pages.panel("fill", {}, {}, color, size.y / 2).on(made);
    // For a track 24 high the handle is 38.4 wide, and 24 + 14.4 = 38.4 high, so it comes out as a
    // circle.
    Thing& handle = Pages::image(pages.world.vorkoWidget("handle", {}, {size.y * 1.6f, size.y * 0.6f}), Color::white,
                                 Pages::sprite(pages.round))
                        .on(made);
    // `value` can serve as the normalized value too only because the range ends at 1. With another
    // maximum the two would differ.
    return made.with(kType_sVorkoUISliderComponent, {{"__maxValue", 1},
                                                     {"__value", value},
                                                     {"__normalizedValue", value},
                                                     {"__fillRect", fill.entity},
                                                     {"__handleRect", handle.entity},
                                                     {"invokeValueChangedEvent", hears(std::move(moved))}});
}

// Lit while it is on. Of a group, if it has one, one is on at a time.
inline Thing& toggle(const Pages& pages, std::string text, Vector2 middle, Vector2 size, Color color, bool on,
                     const Thing* group, std::function<void(bool)> switched) {
    Thing& made = touchable(pages.panel(text, middle, size, faint(Color::black, 0.25f), size.y / 2));
    // The light is as large as the whole toggle and is the graphic that fades in and out, so the
    // dark panel beneath is what shows while it is off.
    Thing& light = pages.panel("light", {}, size, color, size.y / 2).on(made);
    pages.text(text, {}, size, 15, Color::white, eUITextAlignment::kMiddleCenter).on(made);
    // Toggles form a group by naming the same group entity, and null leaves one on its own. `on`
    // is passed along without a look at the others, so the caller should start no more than one of
    // a group as on.
    return made.with(kType_sVorkoUIToggleComponent, {{"__isOn", on},
                                                     {"__toggleTransition", eVorkoUIToggleTransition::kFade},
                                                     {"__graphic", light.entity},
                                                     {"__group", group ? group->entity : nullptr},
                                                     {"invokeValueChangedEvent", hears(std::move(switched))}});
}
// Make the group first and hand its address to each toggle that belongs to it. It has no image and
// is not yet on anything, so the caller puts it on a page.
inline Thing& toggleGroup(const Pages& pages) {
    return pages.world.vorkoWidget("group").with(kType_sVorkoUIToggleGroupComponent);
}

// One choice of a dropdown: the words of its row and the colour of the round spot beside them.
struct ColorOption {
    const char* name;
    Color color;
};
// A button that shows the current choice, with a hidden list below it. The list holds a single
// sample row, while the choices themselves go to the engine as a chain of option objects. `chosen`
// is told the number that the change event brings.
inline Thing& dropdown(const Pages& pages, Vector2 middle, Vector2 size, const std::vector<ColorOption>& options,
                       std::function<void(int)> chosen) {
    World& world = pages.world;
    constexpr float margin = 6;
    // Puts a spot and a text on an element, alike for the caption and the sample row. With a size
    // of (240, 40) the spot is 20 wide and centred at -100, in a square at the left end. The text
    // is 200 wide around 20, so it starts at -80, where that square ends.
    const auto row = [&](Thing& on) {
        const float swatch = size.y * 0.5f;
        Thing& image = Pages::image(world.vorkoWidget("swatch", {size.y / 2 - size.x / 2, 0}, {swatch, swatch}),
                                    Color::white, Pages::sprite(pages.round));
        Thing& text = pages.text("", {size.y / 2, 0}, {size.x - size.y, size.y}, 17, rgb(0x2b3a4a));
        return std::pair{image.on(on).entity, text.on(on).entity};
    };
    Thing& made = touchable(pages.panel("dropdown", middle, size, Color::white, 10));
    const auto [captionImage, captionText] = row(made);

    const float rows = float(options.size());
    Thing& list = pages.panel("list", {}, {}, Color::white, 10).on(made).hidden();
    // The top edge hangs a tenth of the button's height below it. Three options of height 40 make
    // the list 3 * 40 + 12 = 132 high.
    pin(list, {0.5f, -0.1f}, {0.5f, 1}, {size.x, rows * size.y + 2 * margin});
    // Only one row and the two margins high, since the sample row is all that it holds here.
    Thing& content = pin(world.vorkoWidget("content").on(list), {0.5f, 1}, {0.5f, 1}, {size.x, size.y + 2 * margin});
    Thing& item = touchable(pages.panel("item", {}, size, Color::white, 10)).on(content);
    item.with(kType_sVorkoUIToggleComponent);
    const auto [itemImage, itemText] = row(item);

    // The options form a linked list through `__next`, and the dropdown is given its head. `last`
    // is kept so that each new option can be hung on the one before. Without options `first` stays
    // null and the count is 0.
    void *first = nullptr, *last = nullptr;
    for (const auto& [name, color] : options) {
        const Resource& swatch = world.texture(painted(1, {color}));
        void* const option = world.engine().create(kType_sVorkoUIOptionData, made.entity);
        world.engine().set(option, "__text", name);
        // The sprite's answer keeps a reference to the texture, so the texture has to outlive this
        // loop.
        world.engine().set(option, "__image", Pages::part(swatch, {0, 0, 4, 4}, 100));
        if (last) world.engine().set(last, "__next", option);
        last = option;
        if (!first) first = option;
    }
    // The count has to match the length of the chain. The entities of the caption, the sample row
    // and the list are handed over here, so they must all exist by now.
    return made.with(kType_sVorkoUIDropdownComponent, {{"__options", first},
                                                       {"__options_count", options.size()},
                                                       {"__alphaFadeSpeed", 0.15f},
                                                       {"__captionImage", captionImage},
                                                       {"__captionText", captionText},
                                                       {"__itemImage", itemImage},
                                                       {"__itemText", itemText},
                                                       {"__template", list.entity},
                                                       {"invokeValueChangedEvent", hears(std::move(chosen))}});
}

// A field for typing, with `hint` as its placeholder and `characters` as its limit. `written` is
// told the text from the change event.
inline Thing& inputField(const Pages& pages, Vector2 middle, Vector2 size, std::string text, std::string hint,
                         int characters, std::function<void(std::string)> written) {
    constexpr Color ink = rgb(0x2b3a4a);
    Thing& made = touchable(pages.panel("field", middle, size, Color::white, 10));
    // Leaves 12 units free at the left and at the right.
    const Vector2 room{size.x - 24, size.y};
    Thing& placeholder = pages.text(std::move(hint), {}, room, 18, faint(ink, 0.5f)).on(made);
    // Made empty, because the starting text goes to the field component, which has this label as
    // its text element.
    Thing& label = pages.text("", {}, room, 18, ink).on(made);
    // `onValidateInput` gives back its third argument as it came, so this step neither changes nor
    // refuses a character.
    return made.with(kType_sVorkoUIInputFieldComponent,
                     {{"__text", std::move(text)},
                      {"__characterLimit", characters},
                      {"__caretWidth", 2},
                      {"__caretBlinkRate", 0.85f},
                      {"__selectionColor", record(rgb(0xb9dfe4))},
                      {"__textComponent", label.entity},
                      {"__placeholder", placeholder.entity},
                      {"onValidateInput", [](const Arguments& asked) { return asked[2]; }},
                      {"invokeValueChangedEvent", hears(std::move(written))}});
}

// Answers what scrolls: it is that high, and as wide as the bar leaves it.
inline Thing& scrollView(const Pages& pages, const Thing& parent, Vector2 middle, Vector2 size, float height) {
    // The view bears the window and the bar side by side, and the window bears the content. The
    // mask on the window cuts off what reaches beyond it, while the bar lies outside the mask.
    World& world = pages.world;
    constexpr float barWidth = 8, gap = 4;
    Thing& view = pages.panel("view", middle, size, faint(Color::black, 0.15f), 10).on(parent);
    Thing& window = pages.panel("window", {}, size, Color::white, 10).on(view);
    window.with(kType_sVorkoUIMaskComponent, {{"__enabled", true}});
    Thing& content = pin(world.vorkoWidget("content").on(window), {0.5f, 1}, {0.5f, 1}, {0, height});
    // Has to follow `pin`, which sets both anchors to one point. Now they span the window's upper
    // edge, and as the offsets across are 0, the content is as wide as the window, even when that
    // changes. The height stays as `pin` set it.
    content.set("__anchorMin", sVector2{0, 1}).set("__anchorMax", sVector2{1, 1});
    // In a view 300 wide the bar is centred at 150 - 4 - 4 = 142, so it covers 138 to 146 and
    // leaves the gap of 4 at the edge.
    Thing& bar = touchable(pages.panel("bar", {size.x / 2 - barWidth / 2 - gap, 0}, {barWidth, size.y - 2 * gap},
                                       faint(Color::black, 0.25f), barWidth / 2))
                     .on(view);
    Thing& handle = pages.panel("handle", {}, {}, Color::white, barWidth / 2).on(bar);
    bar.with(kType_sVorkoUIScrollBarComponent,
             {{"__direction", eUIScrollBarDirection::kBottomToTop}, {"__size", 1}, {"__handleRect", handle.entity}});
    // Comes last because it ties the finished parts together by their entities. The bar hides
    // itself when all of the content fits, and the window then takes up its room.
    view.with(kType_sVorkoUIScrollRectComponent,
              {{"__vertical", true},
               {"__inertia", true},
               {"__decelerationRate", 0.135f},
               {"__elasticity", 0.1f},
               {"__scrollSensitivity", 1},
               {"__movementType", eUIScrollRectMovementType::kElastic},
               {"__viewport", window.entity},
               {"__content", content.entity},
               {"__verticalScrollbar", bar.entity},
               {"__verticalScrollbarSpacing", gap},
               {"__verticalScrollbarVisibility", eUIScrollRectScrollbarVisibility::kAutoHideAndExpandViewport}});
    // Places on the content count from its middle: at a height of 400, a row 40 high at the very
    // top goes to y = 180. Nothing here makes it grow, so `height` has to cover all that is put on
    // it.
    return content;
}

// Tells how far it is held, 1 at the rim; nothing once it is let go.
inline Thing& joystick(const Pages& pages, Vector2 middle, float radius, Color color,
                       std::function<void(Vector2)> held) {
    // Its own `radius` and `color` hide those of the joystick. The circle is stretched as a whole,
    // not cut into corners and edges as for a panel.
    const auto disc = [&](const char* name, float radius, Color color) -> Thing& {
        return Pages::image(pages.world.vorkoWidget(name, {}, {2 * radius, 2 * radius}), color,
                            Pages::sprite(pages.round));
    };
    // Cannot be seen, but its image still takes touches, over a square that encloses the disc.
    Thing& made = pages.panel("joystick", middle, {2 * radius, 2 * radius}, Color::clear);
    Thing& background = disc("background", radius, faint(color, 0.35f)).on(made);
    // Lies on the background, so it moves along with it. A radius of 100 gives a handle of 42.
    Thing& handle = disc("handle", radius * 0.42f, color).on(background);
    // `held` is copied into both answers, since each needs it. The drag passes on two numbers, and
    // letting go sends a zero vector, without which the listener would keep the last direction.
    return made.with(
        kType_sVorkoUIVorkoJoystickComponent,
        {{"__handleRange", 1},
         {"__deadZone", 0.1f},
         {"__background", background.entity},
         {"__handle", handle.entity},
         {"invokeDragEvent",
          [held](const Arguments& told) { return held({told[0].as<float>(), told[1].as<float>()}), Value(); }},
         {"invokePointerUpEvent", [held](const Arguments&) { return held({}), Value(); }}});
}

} // namespace standin
