// All textures and meshes that are there.
#pragma once
#include "stage/graphics/frame_stats.h"
#include "stage/graphics/mesh.h"
#include "stage/graphics/render_target.h"
#include <mutex>
#include <unordered_set>

namespace stage {

// Keeps bare pointers and owns nothing, so an asset has to be taken out before it is gone. Each of
// the lists has a lock of its own.
class MemoryList {
public:
    // Assets may be let go on any thread.
    template <class T> class Members {
    public:
        void insert(const T* member) {
            const std::lock_guard lock(m_mutex);
            m_members.insert(member);
        }
        void erase(const T* member) {
            const std::lock_guard lock(m_mutex);
            m_members.erase(member);
        }
        // The lock is held during the whole walk: `visit` must not insert into or erase from the
        // same list, as it would wait for itself, and other threads that do so wait until the walk
        // ends.
        void each(auto visit) {
            const std::lock_guard lock(m_mutex);
            for (const T* member : m_members) visit(*member);
        }

    private:
        std::mutex m_mutex;
        std::unordered_set<const T*> m_members;
    };
    Members<Texture> textures; // targets too
    Members<RenderTarget> targets;
    Members<Mesh> meshes;

    static MemoryList& instance();
    std::vector<MemoryUse> uses();
    MemoryTotals totals();

private:
    struct Bytes {
        std::size_t here = 0, onDevice = 0;
    };
    static MemoryKind kindOf(const Texture& texture);
    static Bytes bytesOf(const Texture& texture);
    static Bytes bytesOf(const Mesh& mesh);
};

} // namespace stage
