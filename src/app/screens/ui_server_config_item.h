// One of the servers to choose from.
#pragma once
#include "stage/ui/image.h"
#include "stage/ui/text.h"

namespace app {

// Shows one entry as a text and a coloured image, and passes a click on to whoever listens.
class UiServerConfigItem : public stage::Script {
public:
    struct UiItemData {
        std::string name;
        stage::Color color;
    };

    stage::Ref<stage::Text> m_text;
    stage::Ref<stage::Image> m_image;
    // May stay empty, and a click then does nothing. It receives the clicked item, so one handler
    // can serve several items.
    std::function<void(const stage::Ref<UiServerConfigItem>&)> onChoosedEvent;

    void setItemData(const UiItemData& data) {
        setTitle(data.name);
        setColor(data.color);
    }
    void setTitle(const std::string& title) { m_text->setText(title); }
    void setColor(const stage::Color& color) { m_image->setColor(color); }
    void OnClick() {
        if (onChoosedEvent) onChoosedEvent(this);
    }

    DESCRIBE(UiServerConfigItem, m_text, m_image)
};

} // namespace app
