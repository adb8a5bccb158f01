/*
 * Keeps released objects in a list for each pool, beside one count for all pools. Whatever enters
 * or leaves a list must change that count too, or the common limit drifts.
 */
#include "render_host/objects/game_object_pool.h"
#include "stage/scene/of_app.h"
#include <utility>

namespace render_host {
namespace {

// What all pools together hold, objects that died meanwhile included.
int& g_AllCurrentCount() {
    struct Count {
        int value = 0;
    };
    return stage::ofApp<Count>().value;
}

} // namespace

Object GameObjectPool::TryGet() {
    while (!m_List.empty()) {
        const auto object = m_List.back();
        m_List.pop_back();
        // Counted down before the check, since an object that died in the list was still counted.
        --g_AllCurrentCount();
        if (!object) continue;
        object->setActive(true);
        return object;
    }
    return {};
}

bool GameObjectPool::TryRelease(const Object& object) {
    // A refused object is left as it was, still active and up to the caller.
    if (int(m_List.size()) > m_MaxCount || g_AllCurrentCount() > DefaultAllMaxCount) return false;
    object->setActive(false);
    m_List.push_back(object);
    ++g_AllCurrentCount();
    return true;
}

void GameObjectPool::ReleaseAll() {
    g_AllCurrentCount() -= int(m_List.size());
    // The list is emptied before the first object is destroyed.
    for (const Object& object : std::exchange(m_List, {}))
        if (object) stage::destroy(object);
}

} // namespace render_host
