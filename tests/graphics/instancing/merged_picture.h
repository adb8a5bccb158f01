// Worlds whose scenery our side merges.
#pragma once
#include "graphics/instancing/static_space.h"
#include "native/engine/builders/merged.h"
#include "stage/scene/scenes.h"
#include "world_picture.h"
#include <thread>

class MergedPicture : public WorldPicture {
protected:
    using Things = std::vector<const standin::Thing*>;

    // Scenery is packed and unpacked beside the frames.
    void until(const std::function<bool()>& over) {
        while (!over()) step(), std::this_thread::yield();
    }
    // Empties the target first, because the wait ends as soon as it holds data; what an earlier
    // merge left there would end it at once.
    standin::Undo merge(const Things& things, standin::BakedScenery& to) {
        to = {};
        const standin::Undo undo = mergeByUs(engine, space, things, to);
        until([&] { return !to.data.empty(); });
        return undo;
    }
    standin::Undo comeBack(const standin::BakedScenery& from) {
        const standin::Undo undo = rebuild(engine, space, from);
        until(isAllThere);
        return undo;
    }
    // With no StaticSpace at all this is true, as all_of is for an empty range, so comeBack waits
    // only for those that exist once rebuild returns.
    static bool isAllThere() {
        return std::ranges::all_of(stage::findComponents<graphics::StaticSpace>(),
                                   [](const auto& merged) { return merged->StaticBatchProgress() == 100; });
    }

    // One space for all merges of a test, so that comeBack rebuilds into the one that merge used.
    const standin::sGuid space{1, 2, 3, 4};
    standin::BakedScenery kept;
};
