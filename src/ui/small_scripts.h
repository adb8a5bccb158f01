// Small scripts that screens put on their UI objects; each does one thing.
#pragma once
#include "stage/ui/image.h"
#include "stage/ui/link_source.h"
#include "stage/ui/pointer_events.h"
#include "stage/ui/text.h"

namespace ui {

// Raises an event when one of the links of the text on its object is clicked.
class HyperlinkTextEvent : public stage::Script {
public:
    std::string link;
    stage::Event<> linkEvent;

    void onEnable() override;
    void onDisable() override;
    void OnHyperlinkTextInfo(const std::string& clicked);

private:
    stage::Ref<stage::Component> m_listened;

    DESCRIBE(HyperlinkTextEvent, link)
};

// One of several colours for the text on its object. An index beyond them is kept, and changes nothing.
class TextColorEnum : public stage::Script {
public:
    std::vector<stage::Color> m_Colors;

    int Idx() const { return m_Idx; }
    void setIdx(int index);
    stage::Ref<stage::Text> TextWidget() const { return object()->component<stage::Text>(); }

private:
    void RefreshSprite();

    std::int32_t m_Idx = 0;

    DESCRIBE(TextColorEnum, m_Colors, m_Idx)
};

// The same for the sprites of an image.
class ImageEnum : public stage::Script {
public:
    std::vector<stage::Asset<stage::Sprite>> m_Sprites;

    int Idx() const { return m_Idx; }
    void setIdx(int index);
    stage::Ref<stage::Image> ImageWidget() const { return object()->component<stage::Image>(); }

private:
    void RefreshSprite();

    std::int32_t m_Idx = 0;

    DESCRIBE(ImageEnum, m_Sprites, m_Idx)
};

// A click puts a text into the clipboard.
class CopyTextField : public stage::Script, public stage::PointerClickHandler {
public:
    stage::Ref<stage::Text> textField;

    void onPointerClick(stage::PointerData& data) override;

    DESCRIBE(CopyTextField, textField)
};

// A mark: touches go neither to this object nor to the game's UI behind it.
class ProtectUIPenetrate : public stage::Script {};

} // namespace ui
