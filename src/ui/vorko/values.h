// The engine's values as the toolkit has them. Enumerations have the same numbers on both sides.
#pragma once
#include "bindings/convert.h"
#include "stage/ui/selectable.h"

namespace ui {

// Becomes whichever enumeration is asked for.
struct Enumerator {
    std::int32_t number;
    template <class E>
        requires std::is_enum_v<E>
    operator E() const {
        return E(number);
    }
};

// None for a number below 0, and for one that names nothing.
struct VorkoUITextureBinding {
    static stage::Asset<stage::Texture> convert(int texture);
};
struct VorkoUIRenderTextureBinding {
    static stage::Asset<stage::Texture> getRenderTexture(int renderTexture);
};
// None, too, for one whose rectangle lies outside its texture; that is logged.
struct VorkoUISpriteBinding {
    static stage::Asset<stage::Sprite> convert(const native::sVorkoUISprite& sprite);
};
struct VorkoUIColorBlockBinding {
    static stage::SelectableColors convert(const native::sVorkoUIColorBlock& colors);
};
struct VorkoUISpriteStateBinding {
    static stage::SelectableSprites convert(const native::sVorkoUISpriteState& sprites);
};

// x, y, width, height
inline stage::Rect rectOf(const stage::Vector4& v) { return {v.x, v.y, v.z, v.w}; }

template <class T> decltype(auto) shown(const T& value) {
    if constexpr (std::is_enum_v<T>)
        return Enumerator{std::int32_t(value)};
    else if constexpr (std::is_same_v<T, native::sVorkoUISprite>)
        return VorkoUISpriteBinding::convert(value);
    else if constexpr (std::is_same_v<T, native::sVorkoUIColorBlock>)
        return VorkoUIColorBlockBinding::convert(value);
    else if constexpr (std::is_same_v<T, native::sVorkoUISpriteState>)
        return VorkoUISpriteStateBinding::convert(value);
    else if constexpr (requires { engine::convert(value); })
        return engine::convert(value);
    else
        return T(value);
}
template <class T> using Shown = decltype(shown(std::declval<const T&>()));

} // namespace ui
