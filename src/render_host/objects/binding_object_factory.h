// Makes the scene objects that present the engine's entities, and takes them back. Each type of entity has at most one
// presenter factory. A room names its own when it starts:
//
//     BindingObjectFactory::declare<cUiTextFactory, cUiImageFactory>();
#pragma once
#include "bindings/scene/classes.h"
#include "foundation/singleton.h"
#include "render_host/objects/game_object_pool.h"
#include "render_host/objects/rendering_object.h"
#include <optional>

namespace render_host {

// An entity that is to be seen, and how.
struct Presented {
    engine::cGameEntity entity;
    int id; // among the render objects
    stage::Vector3 position;
    stage::Quaternion rotation;
    stage::Vector3 size;

    struct Mesh {
        int meshId;
        bool enableLod;
    };
    std::optional<Mesh> mesh{}; // of mesh instances
};

class iSanboxTypeFactoryInterface {
public:
    virtual ~iSanboxTypeFactoryInterface() = default;
    virtual std::vector<engine::eSandboxType> SanboxTypes() const = 0;
    // Whether released objects are kept for the next entity of the type. If not, `OnWillBeUnused` ends them.
    virtual bool IsUseDefaultPool() const = 0;

    virtual Object OnCreate(const Presented& wanted) = 0;
    // Prepares a new object, or one that has presented another entity before.
    virtual void OnWillBeUsed(const Object& /*object*/, const Presented& /*wanted*/) {}
    virtual void OnWillBeUnused(const Object& /*object*/, int /*id*/) {}
};

class BindingObjectFactory : public foundation::BehaviourSingleton<BindingObjectFactory>,
                             public foundation::SignletonInitOnLoadAttribute {
public:
    template <class... Factories> static void declare() {
        (declared().push_back([] { return std::shared_ptr<iSanboxTypeFactoryInterface>(new Factories); }), ...);
    }
    // A second one for a type is an error.
    void RegisterSanboxObject(engine::eSandboxType type, std::shared_ptr<iSanboxTypeFactoryInterface> factory);

    // An entity of a type without factory gets a plain object at its place.
    Object CreateObject(const Presented& wanted);
    void DestoryObject(const Object& object, int id);
    // Destroys what waits in the pools.
    void ReleasePool() {
        for (auto& [type, use] : m_SanboxTypes) use.pool.ReleaseAll();
    }

protected:
    void OnInitialize() override;

private:
    using Make = std::shared_ptr<iSanboxTypeFactoryInterface> (*)();
    static std::vector<Make>& declared();

    struct Type {
        std::shared_ptr<iSanboxTypeFactoryInterface> factory;
        GameObjectPool pool; // used where the factory says so
    };
    std::map<engine::eSandboxType, Type> m_SanboxTypes;
};

} // namespace render_host
