/*
 * Hands out scene objects by entity type and takes them back. Declared factories are made and
 * registered at initialization, one pool for each type. Creating an object writes its type into a
 * mark on it, and destroying reads that mark to find the factory and pool again. Objects without a
 * mark or a known type are simply destroyed.
 */
#include "render_host/objects/binding_object_factory.h"
#include "render_host/objects/sandbox_object_manager.h"

namespace render_host {

std::vector<BindingObjectFactory::Make>& BindingObjectFactory::declared() {
    struct Declared {
        std::vector<Make> all;
    };
    return stage::ofApp<Declared>().all;
}

void BindingObjectFactory::OnInitialize() {
    for (const Make make : declared()) {
        // One factory serves all its types, while each type gets its own pool. Factories declared
        // after this loop are not registered by it.
        const auto factory = make();
        for (const auto type : factory->SanboxTypes()) RegisterSanboxObject(type, factory);
    }
}

void BindingObjectFactory::RegisterSanboxObject(engine::eSandboxType type,
                                                std::shared_ptr<iSanboxTypeFactoryInterface> factory) {
    // The first factory stays when a second one is refused.
    if (!m_SanboxTypes.try_emplace(type, Type{std::move(factory), GameObjectPool()}).second)
        throw stage::KeyTaken(stage::format("entities of type {0} have a presenter factory already", int(type)));
}

Object BindingObjectFactory::CreateObject(const Presented& wanted) {
    const auto found = m_SanboxTypes.find(wanted.entity.type());
    if (found == m_SanboxTypes.end()) {
        const auto object = stage::newObject("Object");
        object->setPlacement(wanted.position, wanted.rotation);
        object->setLocalScale(wanted.size);
        return object;
    }

    auto& [type, use] = *found;
    // Asks the pool only if the factory uses it. An empty pool gives none, and the factory makes a
    // new object.
    Object object = use.factory->IsUseDefaultPool() ? use.pool.TryGet() : nullptr;
    if (object) { // as a new one
        object->setLocalScale(stage::Vector3::one);
        setLayerRecursive(object, 0);
    } else {
        object = use.factory->OnCreate(wanted);
    }
    try {
        // The mark is written before the factory prepares the object, so that the way back below
        // can find the factory if the preparation throws.
        const auto mark = object->need<SandboxObjectManager>();
        mark->ObjectType = type;
        mark->objectGuid = wanted.entity.guid();
        use.factory->OnWillBeUsed(object, wanted);
    } catch (...) {
        // The caller gets nothing that he could give back.
        if (object) stage::guard("taking back an object", [&] { DestoryObject(object, wanted.id); });
        throw;
    }
    return object;
}

void BindingObjectFactory::DestoryObject(const Object& object, int id) {
    const auto mark = object->component<SandboxObjectManager>();
    const auto found = mark ? m_SanboxTypes.find(mark->ObjectType) : m_SanboxTypes.end();
    if (found == m_SanboxTypes.end()) return stage::destroy(object);

    auto& [factory, pool] = found->second;
    try {
        factory->OnWillBeUnused(object, id);
    } catch (...) {
        stage::destroy(object); // or it would be seen for ever
        throw;
    }
    // Nothing more may be done to the object here, since the factory has ended it.
    if (!factory->IsUseDefaultPool()) return;
    // A refused object was not taken by the pool and must be destroyed here.
    if (pool.TryRelease(object))
        object->setParent(this->object(), stage::Keep::localPlacement);
    else
        stage::destroy(object);
}

} // namespace render_host
