#include "audio/controller/bgm_control_mgr.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/scene/resources.h"
#include "stage/ui/text.h"
#include "stage/ui/text_animator.h"
#include "stage/ui/typewriter_player.h"
#include "support/print_maths.h"
#include "ui/vorko/font_manager.h"
#include "vorko_test.h"

using namespace stage;

namespace {

class VorkoTexts : public VorkoTest {
protected:
    // The values differ from each other so that a mix-up shows: 20 comes back as the animator's
    // reference size, styles 3 as bold and italic, 0.25 as the material's `_OutlineWidth`. The
    // widget needs `canvas` to stand on.
    standin::Thing& text(const char* name, std::string content) {
        return world.vorkoWidget(name, {}, {300, 100})
            .on(canvas)
            .with(kType_sVorkoUITMPTextComponent, {{"__text", std::move(content)},
                                                   {"__font", "Vorko_UI_CN_Regular SDF"},
                                                   {"__fontSize", 20},
                                                   {"__richText", true},
                                                   {"__fontStyles", 3},
                                                   {"__outlineWidth", 0.25f},
                                                   {"__faceTex", -1}});
    }

    // The font that `text()` names, with the folder that the name itself leaves out. It also
    // stands in for a name that cannot be found.
    static constexpr const char* standard = "TMPFont/Vorko_UI_CN_Regular SDF";
    // Members are set up after the base class, so `world` is there for `page()`, and the canvas
    // exists before the test's body runs.
    standin::Thing& canvas = page();
    const decltype(call.sVorkoUITMPTextComponent)& change = call.sVorkoUITMPTextComponent;
};

TEST_F(VorkoTexts, FollowTheEngine) {
    auto& first = text("first", "你好 <b>you</b>");
    auto& second = text("second", "");
    world.show();
    const auto shownText = shown<RichText>(first);
    // The material belongs to the font, so the outline can be read only once the font is in.
    waitForFont<FieldFont>(standard);
    EXPECT_EQ(shownText->text(), "你好 <b>you</b>");
    EXPECT_EQ(shownText->rect().size(), Vector2(300, 100));
    EXPECT_EQ(shownText->settings().fontStyles, RichStyle::bold | RichStyle::italic);
    EXPECT_EQ(shownText->material()->number("_OutlineWidth"), 0.25f);
    EXPECT_EQ(shown<RichText>(second)->material()->number("_OutlineWidth"), 0.25f);

    // `elsewhere` joins its thread before it returns, so every call has been made when
    // `lateUpdate()` runs, and the checks race with nothing.
    elsewhere([&] {
        change.mirel_set_colorGradientTopLeft(caller, first.id(), {1, 0, 0, 1});
        change.mirel_set_colorGradientBottomRight(caller, first.id(), {0, 0, 1, 1});
        // 516 is 512 + 4, two flags in one number, expected back below as middle and right.
        change.mirel_set_alignment(caller, first.id(), eVorkoUITMPAlignment(516));
        change.mirel_set_margin(caller, first.id(), {1, 2, 3, 4});
        change.mirel_set_faceUVSpeed(caller, first.id(), {0.5f, -1});
        change.mirel_set_outlineWidth(caller, first.id(), 0.5f);
        // The engine hands over its own entity; what must arrive is the component shown for it.
        change.mirel_set_linkedText(caller, first.id(), second.entity);
    });
    lateUpdate();
    // A reference, not a copy: the checks at the end of this test read the font through it after
    // further calls.
    const RichTextSettings& settings = shownText->settings();
    EXPECT_EQ(settings.colorGradientTopLeft, Color(1, 0, 0, 1));
    EXPECT_EQ(settings.colorGradientBottomRight, Color(0, 0, 1, 1));
    EXPECT_EQ(settings.alignment, RichAlign::middle | RichAlign::right);
    EXPECT_EQ(settings.margin, Vector4(1, 2, 3, 4));
    EXPECT_EQ(shownText->material()->number("_FaceUVSpeedX"), 0.5f);
    EXPECT_EQ(shownText->material()->number("_FaceUVSpeedY"), -1);
    EXPECT_EQ(shownText->linkedText(), shown<RichText>(second));
    EXPECT_EQ(shown<RichText>(second)->material()->number("_OutlineWidth"), 0.25f) << "each has its own look";

    // Also while nobody sees it.
    shownText->object()->setActive(false);
    change.mirel_set_text(caller, first.id(), "鹅");
    // Bold and italic come from the styles 3 that the text was given; the glyph has to be there
    // for that very style, without a late update in between.
    EXPECT_TRUE(settings.font->glyph(U'鹅', FieldFont::drawnSize, FontStyle::boldAndItalic));
    change.mirel_set_linkedText(caller, first.id(), nullptr);
    EXPECT_FALSE(shownText->linkedText());
}

// A font that was asked for first can arrive after a newer one has been set. The late arrival must
// replace neither the newer font nor the look given meanwhile.
TEST_F(VorkoTexts, KeepWhatCameWhileTheirFontWasLoading) {
    addAsset(typeid(FieldFont), "TMPFont/Newer", [] {
        return std::make_shared<FieldFont>(std::vector{Font::Face{loadAsset<FontFace>("Font/faces/Manrope-Regular")}});
    });
    auto& thing = text("text", "text");
    auto& plain = world.vorkoWidget("plain").with(kType_sVorkoUITextComponent, {{"__font", "Poppins-SemiBold"}});
    world.show();
    const auto shownText = shown<RichText>(thing);
    // If the font were in already, the calls below would overtake nothing and the test would pass
    // without meaning.
    ASSERT_FALSE(shownText->settings().font) << "nothing was tested";
    change.mirel_set_font(caller, thing.id(), "Newer");
    change.mirel_set_faceDilate(caller, thing.id(), 0.5f);
    // Loads at once, while the standard font may still be on its way.
    const auto newer = loadAsset<FieldFont>("TMPFont/Newer");
    call.sVorkoUITextComponent.mirel_set_font(caller, plain.id(), "Poppins-Regular");
    // Waits for the two fonts that were set first. Those who asked are told in turn, so the
    // widgets have had their answer before this wait ends.
    waitForFont<FieldFont>(standard);
    waitForFont<Font>("Font/Poppins-SemiBold");
    EXPECT_EQ(shown<stage::Text>(plain)->settings().font, loadAsset<Font>("Font/Poppins-Regular"));
    EXPECT_EQ(shownText->settings().font, newer);
    // The changed dilation needs a material of the text's own; written to the font's, it would
    // alter other texts with that font.
    EXPECT_NE(shownText->material(), newer->material) << "it still has its own";
    EXPECT_EQ(shownText->material()->number("_FaceDilate"), 0.5f);

    // An unknown name leads back to the standard font, and the text then shares that font's
    // material again: its own dilation is gone with the font before.
    change.mirel_set_font(caller, thing.id(), "missing");
    EXPECT_EQ(shownText->settings().font, loadAsset<FieldFont>(standard));
    EXPECT_EQ(shownText->material(), shownText->settings().font->material);
}

TEST_F(VorkoTexts, HaveTheTypefacesOfPlainOnes) {
    std::vector<std::string> names{"Arial"};
    // Keeps what follows the last slash: "Font/Poppins-Regular" becomes "Poppins-Regular", the
    // form in which the engine names fonts.
    for (const std::string& path : assetsBelow(typeid(Font), "Font")) names.push_back(path.substr(path.rfind('/') + 1));
    // Arial is there in any case, so this asks for at least five fonts found below the folder; an
    // empty listing would leave little to compare.
    EXPECT_GT(names.size(), 5u);
    auto& thing = text("text", "text");
    world.show();
    for (const std::string& name : names) {
        const auto plain = ui::FontManager::Get(name);
        change.mirel_set_font(caller, thing.id(), name.c_str());
        const auto rich = shown<RichText>(thing)->settings().font;
        // The standard font is what unknown names get, so being another one shows that the name
        // was found.
        EXPECT_NE(rich, loadAsset<FieldFont>(standard)) << name;
        // The loop also takes the zero that ends the literal, so five characters are compared.
        for (const char32_t letter : U"Wi.鹅")
            EXPECT_EQ(rich->advance(letter, FontStyle::normal), plain->advance(letter, FontStyle::normal)) << name;
    }
}

TEST_F(VorkoTexts, HavePicturesThoughTheGameNamesNone) {
    auto& thing = text("text", "<sprite=0>");
    world.show();
    const auto pictures = shown<RichText>(thing)->spriteAsset();
    ASSERT_TRUE(pictures);
    // One name has no asset, the other climbs out of its folder; both must leave the text without
    // pictures and not with the standard ones.
    for (const char* const name : {"missing", "../Sprites/Standard"}) {
        change.mirel_set_spriteAsset(caller, thing.id(), name);
        EXPECT_FALSE(shown<RichText>(thing)->spriteAsset());
    }
    change.mirel_set_spriteAsset(caller, thing.id(), "");
    EXPECT_EQ(shown<RichText>(thing)->spriteAsset(), pictures);

    // Each has a margin, or it would show in its neighbours where they are small.
    const Texture& texture = *pictures->texture();
    // The pictures are squares side by side in one row, so the texture's height is also the width
    // of one.
    const int side = texture.height();
    constexpr int margin = 4;
    for (int first = 0; first < texture.width(); first += side)
        for (int i = 0; i < side; ++i) {
            // The outermost and innermost lines of the margin on both sides: for a side of 64
            // these are 0, 3, 60 and 63. Swapping `i` and `edge` below checks columns and rows
            // alike.
            for (const int edge : {0, margin - 1, side - margin, side - 1}) {
                EXPECT_EQ(texture.pixel(first + edge, i).a, 0) << first / side;
                EXPECT_EQ(texture.pixel(first + i, edge).a, 0) << first / side;
            }
        }
}

TEST_F(VorkoTexts, AreTypedWithTheEnginesEffects) {
    // Built from the inside out: the preset holds the curve and the colours, and the colours hold
    // the gradient.
    void* const curve = engine->create(kType_sVorkoUITextAnimatorFloatCurve);
    engine->set(curve, "enabled", true);
    engine->set(curve, "amplitude", 3);
    void* const gradient = engine->create(kType_sVorkoUIGradient);
    // The getter gives a pointer through its argument and returns the number of floats. The array
    // is static because it is read after the getter has returned. 12 floats make two keys of five;
    // the two left over must not become a third.
    engine->set(gradient, "getColorKeys", [](const standin::Arguments& arguments) {
        static float keys[12] = {1, 0, 0, 1, 0, 0, 1, 0, 1, 1, 9, 9};
        *arguments[0].as<float**>() = keys;
        return 12;
    });
    void* const colors = engine->create(kType_sVorkoUITextAnimatorColorCurve);
    engine->set(colors, "gradient", gradient);
    void* const preset = engine->create(kType_sVorkoUITextAnimatorBehaviorPreset);
    engine->set(preset, "effectTag", "jump");
    engine->set(preset, "movementY", curve);
    engine->set(preset, "color", colors);

    auto& thing = text("text", "<jump>old</jump>")
                      .with(kType_sVorkoUITextAnimatorComponent, {{"__waveAmplitude", 7},
                                                                  {"tagsFallbackBehaviorsSize", 1},
                                                                  {"getTagsFallbackBehaviorAt", "wave"},
                                                                  {"tagsFallbackAppearancesSize", -1},
                                                                  {"localBehaviorPresetsSize", 1},
                                                                  {"getLocalBehaviorPresetAt", preset}})
                      .with(kType_sVorkoUITextAnimatorPlayerComponent,
                            {{"__useTypeWriter", true},
                             {"__startTypewriterMode", eStartTypewriterMode::kOnShowText},
                             {"__waitForNormalChars", 0.1f}})
                      .with(kType_sVorkoUITextAnimatorSoundWriterComponent, {{"__characterAudioEvent", "tick"}});
    world.show();
    waitForFont<FieldFont>(standard);
    const auto animator = shown<TextAnimator>(thing);
    ASSERT_TRUE(animator);
    // The size comes from the text component on the same thing, not from the animator's own
    // fields.
    EXPECT_EQ(animator->referenceFontSize, 20);
    EXPECT_EQ(animator->values().behaviors.waveAmplitude, 7);
    EXPECT_THAT(animator->values().tagsFallbackBehaviors, testing::ElementsAre("wave"));
    ASSERT_EQ(animator->values().localBehaviorPresets.size(), 1u);
    const TextPreset& jump = animator->values().localBehaviorPresets[0];
    EXPECT_EQ(jump.movementY.amplitude, 3);
    EXPECT_FALSE(jump.movementX.enabled) << "the engine has none";
    EXPECT_EQ(jump.color.gradient.colors().size(), 2u);

    std::string typed;
    // Added after the first show, and `showText` starts afresh, so letters of "old" typed before
    // this are not counted.
    shown<TypewriterPlayer>(thing)->characterVisible.add([&](char32_t character) { typed += char(character); });
    int ticks = 0;
    // The manager has to be created before `Instance()` is asked for the handler.
    audio::BGMControlMgr::CreateBGMControlMgr();
    audio::BGMControlMgr::Instance()->customEventHandler.AddCustomEventListener(
        "tick", [&](const audio::EventArguments&, Value&) { ++ticks; });
    const auto& show = call.sVorkoUITextAnimatorPlayerComponent.showText;
    show(caller, thing.id(), "new");
    // The first letter comes at once and the next 0.1 seconds later: after 0.05 there is "n",
    // after 0.15 "ne".
    app.step(0.05);
    EXPECT_EQ(typed, "n");
    EXPECT_EQ(ticks, 0) << "letters sound in running games alone";
    settings::runtimeValue().setRunning(true);
    app.step(0.1);
    EXPECT_EQ(typed, "ne");
    EXPECT_EQ(ticks, 1);
    // Were an unchanged text ignored, typing would go on with "w" instead of "n".
    show(caller, thing.id(), "new");
    app.step(0.05);
    EXPECT_EQ(typed, "nen") << "the same text begins anew";
}

// In the editor both components follow the running flag, and at once: no step lies between the
// change and the checks.
TEST_F(VorkoTexts, StandStillInTheEditorUntilTheGameRuns) {
    settings::setting().IsElectronEditor = true;
    auto& thing = text("text", "").with(kType_sVorkoUITextAnimatorPlayerComponent);
    world.show();
    // The last round switches off again, which a component that merely starts disabled would not
    // pass.
    for (const bool running : {false, true, false}) {
        settings::runtimeValue().setRunning(running);
        EXPECT_EQ(shown<TextAnimator>(thing)->enabled(), running);
        EXPECT_EQ(shown<TypewriterPlayer>(thing)->enabled(), running);
    }
}

} // namespace
