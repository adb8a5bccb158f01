/*
 * Puts one widget's scene object where the engine's components say: its parent, place, size, order
 * and depth test. A full update reads everything through onUpdate, while the update by properties
 * looks up a handler for each number. Some handlers act at once and others only set a mark, which
 * finishUpdate then works off in a fixed order. The rest relies on create, which fills the shared
 * handles before onInit runs. Calls into the engine can end the widget or its component, so both
 * are tested again after such calls.
 */
#include "ui/sandbox/ui_base.h"
#include "bindings/scene/find_object.h"
#include "render_host/textures/platform_texture_container.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/device/platform.h"
#include "stage/ui/button.h"
#include "stage/ui/soft_mask.h"
#include "stage/ui/text.h"
#include "ui/sandbox/joystick.h"
#include "ui/sandbox/ui_canvas_impl.h"
#include "ui/sandbox/ui_runtime.h"
#include "ui/sandbox/ui_scroller.h"

namespace ui {

using engine::convert;
using stage::Vector2;

namespace {

// The default one for signs that lie on top of all.
const stage::Asset<stage::Material>& topMaterial() {
    // The copy is kept and handed out again, so that isShared can recognise it by comparing
    // handles.
    struct Top {
        stage::Asset<stage::Material> material = stage::Graphic::defaultMaterial()->copy();
        // The same value that updateMaterialDepthTest uses for a canvas on top: the test passes at
        // any depth.
        Top() { material->set("_ZTest", 8.f); }
    };
    return stage::ofApp<Top>().material;
}

} // namespace

// The handles are stored before onInit, because overrides read the object and the entity there.
// Order and depth test follow it, so that they also reach graphics and materials which onInit has
// set up.
void UiBase::create(int platformId, const Object& object, const engine::cGameEntity& entity) {
    m_platformId = platformId;
    m_gameObject = object;
    m_bindingObject = entity;
    m_guid = entity.guid();
    m_uiBaseComponent = entity._sUiBaseComponent();
    m_uiWidgetComponent = entity._sUiWidgetComponent();
    m_rectTransform = object->component<stage::RectTransform>();
    object->name = entity.name().value_or("");

    // What the object's last widget left on it.
    stage::destroy(object->component<stage::SoftMask>());
    // This has to come before onInit, or it would wipe a material that an override sets there.
    for (const auto& graphic : object->componentsBelow<stage::Graphic>(true)) graphic->setMaterial(nullptr);
    // A canvas found here counts as the widget's own, so updateOverrideSorting reuses it or,
    // without an override, destroys it. A root has no widget component, and its canvas stays out
    // of that.
    if (m_uiWidgetComponent) m_canvas = object->component<stage::Canvas>();

    onInit();
    if (const auto graphic = object->component<stage::Graphic>()) graphic->setCullsTransparent(true);
    updateSibilingIndex(m_uiBaseComponent.api_getOrder());
    updateMaterialDepthTest();
}

// Tests the handle first and then asks for the guid that create has stored, so a widget without an
// entity costs no search.
bool UiBase::isBindingValid() const { return hasBinding() && engine::findObject(m_guid); }

Vector2 UiBase::getScreenPosition() const { return m_gameObject ? m_gameObject->position().xy() : Vector2(); }

// Updates

void UiBase::update() {
    // Nothing is read while updates are off, and the marks stay as they are.
    if (!UiRuntime::Instance()->m_enabledUpdateUI) return;
    onUpdate();
    if (retired()) return; // for what it told
    updateParent();
    // Set again here for classes whose onUpdate does not go through updateUiTransform.
    runtimeScaleChanged();
    updateOverrideSorting();
    // A full read covers whatever was still marked.
    m_IncUpdateFlag.reset();
}

// Marks let several properties share one piece of work: m_offset, m_width and m_height in one call
// set the same bit three times and lead to one offsetMinMaxChanged. An unknown property ends the
// call with false; the handlers before it have run by then, but finishUpdate is not reached. A
// widget that retires on the way counts as done and gives true.
bool UiBase::update(std::span<const int> properties) {
    m_IncUpdateFlag.reset();
    onPreIncUpdate();
    for (const int property : properties) {
        if (retired()) return true; // for what it told
        const auto* const changed = getMethod(property);
        if (!changed) return false;
        // Tested for each property, since the handler before may have cost the widget its entity.
        if (hasBinding()) (*changed)(*this);
    }
    if (!retired()) finishUpdate();
    return true;
}

// Anchors and pivot go first, as in updateUiTransform, because the anchored position and the size
// are measured from them.
void UiBase::finishUpdate() {
    if (m_IncUpdateFlag[AnchorAndPivot]) {
        anchorsPivotChanged();
        updateParent(); // an item of a list gets back the size of its cell
    }
    if (m_IncUpdateFlag[RectTransformChanged]) offsetMinMaxChanged();
    if (m_IncUpdateFlag.any()) updateUiTransformInEditor();
    if (m_IncUpdateFlag[order]) updateOverrideSorting();
    onPostIncUpdate();
}

const PropertyHandlers& UiBase::handlers() const {
    // The flag is captured by value, because the handler lives on in the static table after this
    // call has returned.
    const auto mark = [](eIncUpdateFlagType flag) {
        return [flag](UiBase& widget) { widget.m_IncUpdateFlag.set(flag); };
    };
    // Built at the first call and shared by the widgets of a class. That works because a handler
    // gets its widget as an argument and holds none itself. A derived class extends this table
    // into a static one of its own.
    static const auto all = PropertyHandlers().with<UiBase>({
        {{"m_anchorsX", "m_anchorsY", "m_pivot"}, mark(AnchorAndPivot)},
        {{"m_addedSize", "m_offset", "m_width", "m_height"}, mark(RectTransformChanged)},
        {{"m_leftMargin", "m_rightMargin", "m_topMargin", "m_bottomMargin"}, mark(RectTransformChanged)},
        {{"m_order", "m_overrideOrder"}, mark(order)},
        {{"m_orderInHierarchy"},
         [](UiBase& widget) { widget.updateSibilingIndex(widget.m_uiBaseComponent.api_getOrderInHierarchy()); }},
        {{"m_angle"}, &UiBase::angleChanged},
        {{"m_runtimeScale"}, &UiBase::runtimeScaleChanged},
        {{"m_raycastTarget"}, &UiBase::updateRaycastTarget},
        // Follow from others.
        {{"m_finalSize", "m_scaleWithAnchors", "m_scale", "m_screenPosition", "m_alpha"}, [](UiBase&) {}},
    });
    return all;
}

const PropertyHandlers::Handler* UiBase::getMethod(int property) const {
    // The engine numbers its properties anew in each run.
    using Known = std::map<std::pair<const PropertyHandlers*, int>, const PropertyHandlers::Handler*>;
    // The handlers that are stored here point into static tables, so they stay valid between
    // calls.
    auto& known = stage::ofApp<Known>();
    // The address of the table stands for the class: handlers is virtual, and two classes with
    // tables of their own give different keys for the same number.
    const std::pair key{&handlers(), property};
    if (const auto found = known.find(key); found != known.end()) return found->second;
    // A null result is stored as well, so a property that the class does not know is looked up by
    // name only once.
    return known[key] = handlers().find(m_uiBaseComponent.api_getPropName(property).value_or(""));
}

// Place

void UiBase::updateUiTransform() {
    runtimeScaleChanged();
    anchorsPivotChanged();
    offsetMinMaxChanged();
    angleChanged();
    updateUiTransformInEditor();
}

void UiBase::runtimeScaleChanged() {
    if (!m_uiWidgetComponent) return;
    const Vector2 scale = convert(m_uiWidgetComponent.api_getRuntimeScale());
    m_gameObject->setLocalScale({scale.x, scale.y, 0});
}

void UiBase::anchorsPivotChanged() {
    if (!m_uiWidgetComponent) return;
    // The engine pairs the anchors by axis, as least and greatest, while the transform wants two
    // corners. With x = (0, 1) and y = (0.5, 0.5) the corners are (0, 0.5) and (1, 0.5): as wide
    // as the parent, on a line at half its height.
    const Vector2 x = convert(m_uiWidgetComponent.api_getAnchorsX()),
                  y = convert(m_uiWidgetComponent.api_getAnchorsY());
    m_rectTransform->setAnchorMin({x.x, y.x});
    m_rectTransform->setAnchorMax({x.y, y.y});
    m_rectTransform->setPivot(convert(m_uiWidgetComponent.api_getPivot()));
}

void UiBase::offsetMinMaxChanged() {
    if (!m_uiWidgetComponent) return;
    const Vector2 offset = convert(m_uiWidgetComponent.api_getOffset());
    // An offset that is infinite or not a number leaves both place and size as they were.
    if (!std::isfinite(offset.x) || !std::isfinite(offset.y)) return;
    // In this case the size is not touched, only the place.
    if (settings::runtimeValue().isUiEditorMode && m_uiWidgetComponent.IsUseAbsoluteCoord())
        return takeAbsolutePlace(offset);
    m_rectTransform->setAnchoredPosition3D({offset.x, offset.y, 0});
    m_rectTransform->setSizeDelta(convert(m_uiWidgetComponent._addedSize()));
}

// The editor has moved it by so much on the screen, and wants to know what that makes below its parent.
void UiBase::takeAbsolutePlace(Vector2 place) {
    // Only the way is converted, not the place itself. From (10, 20) to (30, 20) the way is (20,
    // 0); below a parent with scale 2 and no turn that makes (10, 0), and the new place is (20,
    // 20).
    const Vector2 former = m_rectTransform->anchoredPosition(), way = place - former;
    const Vector2 moved = former + m_gameObject->parent()->worldToLocal().vector({way.x, way.y, 0}).xy();
    m_rectTransform->setAnchoredPosition3D({moved.x, moved.y, 0});
    m_uiWidgetComponent.binding_setOffset(moved.x, moved.y, 0);
    // Writing the offset may have ended the component, hence the test. With the flag off, the next
    // offset is read as one below the parent again.
    if (m_uiWidgetComponent) m_uiWidgetComponent.UseAbsoluteCoord(false);
}

// The creator has asked for it with a click, and it appears there: as soon as it has a parent.
void UiBase::updateUiTransformInEditor() {
    if (settings::setting().OnlyPlayer || !m_uiWidgetComponent || !m_uiWidgetComponent.api_isRightClickCreate()) return;
    const auto canvas = m_rectTransform ? m_gameObject->componentAbove<stage::Canvas>() : nullptr;
    const auto parent = m_gameObject->parent() ? m_gameObject->parent()->component<stage::RectTransform>() : nullptr;
    // The request stays set when this gives up, here or for want of a place below, so a later
    // update tries again.
    if (!canvas || !parent) return;
    const auto place = stage::screenToLocal(*parent, convert(m_uiWidgetComponent.api_rightClickCreatePos()),
                                            canvas->pointerCamera().get());
    if (!place) return;
    m_gameObject->setLocalPosition({place->x, place->y, 0});
    // Read back after the move, because the engine wants the offset from the anchors and not the
    // local position.
    const Vector2 offset = m_rectTransform->anchoredPosition();
    // Withdrawn before the offset is written: should that bring on another update, it finds no
    // request left.
    m_uiWidgetComponent.api_setRightClickCreate(false);
    if (m_uiWidgetComponent) m_uiWidgetComponent.binding_setOffset(offset.x, offset.y, 0);
}

void UiBase::angleChanged() {
    if (!m_uiWidgetComponent) return;
    m_gameObject->setLocalRotation(stage::Quaternion::euler({0, 0, float(m_uiWidgetComponent.api_getAngle())}));
}

// Gives the rectangle as shares of the screen, from two opposite corners. On a screen of 1920 by
// 1080, corners at (480, 270) and (960, 810) make the offset (0.25, 0.25) and the size (0.25,
// 0.5).
void UiBase::updateUiGlobalRect() {
    if (!hasBinding() || !m_uiBaseComponent || !m_rectTransform) return;
    const stage::Int2 screen = stage::platform().screen.size();
    const auto corners = m_rectTransform->worldCorners();
    const auto part = [&](const stage::Vector3& v) { return Vector2{v.x / float(screen.x), v.y / float(screen.y)}; };
    const Vector2 offset = part(corners[0]), size = part(corners[2] - corners[0]);
    m_uiBaseComponent.api_setGlobalOffset(offset.x, offset.y);
    if (m_uiBaseComponent) m_uiBaseComponent.api_setGlobalSize(size.x, size.y);
}

// Place among others

void UiBase::updateParent() {
    const Object parent = UiRuntime::getUiParentObject(m_bindingObject);
    // An unknown parent leaves the object where it is, and an unchanged one costs nothing.
    if (!parent || parent == m_gameObject->parent()) return;
    // The engine names the list as parent, but the object hangs one step deeper, in a cell of it.
    // Without this case it would be pulled out of its cell.
    if (const auto cell = m_gameObject->parent() ? m_gameObject->parent()->component<ItemCellView>() : nullptr;
        cell && cell->m_uiScroller && cell->m_uiScroller->gameObject() == parent)
        return m_rectTransform->stretch(); // an item of that list, which gives it its size
    m_gameObject->setParent(parent, stage::Keep::localPlacement);
    // The new parent may belong to another canvas, with another mode or sorting order.
    updateMaterialDepthTest();
    onParentChanged();
}

void UiBase::updateSibilingIndex(int order) {
    const Object parent = m_gameObject->parent();
    // With order 3 the index is 5 below a joystick, 4 below a button and 3 elsewhere.
    const int own = !parent                                 ? 0
                    : parent->component<VariableJoystick>() ? 2
                    : parent->component<stage::Button>()    ? 1
                                                            : 0;
    m_gameObject->setSiblingIndex(order + own);
}

// Canvas and raycaster come and go together. The raycaster is added after the canvas and destroyed
// before it, so that it does not stand there without one.
void UiBase::updateOverrideSorting() {
    if (!m_uiWidgetComponent) return;
    if (m_uiWidgetComponent._overrideOrder()) {
        if (!m_canvas) {
            m_canvas = m_gameObject->add<stage::Canvas>();
            m_gameObject->add<UiGraphicsRaycaster>();
        }
        m_canvas->setOverrideSorting(true);
        if (hasBinding()) m_canvas->setSortingOrder(m_uiBaseComponent.api_getOrder());
    } else if (m_canvas) {
        stage::destroy(m_gameObject->component<UiGraphicsRaycaster>());
        stage::destroy(m_canvas);
    }
}

// Looks

void UiBase::updateRaycastTarget() {
    // UiButton replaces this with a version that leaves its button switched on.
    if (!m_uiWidgetComponent) return;
    const bool target = m_uiWidgetComponent._raycastTarget();
    if (const auto image = m_gameObject->component<stage::Image>()) image->setRaycastTarget(target);
    if (const auto text = m_gameObject->component<stage::Text>()) text->setRaycastTarget(target);
    if (const auto selectable = m_gameObject->component<stage::Selectable>()) selectable->setEnabled(target);
}

stage::Asset<stage::Material> UiBase::uiMaterial() const { return m_graphic ? m_graphic->material() : nullptr; }
stage::Asset<stage::Material> UiBase::getUiMaterialForRendering() const {
    return m_graphic ? m_graphic->materialForRendering() : nullptr;
}
void UiBase::setUiMaterial(const stage::Asset<stage::Material>& material) {
    if (m_graphic) m_graphic->setMaterial(material);
}

void UiBase::updateMaterialDepthTest() {
    const stage::Canvas* canvas = stage::Canvas::rootOf(*m_gameObject);
    // The depth test is only set below a canvas that stands in the world.
    if (!canvas || canvas->mode() != stage::CanvasMode::world) return;
    const bool onTop = canvas->sortingOrder() == UiCanvasImpl::Top;
    const float test = onTop ? 8 : 4; // always, or where nothing is nearer
    for (const auto& graphic : m_gameObject->componentsBelow<stage::Graphic>(true)) {
        const auto material = graphic->material();
        // A shared material is exchanged and not changed, since a new value would show on the
        // other graphics that wear it.
        if (isShared(material)) {
            graphic->setMaterial(onTop ? topMaterial() : nullptr);
            continue;
        }
        // Without this test, repeated calls would make a new copy each time.
        if (material->number("_ZTest") == test) continue;
        // Others may wear this one too, so the value goes into a copy.
        const auto own = material->copy();
        own->set("_ZTest", test);
        graphic->setMaterial(own);
    }
}

bool UiBase::isShared(const stage::Asset<stage::Material>& material) {
    return material == stage::Graphic::defaultMaterial() || material == topMaterial();
}

stage::Asset<stage::Sprite> UiBase::getSprite(const UiImageInfo& info) {
    const auto texture = render_host::PlatformTextureContainer::Instance().findTexture(info.textureId);
    if (!texture) return {};
    // Keeps filtering at an edge from bringing in pixels of the opposite side.
    texture->wrap = stage::Wrap::clamp;
    const stage::SpriteValues values{.pivot = {}, .border = info.border};
    stage::Rect rect = info.rect;
    if (rect.width == 0 && rect.height == 0) return stage::makeAsset<stage::Sprite>(texture, values);
    // The engine counts from the top and the sprite from the bottom. In a texture 256 high, a part
    // at 10 with a height of 40 starts at 256 - (10 + 40) = 206.
    rect.y = float(texture->height()) - (rect.y + rect.height);
    return stage::makeAsset<stage::Sprite>(texture, rect, values);
}

// Needs a widget component, which roots lack. A colour with alpha 0.5 gets 0.25 at a widget alpha
// of 0.5, and keeps 0.5 at a widget alpha of 2.
stage::Color UiBase::faded(const engine::sColor& color) const {
    return {color.r, color.g, color.b, color.a * std::min(float(m_uiWidgetComponent.api_getAlpha()), 1.f)};
}

} // namespace ui
