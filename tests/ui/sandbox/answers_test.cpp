// Whatever a game hears of its widgets, it may answer by changing them, and hears of that again. That may go on for
// ever, but the picture must not stop for it.
#include "native/engine/builders/controls.h"
#include "sandbox_ui_test.h"
#include "settings/runtime_value.h"
#include "ui/sandbox/ui_event_proxy.h"

namespace {

using namespace native;
using stage::Color;
using stage::TouchPhase;
using standin::Arguments;
using standin::Thing;
using standin::Value;

class AnsweredGame : public SandboxUiTest {
protected:
    // hear() gives no more answers from this number on, so an endless chain ends here and fails
    // the test instead of hanging it.
    static constexpr int most = 5000; // questions in a frame

    // One way for the game to answer. By default it fits all widgets, as play() files each of them
    // under this component.
    struct Change {
        std::string name;
        std::function<void(Thing& widget)> make;
        eSandboxType component = kType_sUiWidgetComponent; // of the widgets that it is for
    };
    std::vector<Change> changes;

    AnsweredGame() {
        ui::addEventSystem();
        settings::runtimeValue().setRunning(true);
        // This also collects the names in `m_told`, which play() needs later to listen to its
        // widgets.
        addMembers();
        addCalls();
        for (const char* const told :
             {"sendUiScrollViewValue", "sendInputFieldTextChanged", "sendVideoTimeChanged", "sendVideoErrorMessage",
              "sendStartedVideoPlayers", "sendVideoStop", "sendVideoLoopPointReached", "sendVideoInfo"})
            onCall(told, [this](const Arguments&) { hear(); });
    }

    // All members of a class have other values.
    void addMembers() {
// The included list is turned into code: a class opens a block with its own `members`, the lines
// of its members fill it, and the end of the class hands it to addChange() and closes the block.
// One class thus becomes one change.
#define ENGINE_CLASS(Name, Base)                                                                                       \
    {                                                                                                                  \
        std::vector<std::function<void(Thing & widget)>> members;                                                      \
        const Change change{#Name, {}, kType_##Name};
        // clang-format off
#define ENGINE_END addChange(change, members); }
// clang-format on
#define ENGINE_MEMBER(T, host, entry, params, args) addMember<T, void params>(#host, members);
#define ENGINE_RECORD_MEMBER(T, host, entry, params, args) addMember<T, void params>(#host, members);
#include "engine_api/classes/sandbox_ui.def"
    }
    template <class T, class Parameters>
    void addMember(const char* name, std::vector<std::function<void(Thing& widget)>>& members) {
        // A member without a result is something that a widget tells, so its name is only noted. A
        // member with a result and no parameters is a value that the game can change. Pointers
        // other than Text are left out, since next() cannot make them, and so are members that
        // take parameters.
        if constexpr (std::is_void_v<T>)
            m_told.push_back(name);
        else if constexpr (std::is_same_v<Parameters, void()> && (std::is_same_v<T, Text> || !std::is_pointer_v<T>))
            members.push_back([this, name](Thing& widget) { widget.set(name, next<T>()); });
    }
    void addChange(Change change, const std::vector<std::function<void(Thing& widget)>>& members) {
        // A class without changeable values would give a change that does nothing.
        if (members.empty()) return;
        // All values are set first and reported once, so the widget takes them over together.
        // `members` is copied into the function, as the caller's list is gone by then.
        change.make = [this, members](Thing& widget) {
            for (const auto& member : members) member(widget);
            world.changed(widget);
        };
        changes.push_back(std::move(change));
    }
    template <class T> Value next() {
        // The numbers go round from 1 to 6 and then 0, so two values in a row differ and zero has
        // its turn as well.
        const int number = ++m_number % 7;
        if constexpr (std::is_same_v<T, Text>) {
            return std::string(std::size_t(number), 'x');
        } else if constexpr (std::is_class_v<T>) { // of floats
            // This holds only for classes made of nothing but floats, as the bits are taken over
            // as they are. A number of 3 gives 30 in each of them.
            std::array<float, sizeof(T) / sizeof(float)> numbers;
            numbers.fill(float(number * 10));
            return std::bit_cast<T>(numbers);
        } else {
            return T(number);
        }
    }

    void addCalls() {
        // For answers that need no more than the id. `make` is copied, since it is called long
        // after this function has returned.
        const auto add = [this](const char* name, auto make) {
            changes.push_back({name, [make](Thing& widget) { make(widget.id()); }});
        };
        add("parent", [this](int id) { call.updateUiParent(api, id); });
        add("order", [this](int id) { call.updateSingleSibilingIndex(api, id, 0); });
        add("picture", [this](int id) { call.updateUiImage(api, id); });
        add("place", [this](int id) { call.updateUiGlobalRect(api, id); });
        add("visible", [this](int id) { call.setObjectVisible(api, id, ++m_number % 2); });
        add("video", [this](int id) {
            // All four commands follow each other in a single answer, without waiting for the
            // video in between.
            for (const auto& command : {call.prepareVideo, call.playVideo, call.pauseVideo, call.stopVideo})
                command(api, id);
        });
        add("stop", [this](int id) { call.stopScrollUiPanel(api, id); });
        // The product stays within the 100 entries of the list made in play(): 1 gives 37, 2 gives
        // 74 and 3 gives 111 % 100 = 11.
        add("jump", [this](int id) { call.jumpToDataIndexOnUiScroller(api, id, ++m_number * 37 % 100, 0, 0); });
        add("speed", [this](int id) { call.setLinearVelocityUiScroller(api, id, float(++m_number % 7 * 1000)); });
        changes.push_back({"data", [this](Thing& widget) { world.changed(widget, {"m_isDataDirty"}); }});
        // The widget goes away and comes back with the same id and entity, possibly in the middle
        // of telling something.
        changes.push_back({"show again", [this](Thing& widget) {
                               release(widget);
                               call.createObject(api, widget.entity, widget.id(), {}, {0, 0, 0, 1}, {1, 1, 1});
                               world.changed(widget);
                           }});
    }

    void play(const Change& change) {
        standin::World game(engine);
        const Thing& page = standin::page(game);
        std::map<eSandboxType, std::vector<Thing*>> having;
        // The reference stays valid while other kinds are added, as a std::map does not move its
        // elements.
        std::vector<Thing*>& all = having[kType_sUiWidgetComponent];
        std::vector<stage::Vector2> middles;
        const auto add = [&](eSandboxType component, auto make) {
            for (int i = 0; i < 2; ++i) { // so that one can answer for the other
                // Five to a row, 400 apart and 380 wide, so no widget covers another and each
                // finger meets its own. The seventh has six before it and lies at 400, 200.
                const stage::Rect place{float(all.size() % 5) * 400, float(all.size() / 5) * 200, 380, 180};
                Thing& widget = make(place);
                // Anything that a widget can tell leads to hear(), whatever its kind; names that
                // do not belong to it do no harm here.
                for (const std::string& told : m_told)
                    widget.set(told, [this](const Arguments&) { return hear(), Value(); });
                having[component].push_back(&widget);
                all.push_back(&widget);
                middles.push_back(place.center());
            }
        };
        add(kType_sUiTextComponent,
            [&](const auto& place) -> Thing& { return standin::label(game, page, place, "text", 40, Color::white); });
        add(kType_sUiImageComponent,
            [&](const auto& place) -> Thing& { return standin::picture(game, page, place, Color::white); });
        add(kType_sUiFigureComponent, [&](const auto& place) -> Thing& {
            return standin::figure(game, page, place, eUiFigureShape::kCircle, Color::white, Color::black, 3);
        });
        add(kType_sUiButtonComponent,
            [&](const auto& place) -> Thing& { return standin::button(game, page, place, "press", Color::white); });
        add(kType_sUiPanelComponent, [&](const auto& place) -> Thing& {
            return standin::panel(game, page, place, eScrollBarType::Vertical, 600);
        });
        add(kType_sUiInputFieldComponent,
            [&](const auto& place) -> Thing& { return standin::inputField(game, page, place, "write", Color::black); });
        add(kType_sUiJoystickComponent,
            [&](const auto& place) -> Thing& { return standin::joystick(game, page, place, Color::white); });
        add(kType_sUiVideoPlayerComponent,
            [&](const auto& place) -> Thing& { return standin::video(game, page, place, "no address"); });
        add(kType_sUiScrollerComponent, [&](const auto& place) -> Thing& {
            return standin::list(
                game, page, place, 100, 40,
                [&](const Thing& list) -> Thing& { return standin::picture(game, list, {}, Color::white); },
                [](Thing&, int) {});
        });

        having[kType_sUiBaseComponent] = all;
        // Some classes have no widget on this page. Their change is passed over, `asked` stays 0
        // and the test goes on.
        if (!having.contains(change.component)) return;
        for (Thing* const widget : all) widget->set("api_load", {}); // of its pictures: the game does not hear of it
        game.show();
        frame();
        // Until here `m_answer` does nothing, so what is told while the page first appears is not
        // answered.
        frame();
        // Whichever widget asks, all widgets of the kind are changed. An answer can thus make both
        // the asking widget and its twin speak again.
        m_answer = [&] {
            for (Thing* const widget : having[change.component]) change.make(*widget);
        };
        // One change without a question, so that the change is tried even if its widgets tell
        // nothing.
        m_answer();
        const auto touch = [&](TouchPhase phase, float offset) {
            // A finger of its own for each widget, all at once. The shift of 60 stays within the
            // widgets, which reach 90 up and down from their middle.
            for (std::size_t i = 0; i < middles.size(); ++i)
                platform.input.touch(
                    {.position = middles[i] + stage::Vector2{0, offset}, .phase = phase, .fingerId = int(i)});
            frame();
        };
        touch(TouchPhase::began, 0);
        // Typed between press and release, when the input fields have already been touched.
        platform.input.type("several letters");
        touch(TouchPhase::moved, 60);
        touch(TouchPhase::ended, 60);
        frame();
        // The answer refers to locals of this function, so it has to be replaced before they go.
        // It also keeps the release from being answered.
        m_answer = [] {};
        game.release();
        frame();
    }

    // Hides the frame() of the base class to count per frame: the count starts at 0, and `asked`
    // keeps the highest one.
    void frame() {
        m_asked = 0;
        SandboxUiTest::frame();
        asked = std::max(asked, m_asked);
    }

    int asked = 0; // in the frame with the most questions

private:
    void hear() {
        // The count goes up before the answer, because the answer may lead back here at once.
        // Without that order the recursion would have no end.
        if (++m_asked < most) m_answer();
    }

    std::vector<std::string> m_told; // all that widgets tell
    std::function<void()> m_answer = [] {};
    // `m_number` is not reset between changes, so values go on differing from one play to the
    // next.
    int m_asked = 0, m_number = 0;
};

TEST_F(AnsweredGame, GoesOnWhateverTheAnswersChange) {
    for (const Change& change : changes) {
        // Each change is measured on its own, and its name tells which one went on for too long.
        asked = 0;
        play(change);
        EXPECT_LT(asked, most) << change.name;
    }
}

} // namespace
