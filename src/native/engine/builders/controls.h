// What a player can touch in the sandbox UI of a world.
//
//     auto& shelf = panel(world, card, {40, 40, 500, 600}, eScrollBarType::Vertical, 2000);
//     button(world, card, {600, 40, 200, 80}, "Buy", rgb(0x2f8f9d)).set("onClick", [&](const Arguments&) { ... });
#pragma once
#include "native/engine/builders/widgets.h"

namespace standin {

// The colors for hovering and pressing are derived from the given one. What the factor takes from
// the alpha is added back for an opaque color: 1 * 0.9 + 0.1 and 1 * 0.6 + 0.4 are both 1, while a
// red of 0.5 darkens to 0.45 and 0.3. What a click does is left to the caller, who sets onClick on
// the returned widget.
inline Thing& button(World& world, const Thing& parent, stage::Rect place, std::string text, Color color) {
    return world.widget(kType_cUiButtonObject, kType_sUiButtonComponent, "button")
        .on(parent)
        .frame(place)
        .set("_imageColor", record(color))
        .set("_fillCenter", true)
        .set("_clickable", true)
        .set("_transition", eUITransition::kColor)
        .set("_hoverColor", record(color * 0.9f + Color{0, 0, 0, 0.1f}))
        .set("_pressedColor", record(color * 0.6f + Color{0, 0, 0, 0.4f}))
        .set("_disabledColor", record(rgb(0xb0b0b0)))
        .set("api_getText", std::move(text))
        .set("api_getTextSize", 40)
        .set("_fontType", eFontType::kPoppins_Semibold)
        .set("api_getXAlignment", eHorzionReleation::kCenter)
        .set("api_getYAlignment", eVerticalReleaion::kMiddle)
        .set("api_getTextColor", record(Color::white))
        .set("api_getTextHoverColor", record(Color::white))
        .set("api_getTextPressedColor", record(Color::white));
}

// Scrolls along an axis, over that many units.
inline Thing& panel(World& world, const Thing& parent, stage::Rect place, eScrollBarType axis, float range) {
    // The size of the place is given twice, to the frame and as _finalSize, and the two must
    // agree. The panel starts without content; the caller puts widgets on the returned thing.
    return world.widget(kType_cUiPanelObject, kType_sUiPanelComponent, "panel")
        .on(parent)
        .frame(place)
        .set("_finalSize", sVector2{place.width, place.height})
        .set("api_getScroll", axis)
        .set("api_getScrollRange", range)
        .set("api_getEnableCutting", true)
        .set("api_getScrollBarWidth", 12)
        .set("api_getBarTransition", eUITransition::kNone)
        .set("api_getBarColor", record(rgb(0x8a8798)))
        .set("api_getBarBackgroundColor", record(rgb(0xe4e0ea)));
}

// Of items that are made when they come into sight, and are told then which one they show.
inline Thing& list(World& world, const Thing& parent, stage::Rect place, int count, float itemSize,
                   std::function<Thing&(const Thing& list)> makeItem,
                   std::function<void(Thing& item, int index)> fillItem) {
    // The scroller is described first and gets its two functions afterwards, because
    // createInstanceObject needs a reference to the finished widget to pass to makeItem.
    Thing& made = world.widget(kType_cUiScrollerObject, kType_sUiScrollerComponent, "list")
                      .on(parent)
                      .frame(place)
                      .set("_finalSize", sVector2{place.width, place.height})
                      .set("api_getScrollDirection", eScrollDirection::Vertical)
                      .set("api_getScrollbarPosition", eScrollbarPosition::Right)
                      .set("api_getScrollbarWidth", 12)
                      .set("api_getScrollbarSpacing", 6)
                      .set("api_getScrollInertia", true)
                      .set("api_getScrollbarInteractable", true)
                      .tells("m_isDataDirty")
                      .set("api_getItemSize", itemSize)
                      .set("api_getScrollSensitivity", 1)
                      .set("api_getNumberOfItems", count)
                      .set("api_getBackgroundImageType", eImageType::kSliced)
                      .set("api_getScrollbarImageType", eImageType::kSliced)
                      .set("api_getScrollHandleImageType", eImageType::kSliced)
                      .set("api_getScrollbarColor", record(rgb(0xe4e0ea)))
                      .set("api_getScrollHandleColor", record(rgb(0x8a8798)));
    // Both functions below share this vector and keep it alive, since they are called long after
    // list has returned. It holds plain pointers, so the items must last as long as the list may
    // ask for them.
    const auto items = std::make_shared<std::vector<Thing*>>();
    // Makes one more item, remembers it and answers with its guid, by which notifyGetCellView
    // names it later. The world and the list are captured by reference and must outlive this
    // function; makeItem is copied into it.
    made.set("createInstanceObject", [&world, &made, items, makeItem](const Arguments&) {
        Thing& item = makeItem(made);
        items->push_back(&item);
        world.showLate(item);
        return item.guid();
    });
    // The call brings the guid of an item and the index it is to show. Nothing ties an item to one
    // index, so fillItem must set everything that differs between entries, or something of the
    // former one stays visible. A guid that createInstanceObject did not hand out matches no item,
    // and nothing is filled.
    made.set("notifyGetCellView", [items, fillItem](const Arguments& cell) {
        for (Thing* const item : *items)
            if (item->guid() == cell[0].as<sGuid>()) fillItem(*item, cell[1].as<int>());
        return Value();
    });
    return made;
}

// The color is that of the typed text alone; the color of a selection is fixed here. Neither a
// starting text nor a function for changes is set, so a caller who needs them adds them to the
// returned widget.
inline Thing& inputField(World& world, const Thing& parent, stage::Rect place, std::string tips, Color color) {
    return world.widget(kType_cUiInputFieldObject, kType_sUiInputFieldComponent, "field")
        .on(parent)
        .frame(place)
        .set("api_getTips", std::move(tips))
        .set("api_getFontSize", 38)
        .set("_fontType", eFontType::kPoppins_Regular)
        .set("api_getXAlignment", eHorzionReleation::kLeft)
        .set("api_getYAlignment", eVerticalReleaion::kMiddle)
        .set("_textDirection", eTextDirection::LeftToRight)
        .set("_interactable", true)
        .set("api_getTextColor", record(color))
        .set("_selectionColor", record(rgb(0xb9dfe4)))
        .set("_transition", eUITransition::kNone)
        .set("_imageType", eImageType::kSliced)
        .set("_fillCenter", true)
        .set("_fillAmount", 1);
}

// Pivot and offset together put the stick in the middle of the place, and the other measures
// follow from its size. A place of {100, 200, 200, 200} gives the offset 200, 300, a handle of 80
// by 80 and arrows of 30 by 30. The arrows' radius is 116, which is 16 beyond the edge of the work
// area. Arrow size and radius come from the width alone, so a square place keeps the proportions
// even.
inline Thing& joystick(World& world, const Thing& parent, stage::Rect place, Color color) {
    return world.widget(kType_cUiJoystickObject, kType_sUiJoystickComponent, "joystick")
        .on(parent)
        .frame(place)
        .set("api_getPivot", sVector2{0.5f, 0.5f})
        .set("api_getOffset", sVector2{place.x + place.width / 2, place.y + place.height / 2})
        .set("api_getWorkArea", sVector2{place.width, place.height})
        .set("api_getHandleSize", sVector2{place.width * 0.4f, place.height * 0.4f})
        .set("api_getArrowSize", sVector2{place.width * 0.15f, place.width * 0.15f})
        .set("api_getArrowRadius", place.width * 0.58f)
        .set("api_getJoystickColor", record(color));
}

} // namespace standin
