// The sandbox UI as it is shown: every widget by the engine's id and by its scene object, and the objects of the first
// scene that the widgets are put below.
#pragma once
#include "foundation/sandbox_behaviour.h"
#include "settings/answers.h"
#include "stage/core/event.h"
#include "stage/scene/resources.h"
#include "ui/sandbox/ui_canvas_list.h"
#include <set>
#include <unordered_map>

namespace ui {

class UiRuntime : public foundation::SandboxBehaviour {
public:
    // The one that woke last; none without the first scene.
    static stage::Ref<UiRuntime> Instance();

    // Set by the scene.
    Object UiRoot;                      // editor and developer tools put their windows directly below it
    Object UiCanvasRoot;                // of all widgets, which are shown or hidden with it
    Object UiScreenRoot, UiSurfaceRoot; // of the roots on the screen, and of those in the world
    Object NoParent;                    // of what waits for its parent to be shown
    // Below and above what is edited, once the layout editor is there: none in a player's client.
    stage::Ref<stage::Canvas> DefaultCanvs;
    Object IdeCanvasPanel;

    UiCanvasList m_canvasList;
    engine::eScreenOrientation m_uiScreenOrientationSetting = engine::eScreenOrientation::kPortrait; // of the game
    bool m_enabledUpdateUI = true; // full updates do something

    // None for what is not shown, and without a runtime.
    static stage::Ref<UiBase> getControl(int platformId);
    static stage::Ref<UiBase> getControlFromGameObject(const Object& object);

    static bool isUiObject(const engine::cGameEntity& entity);
    static bool isUiRoot(const engine::cGameEntity& entity);
    static bool isUiWidget(const engine::cGameEntity& entity) { return isUiObject(entity) && !isUiRoot(entity); }

    // What the entity's object belongs below.
    static Object getUiParentObject(const engine::cGameEntity& entity);
    stage::Event<UiBase&> releasing; // a widget is about to leave its object, which will show others
    // Shows an entity on an object. A widget of the same id gives way.
    void createUiObject(const std::shared_ptr<UiBase>& control, const Object& object, int platformId,
                        const engine::cGameEntity& entity);
    void onReleaseObject(int platformId, const Object& object);

    // While the engine has a widget changed, or asks for its place. If that is an answer that has to wait, the next
    // frame updates the widget as a whole.
    class Change {
    public:
        enum class Asks { nothing, place };
        explicit Change(int platformId, std::span<const int> properties = {}, Asks asks = Asks::nothing);
        bool waits() const { return m_next.waits(); }

    private:
        const settings::Answers::Next m_next;
    };
    // "Prefabs/Ui/Runtime/" and the name. None when it is missing.
    static stage::Asset<stage::Template> GetPrefab(const std::string& name);

    // Pixels for each unit of a screen that games are laid out for: 2000 x 1000, or 1000 x 2000 upright.
    float getScreenScale() const;
    void SetEnabledRenderUI(bool enabled) const;
    // The player leaves the game, which goes on without him, and comes back.
    void onSeparateGame() const;
    void onReturnGame() const;

    void SandboxAwake() override;
    void SandboxUpdate() override;

private:
    struct Later {
        std::set<int> properties;
        bool asksForPlace = false;
    };

    void forget(int platformId);
    void orphan(const stage::SceneObject& object) const;

    std::unordered_map<int, std::shared_ptr<UiBase>> m_controls;
    std::unordered_map<Object, stage::Ref<UiBase>> m_controlDict;
    settings::Answers m_answers;
    std::map<int, Later> m_changedLater;             // by widget
    std::vector<std::shared_ptr<UiBase>> m_released; // until the next frame: one may be telling something
};

// Into the first scene, with the objects that it refers to.
void addUiRuntime();

} // namespace ui
