/*
 * Copies a prefab for each object wanted, gives it a new widget at the start of each use, and
 * tells the runtime when the use ends.
 */
#include "ui/sandbox/ui_factory.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"
#include "ui/sandbox/ui_runtime.h"

namespace ui {

Object UiFactoryBase::OnCreate(const render_host::Presented& wanted) {
    return stage::copy(UiRuntime::GetPrefab(m_prefab)->root.get(), UiRuntime::getUiParentObject(wanted.entity));
}

void UiFactoryBase::OnWillBeUsed(const Object& object, const render_host::Presented& wanted) {
    UiRuntime::Instance()->createUiObject(create(), object, wanted.id, wanted.entity);
    object->setPlacement(wanted.position, wanted.rotation);
    object->setLocalScale(wanted.size);
}

void UiFactoryBase::OnWillBeUnused(const Object& object, int id) {
    if (const auto runtime = UiRuntime::Instance()) runtime->onReleaseObject(id, object);
    // Without the pool nobody uses the object again; it goes only after the runtime has released
    // it.
    if (!IsUseDefaultPool()) stage::destroy(object);
}

} // namespace ui
