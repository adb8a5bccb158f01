/*
 * Holds at most one open dialog of each kind, told apart by the address of its info. Push gives
 * back the open one or copies the template; the pop methods take the entry out before they destroy
 * the object. Forget moves a dialog to a second list, which frees its kind while the object lives
 * on until it ends or PopAll destroys it.
 */
#include "app/screens/dialog_stack.h"
#include "app/screens/global_gameobject.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"

namespace app {

std::vector<DialogStack::Open>& DialogStack::open() {
    std::erase_if(m_UIViewData, [](const Open& dialog) { return !dialog.object; });
    return m_UIViewData;
}

DialogStack::Object DialogStack::Push(const DialogViewInfo& info) {
    for (const Open& dialog : open())
        if (dialog.info == &info) return dialog.object;
    const Object made = Show(info);
    if (made) m_UIViewData.push_back({&info, made});
    return made;
}

void DialogStack::Pop() {
    // Asking open() first also drops dead entries, so back() is a dialog that still exists.
    if (!open().empty()) TryPop(*m_UIViewData.back().info);
}

bool DialogStack::TryPop(const DialogViewInfo& info) {
    const auto found = std::ranges::find(open(), &info, &Open::info);
    if (found == m_UIViewData.end()) return false;
    // Copied out, because the erase below ends the life of the entry.
    const Object object = found->object;
    m_UIViewData.erase(found); // first: whoever hears of the end may open the next
    stage::destroy(object);
    return true;
}

void DialogStack::PopAll() {
    // The list is emptied before anything is destroyed, so a dialog opened meanwhile enters a
    // fresh list and stays.
    const auto all = std::exchange(m_UIViewData, {});
    for (auto dialog = all.rbegin(); dialog != all.rend(); ++dialog) stage::destroy(dialog->object);
    for (const Object& dialog : std::exchange(m_closing, {})) stage::destroy(dialog);
}

void DialogStack::Forget(const Object& dialog) {
    if (!std::erase_if(m_UIViewData, [&](const Open& open) { return open.object == dialog; })) return;
    std::erase_if(m_closing, [](const Object& closed) { return !closed; });
    m_closing.push_back(dialog);
}

DialogStack::Object DialogStack::Show(const DialogViewInfo& info) {
    const auto prefab = stage::loadAsset<stage::Template>(info.PrefabPath);
    if (!prefab) return {};
    const auto& canvas = info.UpWebView ? GlobalGameobject::WebUpCanvas() : GlobalGameobject::DialogCanvas();
    const Object dialog = stage::copy(prefab->root.get(), canvas->object());
    dialog->setActive(true);
    return dialog;
}

} // namespace app
