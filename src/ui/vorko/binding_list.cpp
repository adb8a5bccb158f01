/*
 * Names the bindings in one list and expands it twice, once to declare their make functions and
 * once to call them, so that both follow the same order. BINDING, in the files of the bindings,
 * defines the functions that are declared here. The first call of vorkoUIBindings() makes the
 * bindings, and each constructor runs its rows, which fill the engine's setter callbacks. The
 * place of a name in the list also decides when its binding runs on a new element.
 */
#include "ui/vorko/binding_list.h"
#include "stage/scene/of_app.h"

namespace ui {

// The last ones look for a component of a base class, which one of the others has made.
#define VORKO_UI_BINDINGS(ROW)                                                                                         \
    ROW(VorkoUIAspectRatioFitter)                                                                                      \
    ROW(VorkoUIButtonBinding)                                                                                          \
    ROW(VorkoUIButtonExtBinding)                                                                                       \
    ROW(VorkoUICanvasBinding)                                                                                          \
    ROW(VorkoUICanvasGroupBinding)                                                                                     \
    ROW(VorkoUICanvasScalerBinding)                                                                                    \
    ROW(VorkoUIContentSizeFitter)                                                                                      \
    ROW(VorkoUIDropdownBinding)                                                                                        \
    ROW(VorkoUIGridLayoutGroupBinding)                                                                                 \
    ROW(VorkoUIHorizontalLayoutGroupBinding)                                                                           \
    ROW(VorkoUIImageBinding)                                                                                           \
    ROW(VorkoUIInputFieldBinding)                                                                                      \
    ROW(VorkoUILayoutElementBinding)                                                                                   \
    ROW(VorkoUIMaskBinding)                                                                                            \
    ROW(VorkoUIVorkoJoystickBinding)                                                                                   \
    ROW(VorkoUIRawImageBinding)                                                                                        \
    ROW(VorkoUIRectTransformBinding)                                                                                   \
    ROW(VorkoUIBillboardBinding)                                                                                       \
    ROW(VorkoUISafePaddingFitter)                                                                                      \
    ROW(VorkoUIScrollBarBinding)                                                                                       \
    ROW(VorkoUIScrollRectBinding)                                                                                      \
    ROW(VorkoUISliderBinding)                                                                                          \
    ROW(VorkoUISoftMaskBinding)                                                                                        \
    ROW(VorkoUITMPTextBinding)                                                                                         \
    ROW(VorkoUITextBinding)                                                                                            \
    ROW(VorkoUITextAnimSoundWriterBinding)                                                                             \
    ROW(VorkoUITextAnimatorBinding)                                                                                    \
    ROW(VorkoUITextAnimatorPlayerBinding)                                                                              \
    ROW(VorkoUIToggleBinding)                                                                                          \
    ROW(VorkoUIToggleGroupBinding)                                                                                     \
    ROW(VorkoUIVerticalLayoutGroupBinding)                                                                             \
    ROW(VorkoUIVideoPlayerBinding)                                                                                     \
    ROW(VorkoUIHorizontalOrVerticalLayoutGroupBinding)                                                                 \
    ROW(VorkoUILayoutGroupBinding)                                                                                     \
    ROW(VorkoUIMaskableGraphicBinding)                                                                                 \
    ROW(VorkoUISelectableBinding)

// For VorkoUISliderBinding this gives makeVorkoUISliderBinding(), the name that BINDING pastes
// together as well. A listed name without its BINDING compiles and then fails to link.
#define DECLARE(Name) std::unique_ptr<VorkoUIBinding> make##Name();
// Outside the unnamed namespace, because other files define the functions in ui; declared inside
// it, they would be different functions and stay undefined.
VORKO_UI_BINDINGS(DECLARE)

namespace {
// One object for ofApp to keep. Its constructor is the whole set-up, so whoever asks for it gets
// the finished list.
struct Bindings {
    // Owns the bindings through their base class, whose virtual destructor lets each be destroyed
    // as what it is.
    std::vector<std::unique_ptr<VorkoUIBinding>> m_vorkoUIBindings;
    Bindings() {
// The macro brings its own semicolon, as the list puts nothing between its rows.
#define MAKE(Name) m_vorkoUIBindings.push_back(make##Name());
        // For a new element with a slider, VorkoUISliderBinding makes the stage::Slider, and
        // VorkoUISelectableBinding, at the very end, finds it as a stage::Selectable and sets its
        // colours. The other way round, the latter would find nothing and return.
        VORKO_UI_BINDINGS(MAKE)
    }
};
} // namespace

// Hands out the list for reading, without a copy. A caller that needs just the effect may drop the
// result, as the start of the widgets does.
const std::vector<std::unique_ptr<VorkoUIBinding>>& vorkoUIBindings() {
    return stage::ofApp<Bindings>().m_vorkoUIBindings;
}

} // namespace ui
