// How the app's own screens look, and what their templates are built from. Two units are one point of a phone.
#pragma once
#include "stage/ui/control_factory.h"
#include "stage/ui/layout_group.h"

namespace app::look {

using stage::Color;
using stage::Parent;
using stage::Ref;
using stage::SceneObject;

inline constexpr Color ink{0.11f, 0.13f, 0.18f, 1}, quietInk{0.42f, 0.45f, 0.52f, 1}, paper{1, 1, 1, 1},
    quiet{0.93f, 0.94f, 0.96f, 1}, accent{0.18f, 0.44f, 0.93f, 1}, night{0.13f, 0.15f, 0.2f, 0.94f},
    veil{0.04f, 0.05f, 0.09f, 0.55f};
// Of texts on a picture, and what the picture grows dark to.
inline constexpr Color softPaper{0.8f, 0.83f, 0.92f, 1}, dark{0.07f, 0.08f, 0.14f, 1};

enum class Weight { regular, semiBold };

// Registers a template that is built when it is first asked for. It fills its canvas unless it says otherwise.
void addScreen(const std::string& path, void (*build)(const Ref<SceneObject>& root));

Ref<SceneObject> part(const char* name, const Parent& parent);
Ref<SceneObject> filling(const char* name, const Parent& parent);
Ref<SceneObject> safe(const Parent& parent); // fills it as far as no notch hides it
// By the distances from two points of the parent, which are given as parts of its size.
void place(stage::RectTransform& rect, stage::Vector2 lower, stage::Vector2 fromLower, stage::Vector2 upper,
           stage::Vector2 fromUpper);
// With round corners, where it is not a picture. What feels the finger keeps it from the game.
Ref<stage::Image> plate(const char* name, const Parent& parent, const Color& color, float radius);
Ref<stage::Image> fillPlate(const Ref<SceneObject>& object, const Color& color, float radius);
Ref<stage::Image> picture(const char* name, const Parent& parent, float side);
Ref<stage::Image> coin(const Parent& parent, float side);
Ref<stage::Text> label(const char* name, const Parent& parent, int size, Weight weight = Weight::regular,
                       const Color& color = ink, stage::TextAnchor anchor = stage::TextAnchor::middleCenter);

// Of a dialog. A phone that lies on its side has no more room than that above the buttons.
inline constexpr float messageHeight = 440;
Ref<stage::Text> message(const Parent& card);
// Longer texts get smaller letters.
void shrinkToFit(const Ref<stage::Text>& text, int smallest);
void limitHeight(const Ref<stage::Text>& text, float height);

// Makes a button of it, which sounds, is marked for `UiTrack` by its name, and keeps touches from the game.
Ref<stage::Button> pressable(const Ref<SceneObject>& object);
enum class Emphasis { low, high };
Ref<stage::Button> button(const char* name, const Parent& parent, Emphasis emphasis);
Ref<stage::Text> labelOf(const Ref<stage::Button>& button);
// Left of its text.
Ref<stage::Image> addIcon(const Ref<stage::Button>& button, const char* sprite);
Ref<stage::Button> iconButton(const char* name, const Parent& parent, const char* sprite, float side);
Ref<stage::Button> closeButton(const Parent& parent, const Color& color); // a cross

// In a row, both are as wide as the others leave room for. The field's placeholder is a text, and the options may have
// markup.
Ref<stage::InputField> inputField(const char* name, const Parent& parent);
Ref<stage::Dropdown> dropdown(const char* name, const Parent& parent);
// Slides from one side to the other.
Ref<stage::Toggle> switchButton(const char* name, const Parent& parent);
// Buttons side by side on one ground. The indicator lies below the one in the middle.
struct Segments {
    // Of their texts.
    static constexpr Color colorDisabled{0.53f, 0.58f, 0.63f, 1}, colorSelected{1, 1, 1, 1},
        colorNormal{0.39607844f, 0.46666667f, 0.5254902f, 1};

    std::vector<Ref<stage::Button>> buttons;
    Ref<stage::RectTransform> indicator;

    // The indicator slides below this one; without one it goes to the middle, and the texts stay as they are.
    void choose(std::optional<std::size_t> chosen) const;
};
Segments segments(const char* name, const Parent& parent, float width, int count);

// Light on dark, to be placed by its ground. Its stripes move while it is filled.
struct ProgressBar {
    Ref<stage::Image> ground, fill, stripes;
    Ref<stage::Slider> slider;
};
ProgressBar progressBar(const Parent& parent, float height);
Ref<stage::Image> spinner(const char* name, const Parent& parent, float side); // turns while nobody knows how far it is
void moveStripes(const Ref<stage::Image>& stripes, float unitsInAFrame);       // in each frame

// In a row: as wide as the others leave room for.
void takeRest(const Ref<stage::Text>& text);

// Places what is put into the object, and makes it as high as that.
template <class Layout> Ref<Layout> arrange(const Ref<SceneObject>& object, int padding, float spacing);
// In the middle, as high as its content.
Ref<SceneObject> card(const Parent& parent, float width = 600);
// Dims what lies behind the object, and keeps touches from it.
void addVeil(const Ref<SceneObject>& object);
// On a veil over the whole root.
Ref<SceneObject> dialogCard(const Ref<SceneObject>& root, float width = 600);
Ref<SceneObject> buttonRow(const Ref<SceneObject>& card);
// For parts of different widths.
Ref<SceneObject> row(const char* name, const Parent& parent);
struct Header {
    Ref<stage::Text> title;
    Ref<stage::Button> close;
};
Header header(const Ref<SceneObject>& card);

// Gives the root the states "FadeIn" and "FadeOut"; the latter ends with `OnHideAnimationFinish`.
void addFading(const Ref<SceneObject>& root);

} // namespace app::look
