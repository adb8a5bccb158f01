// A widget looks as it is told now, whatever it was told before, or the widget that used its object before.
#include "native/engine/builders/controls.h"
#include "sandbox_ui_test.h"
#include "stage/graphics/pipeline.h"
#include "stage/ui/event_system.h"
#include "ui/sandbox/ui_event_proxy.h"

namespace {

using namespace engine;
using stage::Color;
using standin::Thing;
using standin::Value;

enum class When { before, now };

Thing& button(standin::World& game, const Thing& page, stage::Rect place) {
    return standin::button(game, page, place, "Go", Color{0.9f, 0.5f, 0.2f})
        .set("api_getTextSize", 150)
        .set("api_getTextPressedColor", sColor{0, 0, 0, 1})
        .set("image_ready", true);
}
Thing& field(standin::World& game, const Thing& page, stage::Rect place) {
    return standin::inputField(game, page, place, "tips", Color::black).set("_imageColor", sColor{1, 0, 0, 1});
}
Thing& label(standin::World& game, const Thing& page, stage::Rect place) {
    return standin::label(game, page, place, "a few words", 90, Color::white).set("api_getBorderSize", 5);
}

struct Case {
    friend void PrintTo(const Case& which, std::ostream* to) { *to << which.what; }

    const char* what;
    Thing& (*make)(standin::World&, const Thing&, stage::Rect);
    std::vector<std::string> properties; // that change
    struct Member {
        const char* name;
        Value before, now;
    };
    std::vector<Member> members;
};

const Case cases[] = {
    {"a field without transition",
     field,
     {"m_transition"},
     {{"_transition", eUITransition::kImage, eUITransition::kNone}, {"api_getAlpha", 0.5, 0.5}}},
    {"a field that takes less", field, {"m_limit"}, {{"_limit", 0, 3}, {"api_getText", "abcdef", "abcdef"}}},
    {"a label with a size of its own",
     label,
     {"m_adaptType"},
     {{"api_getAdaptType", eTextAdaptType::SizeToContent, eTextAdaptType::None}}},
    {"a button without margins",
     button,
     {"m_enableShowArea"},
     {{"_enableShowArea", true, false}, {"_showAreaLeftMargin", 100, 100}}},
    {"margins round a mask that was hidden",
     button,
     {"m_enableShowArea"},
     {{"_enableShowArea", false, true}, {"api_getEnableMask", true, true}, {"api_getPlatformId", 1, 1}}},
    {"another mask with margins",
     button,
     {"m_textureRef", "m_imageType"},
     {{"_enableShowArea", true, true},
      {"api_getEnableMask", true, true},
      {"_imageType", eImageType::kSliced, eImageType::kSimple},
      {"_verticalBorder", sVector2{2, 2}, sVector2{2, 2}},
      {"api_getPlatformId", 1, 2}}},
};

class ToldNow : public SandboxUiTest, public testing::WithParamInterface<Case> {
protected:
    ToldNow() {
        ui::addEventSystem();
        platform.screen.resize({400, 200});
    }

    void begin(std::initializer_list<When> all) {
        game = std::make_unique<standin::World>(engine);
        for (const unsigned side : {8u, 16u}) {
            std::vector<Color> colors(side * side, Color::white);
            for (unsigned i = 0; i < side * side / 2; ++i) colors[i].a = side == 8 ? 0 : 0.5f;
            game->texture(standin::picture(side, colors));
        }
        const Thing& page = standin::page(*game);
        things.clear();
        for (const When when : all) {
            Thing& thing = GetParam().make(*game, page, {1000 * float(things.size()) + 100, 200, 600, 400});
            tell(thing, when);
            standin::picture(*game, thing, {250, 150, 100, 100}, Color{0, 0, 1});
            things.push_back(&thing);
        }
        game->show();
        frame();
    }
    static void tell(Thing& thing, When when) {
        for (const auto& [name, before, now] : GetParam().members) thing.set(name, when == When::now ? now : before);
    }
    void end() {
        game->release();
        game = nullptr;
        frame();
    }

    // By how many pixels the halves of the screen differ, free and with a finger on each widget.
    std::ptrdiff_t difference() {
        std::vector<Color> halves[2];
        for (const auto phase : {stage::TouchPhase::ended, stage::TouchPhase::began}) {
            for (const int finger : {0, 1})
                platform.input.touch(
                    {.position = {30 + 200.f * float(finger), 50}, .phase = phase, .fingerId = finger});
            for (int i = 0; i < 10; ++i) frame();
            stage::EventSystem::current()->select({}); // only one of them can have the caret
            frame();
            const auto pixels = stage::captureScreen()->pixels();
            for (std::size_t i = 0; i < pixels.size(); ++i) halves[i % 400 / 200].push_back(pixels[i]);
        }
        std::ptrdiff_t count = 0;
        for (std::size_t i = 0; i < halves[0].size(); ++i) {
            const Color by = halves[0][i] - halves[1][i];
            count += std::abs(by.r) + std::abs(by.g) + std::abs(by.b) > 0.02f; // not by rounding alone
        }
        return count;
    }

    std::unique_ptr<standin::World> game;
    std::vector<Thing*> things;
};

TEST_P(ToldNow, AfterOtherNews) {
    begin({When::before, When::now});
    ASSERT_GT(difference(), 0) << "nothing was tested";
    tell(*things[0], When::now);
    game->changed(*things[0], GetParam().properties);
    EXPECT_EQ(difference(), 0);
    end();
}

TEST_P(ToldNow, AfterAnotherGame) {
    begin({When::before});
    end();
    begin({When::now, When::now});
    EXPECT_EQ(difference(), 0);
    end();
}

INSTANTIATE_TEST_SUITE_P(, ToldNow, testing::ValuesIn(cases));

} // namespace
