// How developers' windows look: dark glass over the game, small and bright letters. Two units are one point of a phone.
#pragma once
#include "app/screens/look.h"

namespace diagnostics::look {

using app::look::filling;
using app::look::part;
using app::look::place;
using stage::Color;
using stage::Parent;
using stage::Ref;
using stage::SceneObject;

inline constexpr Color glass{0.05f, 0.07f, 0.1f, 0.98f}, raised{0.2f, 0.25f, 0.31f, 1}, ink{0.93f, 0.95f, 0.97f, 1},
    quietInk{0.6f, 0.67f, 0.74f, 1}, accent{0.17f, 0.96f, 0.82f, 1}, chosen{0.12f, 0.56f, 1, 0.59f};
inline constexpr int letters = 19;
inline constexpr float lineHeight = 28, controlHeight = 40;

// Registers a template with a canvas of its own, above all else. Its shorter side has 720 units.
void addWindow(const std::string& path, void (*build)(const Ref<SceneObject>& root));

// Keeps fingers from the game behind it.
Ref<stage::Image> panel(const char* name, const Parent& parent);
// What is put into it stands in a column, and it gets as high as that.
Ref<SceneObject> column(const Ref<SceneObject>& object, int padding = 0, float spacing = 0);
// Parts side by side, each as wide as it asks for.
Ref<SceneObject> row(const char* name, const Parent& parent, float spacing = 8);
// Asks a layout for this much room; below 0 for none in particular.
void wish(const Ref<SceneObject>& object, float width, float height);

// One line, or as many as the text has. In a row, it takes what the others leave.
Ref<stage::Text> text(const char* name, const Parent& parent, const char* content = "", const Color& color = ink,
                      stage::TextAnchor anchor = stage::TextAnchor::middleLeft);
Ref<stage::Text> title(const char* content, const Parent& parent);
// A line with a caption at the left and, at the right, what is answered.
Ref<stage::Text> figure(const char* caption, const Parent& parent);

Ref<stage::Button> button(const char* name, const Parent& parent, const char* label);
Ref<stage::Toggle> toggle(const char* name, const Parent& parent, const char* label); // starts off
Ref<stage::Slider> slider(const char* name, const Parent& parent, float from, float to);
Ref<stage::Dropdown> dropdown(const char* name, const Parent& parent);
Ref<stage::InputField> inputField(const char* name, const Parent& parent, const char* placeholder);
// Its content is a column that scrolls.
Ref<stage::ScrollView> list(const char* name, const Parent& parent, float spacing = 0);

} // namespace diagnostics::look
