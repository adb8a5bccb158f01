// How the letters of rich texts come and move. The engine never changes these values: they are read once.
#include "audio/tfmod_anim_sound_writer.h"
#include "bindings/render/classes.h"
#include "stage/core/each.h"
#include "ui/vorko/binding.h"
#include "ui/vorko/runtime_component_enabler.h"

namespace ui {
namespace {

// An empty curve becomes a default one here, so engine::convert is not called without a curve to
// read.
stage::Curve curveOf(const engine::sCurve& curve) { return curve ? engine::convert(curve) : stage::Curve(); }

// Keys come from the engine as one flat run of floats with a count of floats, not of keys. The
// loops below cut the run into keys.
stage::Gradient convert(const engine::sVorkoUIGradient& gradient) {
    if (!gradient) return {};
    float* keys = nullptr;
    std::vector<stage::Gradient::ColorKey> colors;
    int count = gradient.getColorKeys(&keys);
    // Five floats make a key: four for the color, the fifth for its place. The bound drops an
    // incomplete key at the end: a count of 12 gives keys at 0 and 5, and the last two floats are
    // left out.
    for (int i = 0; keys && i + 5 <= count; i += 5)
        colors.push_back({{keys[i], keys[i + 1], keys[i + 2], keys[i + 3]}, keys[i + 4]});
    std::vector<stage::Gradient::AlphaKey> alphas;
    // Cleared so that the loop below can't read color keys as alpha keys if the next call leaves
    // the pointer as it was.
    keys = nullptr;
    count = gradient.getAlphaKeys(&keys);
    // Two floats make a key here, so a count of 5 gives two keys and drops the last float.
    for (int i = 0; keys && i + 2 <= count; i += 2) alphas.push_back({keys[i], keys[i + 1]});
    return {std::move(colors), std::move(alphas), stage::Gradient::Mode(gradient.mode())};
}

// What is missing is switched off.
stage::LetterCurve convert(const engine::sVorkoUITextAnimatorFloatCurve& from) {
    if (!from) return {};
    stage::LetterCurve curve{from.enabled(), curveOf(from.curve()), from.charsTimeOffset(), from.amplitude()};
    // Set after the conversion, so the curve loops whatever the engine's curve says, also when
    // that one is empty.
    curve.curve.loops = true;
    return curve;
}
stage::LetterColors convert(const engine::sVorkoUITextAnimatorColorCurve& from) {
    if (!from) return {};
    return {from.enabled(), convert(from.gradient()), from.duration(), from.charsTimeOffset()};
}

// Starts from a default preset, which is also the answer for an empty one. A missing tag becomes
// an empty text.
stage::TextPreset convert(const engine::sVorkoUITextAnimatorPreset& from) {
    stage::TextPreset preset;
    if (!from) return preset;
    preset.effectTag = from.effectTag().value_or("");
// The argument replaces both the field and the getter, so they must have the same name. The
// overload of convert follows from the getter's type: color takes the one for color curves, the
// other names the one for float curves.
#define CONVERT(name) preset.name = convert(from.name())
    EACH(CONVERT, movementX, movementY, movementZ, scaleX, scaleY, rotX, rotY, rotZ, color);
    return preset;
}
stage::TextPreset convert(const engine::sVorkoUITextAnimatorBehaviorPreset& from) {
    // The cast picks the overload for the base type. Without it this function would call itself
    // without end.
    stage::TextPreset preset = convert(static_cast<const engine::sVorkoUITextAnimatorPreset&>(from));
    // Behaviors get an emission even if the engine has none for them. The conversion above, which
    // appearances use directly, doesn't fill it in.
    preset.emission.emplace();
    // An empty preset isn't asked for its emission; a default control takes its place in the test.
    if (const auto emission = from ? from.emission() : engine::sVorkoUITextAnimatorEmissionControl())
        preset.emission = {emission.cycles(), curveOf(emission.attackCurve()), curveOf(emission.decayCurve()),
                           emission.overrideDuration(), emission.continueForever()};
    return preset;
}

// Of a list that the engine hands out one by one.
template <class Get> auto listOf(int size, Get get) {
    // decltype takes the type of get's result without calling it, so a size of 0 never asks for an
    // element and gives an empty list.
    std::vector<decltype(get(0))> list;
    for (int i = 0; i < size; ++i) list.push_back(get(i));
    return list;
}

// Both getters go through listOf, but the overload of convert differs with the type of preset:
// behaviors come with an emission, appearances without.
struct PresetBinding {
    using Animator = engine::sVorkoUITextAnimatorComponent;
    static std::vector<stage::TextPreset> getBehaviorPresets(const Animator& from) {
        return listOf(from.localBehaviorPresetsSize(),
                      [&](int i) { return convert(from.getLocalBehaviorPresetAt(i)); });
    }
    static std::vector<stage::TextPreset> getAppearancePresets(const Animator& from) {
        return listOf(from.localAppearancePresetsSize(),
                      [&](int i) { return convert(from.getLocalAppearancePresetAt(i)); });
    }
};

// A tag without a value stays in the list as an empty text, so the places in the list remain those
// of the engine.
template <class Get> std::vector<std::string> getTagsFromCpp(int size, Get get) {
    return listOf(size, [&](int i) { return get(i).value_or(""); });
}

} // namespace

// These three paste the name behind two underscores for the getter and use it unchanged for the
// field. Values pass through shown, which turns an enumeration into an Enumerator, and that
// becomes the enumeration type of the field it is assigned to.
#define COPY(name) values.name = shown(from.__##name())
#define COPY_APPEARANCE(name) values.appearances.name = shown(from.__##name())
#define COPY_BEHAVIOR(name) values.behaviors.name = shown(from.__##name())

BINDING(VorkoUITextAnimatorBinding, sVorkoUITextAnimatorComponent, stage::TextAnimator) {
    target = Target::madeOnce;
    create.push_back([](const From& from, To& to) {
        RuntimeComponentEnabler::Add(to);
        // Everything is gathered here first and handed over in one setValues at the end, so the
        // animator isn't given a half-filled set.
        stage::TextAnimatorValues values;
        EACH(COPY, useDynamicScaling, timeScale, isResettingEffectsOnNewText, updateMode, effectIntensityMultiplier);
        values.tagsFallbackBehaviors =
            getTagsFromCpp(from.tagsFallbackBehaviorsSize(), [&](int i) { return from.getTagsFallbackBehaviorAt(i); });
        values.tagsFallbackAppearances = getTagsFromCpp(from.tagsFallbackAppearancesSize(),
                                                        [&](int i) { return from.getTagsFallbackAppearanceAt(i); });
        values.tagsFallbackDisappearances = getTagsFromCpp(
            from.tagsFallbackDisappearancesSize(), [&](int i) { return from.getTagsFallbackDisappearanceAt(i); });
        EACH(COPY_APPEARANCE, sizeDuration, sizeAmplitude, fadeDuration, verticalExpandDuration, verticalFromBottom,
             horizontalExpandDuration, horizontalExpandStart, diagonalExpandDuration, diagonalFromBttmLeft, offsetDir,
             offsetDuration, offsetAmplitude, rotationDuration, rotationStartAngle, randomDirDuration,
             randomDirAmplitude);
        EACH(COPY_BEHAVIOR, wiggleAmplitude, wiggleFrequency, waveFrequency, waveAmplitude, waveWaveSize, angleSpeed,
             angleDiffBetweenChars, swingAmplitude, swingFrequency, swingWaveSize, shakeStrength, shakeDelay,
             behaviorSizeAmplitude, sizeFrequency, sizeWaveSize, slideAmplitude, slideFrequency, slideWaveSize,
             bounceAmplitude, bounceFrequency, bounceWaveSize, hueShiftSpeed, hueShiftWaveSize, fadeDelay,
             dangleAmplitude, dangleFrequency, dangleWaveSize, dangleAnchorBottom, pendAmplitude, pendFrequency,
             pendWaveSize, pendInverted);
        values.localBehaviorPresets = PresetBinding::getBehaviorPresets(from);
        values.localAppearancePresets = PresetBinding::getAppearancePresets(from);
        to.setValues(std::move(values));
    });
    // The size belongs to the text and not to the animator's own values, so it is read from there
    // in this later step. Without a text, referenceFontSize stays as it was.
    postCreate.push_back([](const From&, To& to) {
        if (to.text()) to.referenceFontSize = to.text()->settings().fontSize;
    });
}

BINDING(VorkoUITextAnimatorPlayerBinding, sVorkoUITextAnimatorPlayerComponent, stage::TypewriterPlayer) {
    target = Target::madeOnce;
    create.push_back([](const From& from, To& to) {
        // The player works with an animator, so a missing one is added to the same object and
        // enabled before the player itself.
        if (!to.animator()) RuntimeComponentEnabler::Add(*to.object()->add<stage::TextAnimator>());
        RuntimeComponentEnabler::Add(to);
        stage::TypewriterValues values;
        EACH(COPY, useTypeWriter, startTypewriterMode, resetTypingSpeedAtStartup, canSkipTypewriter,
             hideAppearancesOnSkip, triggerEventsOnSkip, waitForNormalChars, waitLong, waitMiddle,
             avoidMultiplePunctuactionWait, waitForNewLines, disappearanceOrientation,
             useTypewriterWaitForDisappearances, disappearanceSpeedMultiplier);
        to.setValues(values);
    });
    // The engine names the element by id, and the player is looked up from it. The lambda holds
    // its own copy of the text, and a missing text is shown as an empty one.
    From::showText = [](int id, stage::OptText text) {
        VorkoUIManager::getComponent<To>(id, [text](To& player) { player.showText(text.value_or("")); });
    };
}

BINDING(VorkoUITextAnimSoundWriterBinding, sVorkoUITextAnimatorSoundWriterComponent, audio::TFMODAnimSoundWriter) {
    // Without an event from the engine the writer gets an empty name.
    create.push_back(
        [](const From& from, To& to) { to.characterAudioEvent = from.__characterAudioEvent().value_or(""); });
}

} // namespace ui
