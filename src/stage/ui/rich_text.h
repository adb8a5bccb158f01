// Text with outlines, textures and much markup, from letters that are distance fields: sharp at any size.
#pragma once
#include "stage/ui/link_source.h"
#include "stage/ui/pointer_events.h"
#include "stage/ui/rich_markup.h"
#include "stage/ui/sprite.h"
#include "stage/ui/text_graphic.h"

namespace stage {

// Its mesh has a quad for each character, the corners clockwise from the upper left one, and behind these the bars
// under and over them. Face and outline are values of its material: _FaceColor, _OutlineWidth and the like, see
// ui.shader. Without one of its own that is its font's, which all such texts share.
class RichText : public TextGraphic<RichTextSettings, RichLayout>, public LinkSource {
public:
    // Where the text goes on that has no more room here, in the mode for that.
    Ref<RichText> linkedText() const { return m_linkedText; }
    void setLinkedText(const Ref<RichText>& text);
    // Pictures for <sprite=0>, <sprite=1> ...: squares side by side.
    const Asset<Sprite>& spriteAsset() const { return m_spriteAsset; }
    void setSpriteAsset(const Asset<Sprite>& sprites);

    // Reads the text again and lays it out, on an inactive object too.
    void rebuildNow();

    float preferredWidth() const override;
    float preferredHeight() const override;

protected:
    void leaving() override {
        setLinkedText({});
        TextGraphic::leaving();
    }
    Asset<Material> standardMaterial() const override;
    RichLayout makeLayout() override;
    void buildMesh(VertexBuilder& builder) override;

private:
    RichMarkup read() const;
    // What it shows in place of its own words: a text that began elsewhere.
    struct Continuation {
        std::string text;
        int start;
        bool operator==(const Continuation&) const = default;
    };
    void goOnWith(const std::optional<Continuation>& continuation);
    const std::string& words() const { return m_continuation ? m_continuation->text : text(); }
    void clicked(PointerData& data);

    Ref<RichText> m_linkedText;
    Asset<Sprite> m_spriteAsset;
    std::optional<Continuation> m_continuation;
    std::vector<std::string> m_links;
    Ref<EventTrigger> m_clicks; // there, so that only texts with links take clicks away from what lies below

    DESCRIBE(RichText, base(TextGraphic), m_linkedText, m_spriteAsset)
};

} // namespace stage
