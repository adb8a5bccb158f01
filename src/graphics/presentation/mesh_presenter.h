// The base of presenter factories whose objects show one mesh, and are used again once they show nothing more.
#pragma once
#include "render_host/objects/binding_object_factory.h"

namespace graphics {

using render_host::Object;
using render_host::Presented;

struct MeshPresenter : render_host::iSanboxTypeFactoryInterface {
    bool IsUseDefaultPool() const override { return true; }
    Object OnCreate(const Presented& wanted) override;
    void OnWillBeUnused(const Object& object, int id) override;
};

} // namespace graphics
