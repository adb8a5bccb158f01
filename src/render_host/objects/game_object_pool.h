// Released scene objects, switched off until they are needed again. The newest comes back first.
#pragma once
#include "render_host/objects/rendering_object.h"

namespace render_host {

class GameObjectPool {
public:
    static constexpr int DefaultPoolMaxCount = 5000;
    static constexpr int DefaultAllMaxCount = 50000; // for all pools together

    explicit GameObjectPool(int maxCount = DefaultPoolMaxCount) : m_MaxCount(maxCount) {}

    // Active. None when the pool is empty.
    Object TryGet();
    // False when one of the limits has been passed: one object more than a limit still finds room.
    bool TryRelease(const Object& object);
    // Destroys what waits here.
    void ReleaseAll();

private:
    int m_MaxCount;
    std::vector<Object> m_List;
};

} // namespace render_host
