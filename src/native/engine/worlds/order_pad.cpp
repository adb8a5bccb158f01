// Beside the menu card: everything that can be touched. What is chosen, written and ordered shows on the pad.
#include "native/engine/builders/controls.h"
#include "native/engine/builders/hand.h"
#include "native/engine/object.h"
#include "native/engine/worlds/worlds.h"

namespace standin {
namespace {

// Builds the pad with its scrolling flavours, toppings, name field and Order button, and a
// joystick beside it that steers the camera. Everything that speaks goes through say, which writes
// to the one label on the pad; phoneWishes gets the same function. The chosen flavour and the
// written name live in two shared strings, filled by the list and the field and read when Order is
// tapped.
constexpr Color paper = rgb(0xfff8ec), ink = rgb(0x3d3a4b), sea = rgb(0x2f8f9d), coral = rgb(0xf2785c),
                sun = rgb(0xffc857), sand = rgb(0xf3e3c3);

void toppings(World& world, const Thing& pad) {
    constexpr float size = 110, gap = 20;
    constexpr int count = 12;
    // The contents are 12 * 130 + 20 = 1580 wide in a window of 290, so about two toppings show at
    // a time; the last gap gives the right edge the same margin as the left.
    auto& shelf = panel(world, pad, {460, 300, 290, 130}, eScrollBarType::Horizontal, count * (size + gap) + gap)
                      .set("api_getShowScrollBar", eScrollBarShowType::AlwaysShow);
    for (int i = 0; i < count; ++i)
        figure(world, shelf, {gap + float(i) * (size + gap), 17, size, size}, eUiFigureShape::kCircle,
               std::array{coral, sun, sea}[std::size_t(i) % 3], ink, 4);
}

} // namespace

Thing& orderPad(World& world, const Thing& page, const Hand& hand) {
    auto& pad = picture(world, page, {810, 60, 780, 470}, paper);
    auto& order = label(world, pad, {460, 130, 290, 150}, "Choose a flavour", 34, ink);
    // Setting the text is not enough: changed names the field that has to be shown anew.
    const auto say = [&world, &order](const std::string& text) {
        order.set("api_getText", text);
        world.changed(order, {"m_text"});
    };

    static constexpr const char* flavours[] = {"Apricot",    "Banana", "Cherry",  "Date",    "Elderflower", "Fig",
                                               "Grapefruit", "Hazel",  "Ice tea", "Juniper", "Kiwi",        "Lemon"};
    constexpr int count = std::size(flavours);
    // Shared, because the handlers run long after this function has returned. Empty means nothing
    // chosen or written yet.
    const auto flavour = std::make_shared<std::string>(), name = std::make_shared<std::string>();
    list(
        world, pad, {30, 130, 400, 310}, count, 80,
        [&world, say, flavour](const Thing& shelf) -> Thing& {
            Thing& item = button(world, shelf, {}, "", sand).set("api_getTextColor", record(ink));
            // The item is made without an index and gets its text from the second function, so a
            // tap asks the item what it says at that moment.
            return item.set("onClick", [say, flavour, &item](const Arguments&) {
                *flavour = item.get("api_getText");
                say("One scoop of " + *flavour + "?");
                return Value();
            });
        },
        [&world](Thing& item, int index) {
            item.set("api_getText", flavours[index]);
            world.changed(item, {"m_text"});
        })
        .set("api_getContentSpacing", 8)
        .set("api_getBackgroundColor", record(rgb(0xffffff)));

    toppings(world, pad);
    inputField(world, pad, {30, 30, 400, 80}, "Your name", ink)
        .set("_imageColor", record(Color::white))
        .set("_limit", 10);
    // There is one such handler for the whole host; setting an empty value takes it away again.
    const auto hear = [&engine = world.engine()](Value hears) {
        engine.set(hostApi(), "sendInputFieldTextChanged", std::move(hears));
    };
    const auto keep = [name](const Arguments& written) {
        return *name = written[1].as<std::string>(), Value(); // there is no other field
    };
    world.other(kType_cFolderObject, kType_sRenderComponent, "name", [=] { hear(keep); }, [=] { hear({}); });
    button(world, pad, {460, 30, 290, 80}, "Order", coral).set("onClick", [=](const Arguments&) {
        // Without a flavour the order ends here, before the thanks and the buzz. A missing name
        // only shortens the answer.
        if (flavour->empty()) {
            say("Which flavour would you like?");
            return Value();
        }
        say(name->empty() ? "Coming right up!" : "Coming right up, " + *name + "!");
        callbacks().ssMirelApi.playEmphasis(hostApi(), 1, 0.5f);
        return Value();
    });
    phoneWishes(world, page, say);
    // Holds a copy of hand, since the parameter is a reference and the stick is moved after the
    // return. Letting go steers by zero.
    const auto steers = [hand](const Arguments& way) {
        return hand.steer({way[0].as<float>(), way[1].as<float>()}), Value();
    };
    joystick(world, page, {1635, 90, 230, 230}, Color::white)
        .set("notifyDragMove", steers)
        .set("notifyDragEnd", [hand](const Arguments&) { return hand.steer({}), Value(); });
    return pad;
}

} // namespace standin
