/*
 * Keeps a table from element numbers to toolkit objects and makes, places, shows and removes the
 * objects through it. Creation has two passes: createVorkoUI makes or reuses the object, sets its
 * parent and lets the bindings take over the values, then postCreateVorkoUI runs their second
 * pass. Placing an element that had no parent repeats both passes for the canvases below it. An
 * object can go with its parent while its entry stays, which getObject reports as null. Graphics
 * in a world canvas share one material until getMaterial gives an element its own.
 */
#include "ui/vorko/vorko_ui_manager.h"
#include "bindings/render/classes.h"
#include "render_host/materials/write_value.h"
#include "render_host/objects/hanging.h"
#include "stage/scene/layers.h"
#include "stage/ui/canvas.h"
#include "stage/ui/graphic.h"
#include "ui/vorko/binding_list.h"
#include "ui/vorko/ui_utils.h"

namespace ui {
namespace {

constexpr const char* worldShader = "Vorko/UI/Default";

// The walk starts at the object itself, and one world canvas on the way up is enough, even if a
// canvas of another mode lies nearer.
bool standsInWorld(const stage::SceneObject& object) {
    for (const stage::SceneObject* at = &object; at; at = at->parent().get())
        if (const auto canvas = at->component<stage::Canvas>(); canvas && canvas->mode() == stage::CanvasMode::world)
            return true;
    return false;
}

// Textures that are missing leave what was there, and curves say nothing here.
struct WriteFound : render_host::WriteValue {
    using WriteValue::operator();
    // Declaring this overload would hide those of WriteValue, which the using line above brings
    // back for std::visit.
    void operator()(engine::TextureId id) const {
        if (const auto texture = render_host::textureOf(id)) to.set(property, texture);
    }
};

// An element may end from inside a binding: the others then find none.
void takeOver(const engine::cGameEntity& entity, const render_host::Object& object) {
    UIUtils::RemoveListeners(*object);
    for (const auto& binding : vorkoUIBindings())
        stage::guard(binding->name, [&] { binding->onCreateVorkoUI(entity, *object); });
}
void link(const engine::cGameEntity& entity, const render_host::Object& object) {
    for (const auto& binding : vorkoUIBindings())
        stage::guard(binding->name, [&] { binding->onPostCreateVorkoUI(entity, *object); });
}

} // namespace

// ---- Elements

void VorkoUIManager::createVorkoUI(int id, int parentId, const engine::cGameEntity& entity) {
    auto& [object, itsEntity] = m_vorkoUIObjects[id];
    itsEntity = entity;
    if (!object) {
        object = stage::newObject(entity.name().value_or(""));
        object->add<stage::RectTransform>();
        // Set only on a new object, so a repeated call leaves alone what setVorkoUIActive has done
        // since.
        object->setActive(entity._sObjectDataComponent().isObjectHierachyActive());
    }
    const Object created = object; // whatever the bindings do to the table
    if (const Object parent = getObject(parentId))
        stage::guard("the place of an element", [&] { created->setParent(parent, stage::Keep::localPlacement); });
    takeOver(entity, created);
    // Waits for the parent, because the search for a world canvas goes upwards, and for the
    // bindings, because a new object starts with only a RectTransform and no graphic.
    processWorldSpaceUI(*created);
    if (const auto graphic = created->component<stage::Graphic>()) graphic->setCullsTransparent(true);
}

void VorkoUIManager::postCreateVorkoUI(int id, const engine::cGameEntity& entity) {
    const Object object = getObject(id);
    if (!object) throw stage::KeyMissing(stage::format("there is no Vorko UI element {0}", id));
    link(entity, object);
}

void VorkoUIManager::removeVorkoUI(int id) {
    const auto at = m_vorkoUIObjects.find(id);
    if (at == m_vorkoUIObjects.end()) return;
    const Object object = at->second.object;
    // The entry goes before the object, so whatever runs during the destruction finds no element
    // under this id.
    m_vorkoUIObjects.erase(at);
    if (object) stage::destroy(object);
}

void VorkoUIManager::setVorkoUIActive(int id, bool active) {
    if (const Object object = getObject(id)) object->setActive(active);
}

void VorkoUIManager::setVorkoUIParent(int id, int parentId, int siblingIndex) {
    const Object object = getObject(id);
    if (!object) return;
    const Object parent = getObject(parentId);
    const bool alone = !object->parent(); // a page, which needs none, or made before its page
    if (alone && !parent) return;
    // An element that had a parent and gets an unknown one moves below the inactive root; one that
    // had none has returned above.
    object->setParent(parent ? parent : getHiddenRoot(), stage::Keep::localPlacement);
    if (parent) object->setSiblingIndex(siblingIndex);
    if (!alone) return;
    // Until now canvases of their own have covered the screen, whatever the engine says.
    for (const auto& canvas : object->componentsBelow<stage::Canvas>(true)) {
        // The table is keyed by number, so an object is found by going through the entries. A
        // canvas may have ended since the list was made, hence the test.
        const auto at = std::ranges::find_if(
            m_vorkoUIObjects, [&](const auto& each) { return canvas && each.second.object == canvas->object(); });
        if (at == m_vorkoUIObjects.end() || !at->second.entity) continue;
        // Copies, since a binding may remove this element and its entry between the two passes.
        const auto [covering, entity] = at->second;
        takeOver(entity, covering);
        link(entity, covering);
    }
    for (const auto& rect : object->componentsBelow<stage::RectTransform>(true)) processWorldSpaceUI(*rect->object());
}

void VorkoUIManager::setVorkoUIExternalParent(int id, int renderObjectId) {
    const Object object = getObject(id);
    const Object parent = render_host::tryGetRenderGameObject(renderObjectId);
    if (!object || !parent) return;
    object->setParent(parent, stage::Keep::localPlacement);
    object->need<render_host::Hanging>();
}

VorkoUIManager::Object VorkoUIManager::getObject(int id) {
    const auto manager = Instance();
    if (!manager) return {};
    const auto at = manager->m_vorkoUIObjects.find(id);
    // Some have gone with their parents.
    return at != manager->m_vorkoUIObjects.end() && at->second.object ? at->second.object : nullptr;
}

const VorkoUIManager::Object& VorkoUIManager::getHiddenRoot() {
    if (!m_hiddenRoot) {
        m_hiddenRoot = stage::newObject("VorkoUI_Hidden_Root");
        m_hiddenRoot->setActive(false); // or a canvas that waits there would cover the screen
    }
    return m_hiddenRoot;
}

void VorkoUIManager::setProperty(int id, const void* property, FindComponent find,
                                 std::function<void(stage::Component&)> setter) {
    // The action keeps the id, not the object. An element removed before it runs is skipped, and
    // one made after this call is still found.
    postMainThreadAction(
        [=] {
            const Object object = getObject(id);
            if (stage::Component* const component = object ? find(*object) : nullptr) setter(*component);
        },
        false, {property, id});
}

// ---- Materials

void VorkoUIManager::processWorldSpaceUI(stage::SceneObject& object) {
    if (!standsInWorld(object)) return;
    const auto graphic = object.component<stage::Graphic>();
    // A graphic with a material of its own keeps it. The layer below is set even without a
    // graphic.
    if (graphic && graphic->material() == stage::Graphic::defaultMaterial()) {
        if (!m_passThroughEffectMat) {
            m_passThroughEffectMat = stage::makeAsset<stage::Material>(stage::Shader::find(worldShader));
            m_passThroughEffectMat->set("_WorldUI", 1.f);
        }
        graphic->setMaterial(m_passThroughEffectMat);
    }
    object.layer = stage::layerNumber("WorldUI");
}

stage::Asset<stage::Material> VorkoUIManager::getMaterial(int id, std::string_view shader) {
    const auto graphic = getComponent<stage::Graphic>(id);
    const auto found = stage::Shader::find(shader);
    if (!graphic || !found) return {};
    // The default material is exchanged for a new one of the asked shader. The shared world
    // material is copied, so that values for one element do not show on the others. Any other
    // material counts as the element's own and comes back as it is, whatever shader was asked for.
    if (graphic->material() == stage::Graphic::defaultMaterial())
        graphic->setMaterial(stage::makeAsset<stage::Material>(found));
    else if (graphic->material() == m_passThroughEffectMat)
        graphic->setMaterial(m_passThroughEffectMat->copy());
    return graphic->material();
}

void VorkoUIManager::updateMaterialParamSetForVorkoUI(int id, const engine::sMaterialParamSet& set) {
    const auto material = getMaterial(id, set.shaderName().value_or(""));
    if (!material) return;
    for (const auto& [name, type, value] : engine::parametersOf(set)) std::visit(WriteFound{{*material, name}}, value);
}

} // namespace ui
