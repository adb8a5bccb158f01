/*
 * Carries out what the engine asks of single widgets, canvases and videos. Most calls turn an id
 * into a control, narrow it to the class they need and do nothing if that fails. Updates of
 * properties and of the rect first open a UiRuntime::Change, which can tell them to wait; the
 * others act at once. Materials take a longer path: a widget gets a copy of its own before values
 * are written, so that widgets sharing a material don't change together.
 */
#include "bindings/render/classes.h"
#include "bindings/render/material_parameters.h"
#include "render_host/materials/write_value.h"
#include "render_host/objects/utils.h"
#include "stage/core/log.h"
#include "stage/effects/video_player.h"
#include "stage/graphics/camera.h"
#include "stage/scene/resources.h"
#include "ui/sandbox/s_mirel_render_api.h"
#include "ui/sandbox/ui_mesh_ui.h"
#include "ui/sandbox/ui_panel.h"
#include "ui/sandbox/ui_runtime.h"
#include "ui/sandbox/ui_scroller.h"
#include "ui/sandbox/ui_text.h"

namespace ui {

namespace Utils = render_host::Utils;
using stage::VideoPlayer;

void sMirelRenderApi::updateUI(int platformId, engine::cGameEntity) {
    const auto control = UiRuntime::getControl(platformId);
    if (!control) return;
    // The change is declared in the condition so that it lives until the update has returned. If
    // it waits, nothing is updated here.
    if (const UiRuntime::Change change(platformId); !change.waits()) control->update();
}

// A missing widget gives false as well. An update that has to wait gives true, although no
// property has been looked at yet.
int sMirelRenderApi::updateUiPropertiesAccordingly(int platformId, int* propIds, int num) {
    const auto control = UiRuntime::getControl(platformId);
    if (!control) return false;
    // A negative count is taken as 0; cast directly it would become a huge size. The span only
    // views the engine's array.
    const std::span properties(propIds, std::size_t(std::max(num, 0)));
    const UiRuntime::Change change(platformId, properties);
    return change.waits() || control->update(properties);
}

void sMirelRenderApi::getUiAsyncProperty(int platformId, engine::eUiAsyncPropertyType propertyType, void* value) {
    using enum engine::eUiAsyncPropertyType;
    const auto control = UiRuntime::getControl(platformId);
    // Copies as many bytes as the getter's result has, so value must have room for the type that
    // belongs to the property. Without a fitting widget it is left untouched, and the caller can't
    // tell from here.
    const auto answer = [value](auto content) { std::memcpy(value, &content, sizeof content); };
    switch (propertyType) {
    case kPreferredSize:
        if (const auto text = control.as<UiText>()) answer(text->getPreferredSize());
        break;
    case kScreenPosition:
        if (control) answer(control->getScreenPosition());
        break;
    case kItemViewIndex:
        if (const auto scroller = control.as<UiScroller>()) answer(scroller->getItemViewIndex());
        break;
    case kDataIndex:
        if (const auto scroller = control.as<UiScroller>()) answer(scroller->getDataIndex());
        break;
    default:
        stage::log("getUiAsyncProperty - Unknown UI Async property: {0}", int(propertyType));
    }
}

// Places

void sMirelRenderApi::updateUiParent(int platformId) {
    if (const auto control = UiRuntime::getControl(platformId)) control->updateParent();
}
void sMirelRenderApi::batchUpdateUiParent(int* ids, int size) {
    // Works in the order of the list, so a widget named later is attached later.
    for (int i = 0; i < size; ++i) updateUiParent(ids[i]);
}
void sMirelRenderApi::updateSingleSibilingIndex(int platformId, int index) {
    if (const auto control = UiRuntime::getControl(platformId)) control->updateSibilingIndex(index);
}
// The place in the list is the index, and an id without widget still uses one up: for {7, 9, 4}
// with 9 missing, 7 gets 0 and 4 gets 2.
void sMirelRenderApi::updateMutilSibilingIndex(int size, int* ids) {
    for (int i = 0; i < size; ++i) updateSingleSibilingIndex(ids[i], i);
}
void sMirelRenderApi::updateUiGlobalRect(int platformId) {
    const auto control = UiRuntime::getControl(platformId);
    if (!control) return;
    // Names no properties and asks for the place instead; as in updateUI, the change spans the
    // call below.
    if (const UiRuntime::Change change(platformId, {}, UiRuntime::Change::Asks::place); !change.waits())
        control->updateUiGlobalRect();
}

// Scrolling

void sMirelRenderApi::stopScrollUiPanel(int platformId) {
    if (const auto panel = UiRuntime::getControl(platformId).as<UiPanel>()) panel->stopScroll();
}
void sMirelRenderApi::jumpToDataIndexOnUiScroller(int platformId, int dataIndex, int tweenType, float tweenTime) {
    if (const auto scroller = UiRuntime::getControl(platformId).as<UiScroller>())
        scroller->jumpToDataIndex(dataIndex, tweenType, tweenTime);
}
void sMirelRenderApi::setLinearVelocityUiScroller(int platformId, float linearVelocity) {
    if (const auto scroller = UiRuntime::getControl(platformId).as<UiScroller>())
        scroller->setLinearVelocity(linearVelocity);
}
int sMirelRenderApi::getDataIndexByObjectUiScroller(int platformId, engine::cGameEntity item) {
    const auto scroller = UiRuntime::getControl(platformId).as<UiScroller>();
    // Here -1 means that there is no such scroller.
    return scroller ? scroller->getDataIndexByObject(item) : -1;
}

// Pictures that move

void sMirelRenderApi::updateMeshUiRenderTexture(int platformId) {
    if (const auto mesh = UiRuntime::getControl(platformId).as<UiMeshUi>()) mesh->updateRenderTexture();
}
void sMirelRenderApi::updateMeshUiMeshTargetIds(int platformId, int* meshTargetIds, int numObjects) {
    // As with the properties, a negative count becomes an empty span.
    if (const auto mesh = UiRuntime::getControl(platformId).as<UiMeshUi>())
        mesh->updateMeshTargetIds(std::span(meshTargetIds, std::size_t(std::max(numObjects, 0))));
}

void sMirelRenderApi::prepareVideo(int platformId) {
    // The video calls look for the player on the object itself and not through UiRuntime, so they
    // don't ask for a control.
    if (const auto player = Utils::getComponent<VideoPlayer>(platformId)) player->prepare();
}
void sMirelRenderApi::playVideo(int platformId) {
    if (const auto player = Utils::getComponent<VideoPlayer>(platformId)) player->play();
}
void sMirelRenderApi::pauseVideo(int platformId) {
    if (const auto player = Utils::getComponent<VideoPlayer>(platformId)) player->pause();
}
void sMirelRenderApi::stopVideo(int platformId) {
    if (const auto player = Utils::getComponent<VideoPlayer>(platformId)) player->stop();
}
void sMirelRenderApi::updateVideoTime(int platformId, float time) {
    if (const auto player = Utils::getComponent<VideoPlayer>(platformId)) player->setTime(time);
}

// Canvases

void sMirelRenderApi::updateUiCamera(int platformId, int camId) {
    const auto control = UiRuntime::getControl(platformId);
    // The camera belongs to the canvas found upwards from the widget, not to the widget itself.
    if (const auto canvas = control ? control->gameObject()->componentAbove<stage::Canvas>() : nullptr)
        canvas->setWorldCamera(Utils::getComponent<stage::Camera>(camId));
}
void sMirelRenderApi::setUiCanvasListAsDirty() {
    // Only sets the mark; the canvases are not sorted in this call.
    if (const auto runtime = UiRuntime::Instance()) runtime->m_canvasList.m_isCanvasSortOrderDirty = true;
}
void sMirelRenderApi::updateScreenOrientation(engine::eScreenOrientation screenOrientation) {
    if (const auto runtime = UiRuntime::Instance()) runtime->m_uiScreenOrientationSetting = screenOrientation;
}

// Looks

void sMirelRenderApi::updateUiImage(int platformId) {
    if (const auto control = UiRuntime::getControl(platformId)) control->updateImage();
}

void sMirelRenderApi::updateMaterialParamSetForUI(int objId, engine::sMaterialParamSet set) {
    updateUiMaterial(render_host::tryGetRenderGameObject(objId), set);
}

// Gives the widget a material with the shader of the set, if it has another, and then writes the
// parameters. An empty set, or a widget without material, changes nothing.
void sMirelRenderApi::updateUiMaterial(const Object& object, const engine::sMaterialParamSet& set) {
    const auto control = UiRuntime::getControlFromGameObject(object);
    const auto material = control ? control->uiMaterial() : nullptr;
    if (!set || !material) return;
    const std::string shader = set.shaderName().value_or("");
    // What the widget's new material is copied from. It stays empty if the present one has the
    // right shader and is not shared; then the values are written in place.
    stage::Asset<stage::Material> model;
    if (!material->shader() || material->shader()->name != shader) {
        // A widget that has another shader is not taken back to the default one: it keeps its
        // material, and the parameters of this set are dropped.
        if (shader == "UI/UIDefault") return;
        model = stage::loadAsset<stage::Material>(set.materialName().value_or(""));
    }
    // The values are for this widget alone.
    if (!model && UiBase::isShared(material)) model = material;
    if (model) {
        // A copy even of a freshly loaded asset, since others may load the same one and would see
        // the values written below.
        control->setUiMaterial(model->copy());
        // Follows the replacement because the depth test has to be applied to the new material.
        control->updateMaterialDepthTest();
    }

    // Asked for only after a possible replacement, or the values would go to the material that was
    // just given up. It can be another one than uiMaterial().
    const auto shown = control->getUiMaterialForRendering();
    if (!shown) return;
    for (const auto& [name, type, value] : engine::parametersOf(set)) {
        // One invalid type is logged and skipped; the parameters after it are still written. Names
        // that the material doesn't have are passed over without a message.
        if (int(type) > 9) {
            stage::log("updateUiMaterial - invalid eMaterialParamType: {0}", int(type));
        } else if (shown->has(name)) {
            // A texture comes as an id and has to be resolved first. If there is no picture for
            // it, the material keeps the one it has; all other values go through WriteValue.
            const auto* const texture = std::get_if<engine::TextureId>(&value);
            if (!texture)
                std::visit(render_host::WriteValue{*shown, name}, value);
            else if (const auto picture = render_host::textureOf(*texture))
                shown->set(name, picture);
        }
    }
}

void sMirelRenderApi::updateUiWidgetOverrideSortingIfNeeded(const Object& object) {
    const auto control = UiRuntime::getControlFromGameObject(object);
    // Looks on the object itself, unlike updateUiCamera: only a widget with a canvas of its own
    // can override the sorting.
    const auto canvas = control ? object->component<stage::Canvas>() : nullptr;
    // Stays empty without a canvas, so the one test below covers a missing control, canvas and
    // component.
    const auto widget = canvas ? control->bindingObject()._sUiWidgetComponent() : engine::sUiWidgetComponent();
    if (widget) canvas->setOverrideSorting(widget._overrideOrder());
}

} // namespace ui
