// The pages that games lay out themselves.
//
//     const Pages pages{world};
//     auto& screen = pages.screen();
//     auto& card = pages.panel("card", {-400, 0}, {300, 500}, rgb(0x22304a)).on(screen);
//     pages.text("Ice cream", {0, 200}, {260, 40}, 24, rgb(0xffffff)).on(card);
#pragma once
#include "native/engine/builders/world.h"

namespace standin {

constexpr Color faint(Color color, float alpha) { return {color.r, color.g, color.b, alpha}; }

// White where the point, from -1 to 1, is inside, with a soft edge.
template <class Distance> Texture stencil(Distance distance) {
    constexpr int side = 128;
    std::vector<Color> colors;
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) {
            const Vector2 point{(float(x) + 0.5f) / side * 2 - 1, (float(y) + 0.5f) / side * 2 - 1};
            colors.push_back(faint(Color::white, stage::clamp(0.5f - distance(point) * side / 2, 0, 1)));
        }
    Texture texture = painted(side, std::move(colors));
    texture.levels.resize(1); // the coarser ones would show their fields
    return texture;
}

// The elements of one game, with the looks that they share. Places count from the middle of what an element is on.
struct Pages {
    World& world;
    const Resource& round = world.texture(stencil([](Vector2 p) { return std::hypot(p.x, p.y) - 0.96f; }));
    static Value sprite(const Resource& texture) { return part(texture, {0, 0, 512, 512}, 100); }
    // With corners of so many units.
    Value rounded(float corner) const { return part(round, {0, 0, 512, 512}, 250 / corner * 100, 250); }
    Value plain() const { return part(round, {192, 192, 128, 128}, 100); }
    static Value part(const Resource& texture, sVector4 pixels, float pixelsPerUnit, float border = 0) {
        return [=, &texture](const Arguments&) {
            return sVorkoUISprite{pixelsPerUnit, texture.id, {border, border, border, border}, pixels};
        };
    }

    static Thing& image(Thing& thing, Color color, Value sprite, eUIImageType type = eUIImageType::kSimple,
                        float amount = 1, eUIImageFillMethod method = eUIImageFillMethod::kHorizontal) {
        return thing.with(kType_sVorkoUIImageComponent,
                          {{"__color", record(color)},
                           {"__sprite", std::move(sprite)},
                           {"__imageType", type},
                           {"__fillAmount", amount},
                           {"__fillMethod", method},
                           {"__fillOrigin", method == eUIImageFillMethod::kRadial360 ? 2 : 0},
                           {"__fillClockwise", true},
                           {"__fillCenter", true},
                           {"__raycastTarget", true},
                           {"__pixelsPerUnitMultiplier", 1}});
    }
    Thing& panel(std::string name, Vector2 middle, Vector2 size, Color color, float corner = 14) const {
        return image(world.vorkoWidget(std::move(name), middle, size), color, rounded(corner), eUIImageType::kSliced);
    }
    Thing& text(std::string text, Vector2 middle, Vector2 size, int points, Color color,
                eUITextAlignment alignment = eUITextAlignment::kMiddleLeft) const {
        Thing& thing = world.vorkoWidget(text, middle, size);
        return thing.with(kType_sVorkoUITextComponent, {{"__text", text},
                                                        {"__font", "Poppins-SemiBold"},
                                                        {"__fontSize", points},
                                                        {"__color", record(color)},
                                                        {"__alignment", alignment},
                                                        {"__lineSpacing", 1},
                                                        {"__horizontalOverflow", eVorkoUIHorizontalWrapMode::kOverflow},
                                                        {"__verticalOverflow", eVorkoUIVerticalWrapMode::kOverflow}});
    }
    // With markup, and pictures among the letters: "<sprite=0> 12" is a coin and a number.
    Thing& rich(std::string text, std::string font, Vector2 middle, Vector2 size, float points, Color color,
                eVorkoUITMPAlignment alignment, Color outline = Color::black, float outlineWidth = 0) const {
        return world.vorkoWidget("rich text", middle, size)
            .with(kType_sVorkoUITMPTextComponent, {{"__text", std::move(text)},
                                                   {"__font", std::move(font)},
                                                   {"__fontSize", points},
                                                   {"__color", record(color)},
                                                   {"__richText", true},
                                                   {"__alignment", alignment},
                                                   {"__faceColor", record(Color::white)},
                                                   {"__faceTex", -1},
                                                   {"__faceTexScale", sVector2{1, 1}},
                                                   {"__faceDilate", outlineWidth * 0.4f},
                                                   {"__outlineColor", record(outline)},
                                                   {"__outlineTex", -1},
                                                   {"__outlineTexScale", sVector2{1, 1}},
                                                   {"__outlineWidth", outlineWidth}});
    }
    // With an outline, typed letter by letter.
    Thing& speech(std::string text, Vector2 middle, Vector2 size, float points, Color color, Color outline) const {
        return rich(std::move(text), "Vorko_UI_CN_Regular SDF", middle, size, points, color,
                    eVorkoUITMPAlignment::kCenter, outline, 0.5f)
            .with(kType_sVorkoUITextAnimatorComponent, {{"__useDynamicScaling", true},
                                                        {"__effectIntensityMultiplier", 1},
                                                        {"__waveAmplitude", 4},
                                                        {"__waveFrequency", 4},
                                                        {"__waveWaveSize", 0.6f}})
            .with(kType_sVorkoUITextAnimatorPlayerComponent,
                  {{"__useTypeWriter", true},
                   {"__startTypewriterMode", eStartTypewriterMode::kAutomaticallyFromAllEvents},
                   {"__waitForNormalChars", 0.03f},
                   {"__waitMiddle", 0.2f},
                   {"__waitLong", 0.4f}});
    }
    // What a plain text says from now on.
    void write(const Thing& text, const std::string& words) const {
        world.engine().callbacks().sVorkoUITextComponent.mirel_set_text(text.part, text.id(), words.c_str());
    }
    // Which colour a picture has from now on.
    void paint(const Thing& image, Color color) const {
        const auto& change = world.engine().callbacks().sVorkoUIImageComponent;
        change.mirel_set_color(image.part, image.id(), record(color));
    }
    // What a speech says from now on.
    void tell(const Thing& speech, const std::string& words) const {
        const auto& change = world.engine().callbacks().sVorkoUITextAnimatorPlayerComponent;
        change.showText(speech.part, speech.id(), words.c_str());
    }
    // On the screen, 720 units to its shorter side, or in the world. Pages of widgets.h lie over one on the screen, and
    // take its touches, unless its sVorkoUICanvasComponent has a higher `__sortingOrder` than theirs: 1 for the first.
    Thing& canvas(std::string name, eCanvasRenderMode mode, Vector2 middle = {}, Vector2 size = {}) const {
        return world.vorkoWidget(std::move(name), middle, size)
            .with(kType_sVorkoUICanvasComponent, {{"__renderMode", mode}, {"__planeDistance", 100}})
            .with(kType_sVorkoUICanvasScalerComponent, {{"__uiScaleMode", eCanvasUIScaleMode::kScaleWithScreenSize},
                                                        {"__referenceResolution", sVector2{720, 720}},
                                                        {"__screenMatchMode", eCanvasScreenMatchMode::kExpand},
                                                        {"__referencePixelsPerUnit", 100},
                                                        {"__dynamicPixelsPerUnit", 1}});
    }
    // On the screen, as far as no notch hides it.
    Thing& screen() const {
        const Thing& whole = canvas("pages", eCanvasRenderMode::kScreenSpaceOverlay);
        return world.vorkoWidget("safe").on(whole).with(kType_sVorkoUISafePaddingComponent,
                                                        {{"__enable", true}, {"__influence", 1}});
    }
};

// Counts its place from this point of what it is on, no longer from the middle: from (0, 0) at the lower left to (1,
// 1). On the screen it then stays at its edge however the phone is held.
inline Thing& from(Vector2 point, Thing& thing) {
    const sVector2 anchor{point.x, point.y};
    return thing.set("__anchorMin", anchor).set("__anchorMax", anchor);
}

// Its children one below or beside the other. Padding goes round from the top.
inline Thing& rows(Thing& thing, eSandboxType layout, sVector4 padding, float spacing) {
    return thing.with(layout)
        .with(kType_sVorkoUILayoutGroupComponent,
              {{"__padding", padding}, {"__childAlignment", eLayoutGroupChildAlignment::kUpperLeft}})
        .with(kType_sVorkoUIHorizontalOrVerticalLayoutGroupComponent,
              {{"__spacing", spacing}, {"__childControlWidth", true}, {"__childForceExpandWidth", true}});
}

} // namespace standin
