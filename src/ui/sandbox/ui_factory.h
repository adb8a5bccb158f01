// The presenter factories of the sandbox UI, one for each type of entity. Each makes the scene objects, copies of a
// template, and the widgets on them:
//
//     struct cUiPanelFactory : UiFactory<UiPanel, engine::kType_cUiPanelObject> {
//         cUiPanelFactory() : UiFactory("Panel") {}
//     };
//
// start.cpp names them all.
#pragma once
#include "render_host/objects/binding_object_factory.h"
#include "ui/sandbox/ui_base.h"

namespace ui {

class UiFactoryBase : public render_host::iSanboxTypeFactoryInterface {
public:
    bool IsUseDefaultPool() const override { return true; }
    Object OnCreate(const render_host::Presented& wanted) override;
    void OnWillBeUsed(const Object& object, const render_host::Presented& wanted) override;
    void OnWillBeUnused(const Object& object, int id) override;

protected:
    explicit UiFactoryBase(const char* prefab) : m_prefab(prefab) {}
    virtual std::shared_ptr<UiBase> create() const = 0;

private:
    const char* m_prefab;
};

template <class Widget, engine::eSandboxType type> class UiFactory : public UiFactoryBase {
public:
    using UiFactoryBase::UiFactoryBase;
    std::vector<engine::eSandboxType> SanboxTypes() const override { return {type}; }

protected:
    std::shared_ptr<UiBase> create() const override { return std::make_shared<Widget>(); }
};

struct cUiEmptyNodeFactory : UiFactory<UiEmptyNode, engine::kType_cUiEmptyNodeObject> {
    cUiEmptyNodeFactory() : UiFactory("EmptyNode") {}
};

} // namespace ui
