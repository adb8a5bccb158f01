// Brings the letters of a rich text to life. Its tags stand in the text:
//
//     <wave>go up and down</wave>   <in=fade>come in by and by</in>
//
// The effects are those of text_effects.h, and presets by their own tags.
#pragma once
#include "stage/ui/mesh_effect.h"
#include "stage/ui/rich_text.h"
#include "stage/ui/text_effects.h"
#include <map>

namespace stage {

struct MarkupTag;

enum class AnimatorTime : std::int32_t { scaled, unscaled };
enum class AnimatorUpdate : std::int32_t { automatic, manual }; // in every frame, or by `advance` alone

struct TextAnimatorValues {
    bool useDynamicScaling = true; // larger letters move farther
    AnimatorTime timeScale{};
    bool isResettingEffectsOnNewText = true;
    AnimatorUpdate updateMode{};
    float effectIntensityMultiplier = 1;
    // For letters without a tag of the kind. Nobody takes letters away again one by one.
    std::vector<std::string> tagsFallbackBehaviors, tagsFallbackAppearances, tagsFallbackDisappearances;
    AppearanceValues appearances;
    BehaviorValues behaviors;
    std::vector<TextPreset> localAppearancePresets, localBehaviorPresets;
};

class TextAnimator : public MeshEffect, public MarkupReader {
public:
    const TextAnimatorValues& values() const { return m_values; }
    void setValues(TextAnimatorValues values);
    float referenceFontSize = 36; // at which letters move as far as the values say

    Ref<RichText> text() const { return object()->component<RichText>(); }
    // All at once, or each letter when its time has come.
    void hideAll();
    void showAll();
    void show(int character);
    bool shows(int character) const;

    void advance(float seconds);

    void onUpdate() override;
    void readMarkup(std::u32string_view text, std::vector<RichLook>& looks) override;
    void modifyMesh(VertexBuilder& builder) override;

private:
    enum Kind { in, during };
    struct Stretch {
        Kind kind;
        int begin, end; // characters
        TextEffect effect;
    };
    using Open = std::map<std::string, std::vector<std::size_t>>; // stretches that no tag has closed yet, by its name

    TextEffect find(Kind kind, std::string_view tag) const;
    bool take(const MarkupTag& tag, Open& open);
    // Whether any effect goes on.
    bool apply(Kind kind, int character, Letter& letter, const LetterMoment& at) const;

    TextAnimatorValues m_values;
    std::u32string m_text;
    std::vector<Stretch> m_stretches;
    std::vector<TextEffect> m_fallbacks[2]; // by kind
    std::vector<float> m_shownAt;           // of each character; infinite: not yet
    float m_time = 0;
    bool m_moves = false;

    DESCRIBE(TextAnimator, m_values, referenceFontSize)
};

} // namespace stage
