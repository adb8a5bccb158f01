// Small scripts that screens put on their UI objects; each does one thing.
#pragma once
#include "stage/ui/image.h"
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

// Covers its rectangle with a picture, which is another one on a screen that lies than on one that stands.
class UiResolutionAdaptor : public stage::Script {
public:
    stage::Ref<stage::Image> m_image;
    std::string m_portrait, m_landscape; // paths of textures; without one, the picture stays

    void onStart() override;
    void onUpdate() override;

private:
    void SwitchLandscapeAndPortrait(stage::Int2 from, stage::Int2 to);
    void UpdateRect();
    stage::Vector2 ownSize() const { return object()->component<stage::RectTransform>()->size(); }

    stage::Int2 m_screen;
    stage::Vector2 m_size;

    DESCRIBE(UiResolutionAdaptor, m_image, m_portrait, m_landscape)
};

// The console for developers: half as wide and half as high as the screen, and dragged about.
class UiConsoleWindow : public stage::Script {
public:
    // The one of the scene, or none.
    static stage::Ref<UiConsoleWindow> instance();

    bool isDragging = false;

    void onStart() override;
    void updateLocalPosition(const stage::Vector3& delta);
};

// A mark: touches go neither to this object nor to the game's UI behind it.
class ProtectUIPenetrate : public stage::Script {};

} // namespace ui
