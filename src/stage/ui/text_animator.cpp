/*
 * Animates a rich text by changing the quads of its finished mesh. Reading the markup turns tags
 * into stretches of characters with an effect each, and finds fallbacks for letters that no tag
 * covers; building the mesh then runs these on the shown letters. Both share the clock m_time and
 * m_shownAt, the moment each character came. Passing time redraws the text only while the last
 * mesh reported an effect still going on. Effects refer into m_values, so they have to be made
 * anew whenever those are replaced.
 */
#include "stage/ui/text_animator.h"
#include "stage/device/platform.h"
#include "stage/ui/text_markup.h"
#include <limits>

namespace stage {

void TextAnimator::setValues(TextAnimatorValues values) {
    m_values = std::move(values);
    if (text()) text()->rebuildNow();
}

void TextAnimator::onUpdate() {
    const Clock& clock = platform().clock;
    if (m_values.updateMode != AnimatorUpdate::manual)
        advance(m_values.timeScale == AnimatorTime::unscaled ? clock.unscaledDelta : clock.delta);
}

void TextAnimator::advance(float seconds) {
    m_time += seconds;
    if (m_moves) setVerticesDirty();
}

void TextAnimator::hideAll() {
    std::fill(m_shownAt.begin(), m_shownAt.end(), infinity);
    setVerticesDirty();
}
void TextAnimator::showAll() {
    // Only letters still at infinity get the present time; those already there keep theirs and
    // don't come in again.
    std::replace(m_shownAt.begin(), m_shownAt.end(), infinity, m_time);
    setVerticesDirty();
}
void TextAnimator::show(int character) {
    // This also restarts the appearance of a letter that is already there. An index outside the
    // text throws, a negative one too, as the cast makes it huge.
    m_shownAt.at(std::size_t(character)) = m_time;
    setVerticesDirty();
}
bool TextAnimator::shows(int character) const { return m_shownAt.at(std::size_t(character)) < infinity; }

// ---- Tags

TextEffect TextAnimator::find(Kind kind, std::string_view tag) const {
    // Local presets are asked first, so one with the tag of a built-in effect takes its place.
    for (const TextPreset& preset : kind == in ? m_values.localAppearancePresets : m_values.localBehaviorPresets)
        if (!tag.empty() && sameText(preset.effectTag, tag)) return effectOf(preset);
    return kind == in ? appearance(tag, m_values.appearances) : behavior(tag, m_values.behaviors);
}

// False when it means nothing.
bool TextAnimator::take(const MarkupTag& tag, Open& open) {
    auto& sameName = open[tag.name];
    if (tag.closes) {
        if (sameName.empty()) return false;
        // With an opening tag from 0 to 6 and a closing one that begins at 8, the stretch is 6 to
        // 8, the end left out. One that is never closed runs to the end of the text.
        m_stretches[sameName.back()].end = int(tag.begin);
        sameName.pop_back();
        return true;
    }
    const Kind kind = tag.name == "in" ? in : during;
    TextEffect effect = find(kind, kind == in ? tag.value : tag.name);
    if (!effect) return false;
    sameName.push_back(m_stretches.size());
    m_stretches.push_back({kind, int(tag.end), std::numeric_limits<int>::max(), std::move(effect)});
    return true;
}

void TextAnimator::readMarkup(std::u32string_view text, std::vector<RichLook>& looks) {
    // Reading the same text again skips this, so hidden letters stay hidden and effects don't
    // start over.
    if (m_text != text) {
        m_text = text;
        if (m_values.isResettingEffectsOnNewText) m_time = 0;
        m_shownAt.assign(text.size(), m_time);
    }
    m_stretches.clear();
    Open open;
    std::size_t from = 0;
    while (const auto tag = findTag(text, from)) {
        const bool taken = looks[tag->begin].character && take(*tag, open); // or it is one of the text itself
        // A tag that isn't taken is stepped into by one character, so that another beginning
        // inside it is still found.
        from = taken ? tag->end : tag->begin + 1;
        for (std::size_t i = tag->begin; taken && i < tag->end; ++i) looks[i].character = 0;
    }
    for (const Kind kind : {in, during}) {
        m_fallbacks[kind].clear();
        for (const std::string& tag : kind == in ? m_values.tagsFallbackAppearances : m_values.tagsFallbackBehaviors)
            if (TextEffect effect = find(kind, tag)) m_fallbacks[kind].push_back(std::move(effect));
    }
}

// ---- Letters

bool TextAnimator::apply(Kind kind, int character, Letter& letter, const LetterMoment& at) const {
    bool tagged = false, goesOn = false;
    for (const Stretch& stretch : m_stretches) {
        if (stretch.kind != kind || character < stretch.begin || character >= stretch.end) continue;
        tagged = true;
        // The |= runs each effect even when an earlier one goes on. Nested stretches change the
        // same letter, in the order of their opening tags.
        goesOn |= stretch.effect(letter, at);
    }
    if (!tagged)
        for (const TextEffect& effect : m_fallbacks[kind]) goesOn |= effect(letter, at);
    return goesOn;
}

void TextAnimator::modifyMesh(VertexBuilder& builder) {
    const auto text = this->text();
    if (!text) return;
    const RichLayout& layout = text->layout();
    const std::size_t count = layout.characters.size(), quads = count + layout.bars.size();
    if (m_shownAt.size() != count || builder.vertices.size() < quads * 4) return; // others have changed it
    const float scale = m_values.useDynamicScaling && referenceFontSize > 0 ? layout.fontSize / referenceFontSize : 1;
    // Four corners in one point cover nothing, while the number of vertices stays the same.
    const auto hide = [&](std::size_t quad) {
        for (std::size_t i = 1; i < 4; ++i)
            builder.vertices[quad * 4 + i].position = builder.vertices[quad * 4].position;
    };

    m_moves = false;
    int number = 0;
    for (std::size_t i = 0; i < count; ++i) {
        if (layout.characters[i].line < 0) continue;
        // Hidden letters use up a number too, so a wave doesn't shift when they are shown.
        const LetterMoment at{number++, m_time, m_time - m_shownAt[i], m_values.effectIntensityMultiplier * scale};
        if (m_shownAt[i] == infinity) {
            hide(i);
            continue;
        }
        UiVertex* const vertices = &builder.vertices[i * 4];
        Letter letter;
        for (int corner = 0; corner < 4; ++corner) letter.corners[corner] = vertices[corner].position.xy();
        m_moves |= apply(in, int(i), letter, at);
        m_moves |= apply(during, int(i), letter, at);
        if (vertices->uv0.w > 0) letter.color = {1, 1, 1, letter.color.a}; // a picture has its own
        for (int corner = 0; corner < 4; ++corner) {
            vertices[corner].position = {letter.corners[corner].x, letter.corners[corner].y, 0};
            vertices[corner].color = times(vertices[corner].color, letter.color);
        }
    }
    for (std::size_t i = 0; i < layout.bars.size(); ++i)
        if (m_shownAt[layout.bars[i].last] == infinity) hide(count + i);
}

} // namespace stage
