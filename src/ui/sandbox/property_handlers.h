// What a widget does when a property of its entity has changed, by the engine's name of the property. A widget class
// adds its rows to those of its base; a row of its own takes the place of one of the same name:
//
//     const PropertyHandlers& UiImage::handlers() const {
//         static const auto all = UiBase::handlers().with<UiImage>({
//             {{"m_imageColor", "m_textureRef"}, &UiImage::m_imageInfoRefresh}, // a mark, for what belongs together
//             {{"m_fillAmount"}, [](UiImage& image) { image.m_img->setFillAmount(image.m_imageComp._fillAmount()); }},
//         });
//         return all;
//     }
#pragma once
#include <functional>
#include <initializer_list>
#include <map>
#include <string_view>

namespace ui {

class UiBase;

class PropertyHandlers {
public:
    using Handler = std::function<void(UiBase&)>;

    template <class Widget> struct Row {
        Row(std::initializer_list<std::string_view> properties, std::function<void(Widget&)> changed)
            : properties(properties)
            , changed(std::move(changed)) {}
        Row(std::initializer_list<std::string_view> properties, bool Widget::* mark)
            : Row(properties, [mark](Widget& widget) { widget.*mark = true; }) {}

        std::initializer_list<std::string_view> properties;
        std::function<void(Widget&)> changed;
    };

    template <class Widget> PropertyHandlers with(std::initializer_list<Row<Widget>> rows) const {
        PropertyHandlers all = *this;
        for (const Row<Widget>& row : rows)
            for (const std::string_view property : row.properties)
                all.m_byName[property] = [changed = row.changed](UiBase& widget) {
                    changed(static_cast<Widget&>(widget));
                };
        return all;
    }

    // Null where a property means nothing to the class.
    const Handler* find(std::string_view property) const {
        const auto found = m_byName.find(property);
        return found == m_byName.end() ? nullptr : &found->second;
    }

private:
    std::map<std::string_view, Handler> m_byName;
};

} // namespace ui
