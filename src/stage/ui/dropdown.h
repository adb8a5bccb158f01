// Shows one of several options, and all of them in a list when it is clicked.
#pragma once
#include "stage/ui/canvas_group.h"
#include "stage/ui/text.h"
#include "stage/ui/toggle.h"

namespace stage {

struct DropdownOption {
    std::string text;
    Asset<Sprite> image;

    DESCRIBE(DropdownOption, text, image)
};

// The list is a copy of the template, an inactive object: the toggle in it is copied for each option.
struct DropdownParts {
    Ref<Text> captionText;
    Ref<Image> captionImage;
    Ref<RectTransform> listTemplate;
    Ref<Text> itemText; // in the template
    Ref<Image> itemImage;

    DESCRIBE(DropdownParts, captionText, captionImage, listTemplate, itemText, itemImage)
};

class Dropdown : public Selectable, public PointerClickHandler {
public:
    Event<int> valueChanged;
    float alphaFadeSpeed = 0.15f; // seconds that the list takes to come or go

    const std::vector<DropdownOption>& options() const { return m_options; }
    void setOptions(std::vector<DropdownOption> options);
    // Kept within the options. Without any it waits for them, and nobody hears of it.
    int value() const { return m_value; }
    void setValue(int value);

    const DropdownParts& parts() const { return m_parts; }
    template <class T> void set(T DropdownParts::* part, const std::type_identity_t<T>& to) {
        m_parts.*part = to;
        showCaption();
    }

    bool isOpen() const { return bool(m_blocker); }
    void open();
    void close();

    void onPointerClick(PointerData& data) override;
    void onEnable() override;
    void onDisable() override;

private:
    void showCaption();
    void fillList();
    void keepOnScreen(const Canvas& screen);
    Routine<> fade(Ref<CanvasGroup> list, float from, float to);

    std::vector<DropdownOption> m_options;
    std::int32_t m_value = 0;
    DropdownParts m_parts;
    Ref<SceneObject> m_list, m_blocker; // the latter takes all clicks beside the list
    Running m_fading;

    DESCRIBE(Dropdown, base(Selectable), alphaFadeSpeed, m_options, m_value, m_parts)
};

} // namespace stage
