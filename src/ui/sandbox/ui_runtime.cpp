/*
 * Keeps the tables of shown widgets, by engine id and by scene object, and hangs their objects
 * into the scene. createUiObject enters a widget in both; forget takes it out again and moves it
 * to m_released, where it stays alive until a later SandboxUpdate. Changes that have to wait
 * gather in m_changedLater and are carried out early in that update, before canvases, videos,
 * panels and input fields have their turn.
 */
#include "ui/sandbox/ui_runtime.h"
#include "bindings/render/classes.h"
#include "bindings/type_name.h"
#include "stage/core/log.h"
#include "stage/device/platform.h"
#include "stage/scene/resources.h"
#include "ui/sandbox/ui_input_field.h"
#include "ui/sandbox/ui_panel.h"
#include "ui/sandbox/ui_scroller.h"
#include "ui/sandbox/ui_video.h"

namespace ui {
namespace {

struct Current {
    stage::Ref<UiRuntime> runtime;
};

} // namespace

stage::Ref<UiRuntime> UiRuntime::Instance() { return stage::ofApp<Current>().runtime; }

void UiRuntime::SandboxAwake() {
    if (Instance()) stage::logError("Duplicate UiRuntime Singleton");
    stage::ofApp<Current>().runtime = this;
}

void UiRuntime::SandboxUpdate() {
    m_released.clear();
    m_answers.startAnew();
    // The map is swapped for an empty one before the loop, so a change recorded by these updates
    // goes into the next frame's map and does not disturb the iteration.
    for (const auto& [platformId, later] : std::exchange(m_changedLater, {})) {
        const settings::Answers::Next next(m_answers);
        // Each step looks the widget up anew, because the update before it may have released it.
        if (const auto control = getControl(platformId)) control->update();
        // That a list has other data is said by the property alone.
        if (const auto control = getControl(platformId))
            control->update(std::vector(later.properties.begin(), later.properties.end()));
        if (const auto control = getControl(platformId); control && later.asksForPlace) control->updateUiGlobalRect();
    }
    m_canvasList.update();
    UiVideo::frameUpdate();
    UiPanel::frameUpdate();
    UiInputField::frameUpdate();
}

// Widgets

stage::Ref<UiBase> UiRuntime::getControl(int platformId) {
    const auto runtime = Instance();
    if (!runtime) return {};
    const auto found = runtime->m_controls.find(platformId);
    return found == runtime->m_controls.end() ? nullptr : found->second.get();
}

stage::Ref<UiBase> UiRuntime::getControlFromGameObject(const Object& object) {
    const auto runtime = Instance();
    if (!runtime) return {};
    const auto found = runtime->m_controlDict.find(object);
    return found == runtime->m_controlDict.end() ? nullptr : found->second;
}

void UiRuntime::createUiObject(const std::shared_ptr<UiBase>& control, const Object& object, int platformId,
                               const engine::cGameEntity& entity) {
    const Object parent = getUiParentObject(entity);
    if (parent && parent != object->parent()) object->setParent(parent, stage::Keep::localPlacement);
    control->create(platformId, object, entity);
    // This has to come before the two entries are made: forget extracts whatever the id holds, and
    // removes the old widget's object from m_controlDict, which may be the very object that the
    // new widget uses.
    forget(platformId);
    m_controls[platformId] = control;
    m_controlDict[object] = control.get();
}

void UiRuntime::onReleaseObject(int platformId, const Object& object) {
    m_controlDict.erase(object);
    forget(platformId);
}

void UiRuntime::forget(int platformId) {
    const auto released = m_controls.extract(platformId);
    if (!released) return;
    const auto control = m_released.emplace_back(released.mapped());
    m_controlDict.erase(control->gameObject());
    if (control->gameObject()) {
        releasing(*control);
        orphan(*control->gameObject());
    }
    control->onDestory();
    control->retire();
}

// What stands below a widget that goes waits for another parent.
void UiRuntime::orphan(const stage::SceneObject& object) const {
    // Goes down through plain objects and stops at the first widget on each way, which takes its
    // own subtree along. If a plain holder contains widget B and B contains C, just B is moved and
    // C stays below it.
    for (const auto& child : object.children())
        if (m_controlDict.contains(child))
            child->setParent(NoParent, stage::Keep::localPlacement);
        else
            orphan(*child);
}

UiRuntime::Change::Change(int platformId, std::span<const int> properties, Asks asks) : m_next(Instance()->m_answers) {
    // Nothing is noted if the answer need not wait. Otherwise the notes for one widget merge:
    // properties {3, 5} and then {5, 8} become {3, 5, 8}, and one request for the place keeps
    // asksForPlace set.
    if (!waits()) return;
    Later& later = Instance()->m_changedLater[platformId];
    later.properties.insert(properties.begin(), properties.end());
    later.asksForPlace |= asks == Asks::place;
}

stage::Asset<stage::Template> UiRuntime::GetPrefab(const std::string& name) {
    return stage::loadAsset<stage::Template>("Prefabs/Ui/Runtime/" + name);
}

// The tree

// The engine's own family is spelled so, the other one "UI".
bool UiRuntime::isUiObject(const engine::cGameEntity& entity) {
    return engine::nameOf(entity.type()).find("Ui") != std::string_view::npos;
}

bool UiRuntime::isUiRoot(const engine::cGameEntity& entity) {
    const auto type = entity.type();
    return type == engine::kType_cUiScreenUiObject || type == engine::kType_cUiSurfaceUiObject;
}

Object UiRuntime::getUiParentObject(const engine::cGameEntity& entity) {
    const auto parentOf = [](const engine::cGameEntity& child) {
        const auto transform = child ? child._sTransform() : engine::sTransform();
        return transform ? transform.parentObject() : engine::cGameEntity();
    };
    if (!entity || !entity._sTransform()) return {};
    engine::cGameEntity parent = parentOf(entity);
    // One instance object between an item and its parent is passed over, so the item belongs below
    // the widget that the instance stands in.
    if (parent && parent.type() == engine::kType_cInstanceObject) parent = parentOf(parent);
    const auto render = parent ? parent._sRenderComponent() : engine::sRenderComponent();
    const auto control = render ? getControl(render.platformId()) : nullptr;

    const UiRuntime& runtime = *Instance();
    // A root with no shown widget above it goes to the screen or surface root. A root below a
    // shown widget, and a widget whose parent is not shown, wait below NoParent.
    if (isUiRoot(entity) && !control)
        return entity.type() == engine::kType_cUiScreenUiObject ? runtime.UiScreenRoot : runtime.UiSurfaceRoot;
    return control && !isUiRoot(entity) ? control->rootObject() : runtime.NoParent;
}

// As a whole

float UiRuntime::getScreenScale() const {
    const stage::Int2 screen = stage::platform().screen.size();
    const bool upright = m_uiScreenOrientationSetting == engine::eScreenOrientation::kPortrait;
    // The smaller ratio wins, so the whole layout fits: 2340 x 1080 pixels in landscape give
    // min(1.17, 1.08) = 1.08.
    return std::min(float(screen.x) / (upright ? 1000 : 2000), float(screen.y) / (upright ? 2000 : 1000));
}

void UiRuntime::SetEnabledRenderUI(bool enabled) const {
    if (UiCanvasRoot) UiCanvasRoot->setActive(enabled);
}
void UiRuntime::onSeparateGame() const {
    if (UiScreenRoot) UiScreenRoot->setActive(false);
}
void UiRuntime::onReturnGame() const {
    if (UiScreenRoot) UiScreenRoot->setActive(true);
}

void addUiRuntime() {
    const auto runtime = stage::newObject("UiRuntime")->add<UiRuntime>();
    runtime->UiRoot = stage::newObject("UiRoot");
    const auto root = runtime->UiCanvasRoot = stage::newObject("UiCanvasRoot", runtime->UiRoot);
    runtime->UiScreenRoot = stage::newObject("UiScreenRoot", root);
    runtime->UiSurfaceRoot = stage::newObject("UiSurfaceRoot", root);
    runtime->NoParent = stage::newObject("NoParent", root);
    runtime->NoParent->setActive(false); // or a canvas that waits there would cover the screen
}

} // namespace ui
