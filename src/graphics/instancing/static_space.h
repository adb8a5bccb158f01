// Scenery of one place in the game that is merged by us, or was so at an earlier visit.
#pragma once
#include "graphics/instancing/static_batch_strategy.h"
#include "stage/scene/script.h"

namespace graphics {

// Shaders of what may be merged.
const std::vector<std::string>& GetStaticBatchShaders();

class StaticSpace : public stage::Script {
public:
    static constexpr int StaticBatchBranchNum = 64, StaticBatchMaxVertexNum = 20000;

    struct Source {
        int objectId;
        BatchMeshEntity entity;
    };

    // Merges what can be merged, at once; the new objects come one a frame, and then the sources are hidden. Baking
    // only makes the data. Where there is any, `finished` gets it.
    using Finished = std::function<void(const StaticBatchData&, const std::vector<int>& textureIds)>;
    void StartBatch(std::vector<Source> sources, bool bakeOnly, Finished finished);
    // From what an earlier merge gave: an object a frame. The engine itself leaves out the sources.
    void StartBatch(StaticBatchData data, std::vector<int> textureIds);
    // Shows the sources again.
    void Revert();

private:
    stage::Routine<> show(std::shared_ptr<const StaticBatchData> data, std::vector<int> sources);
    int GetBakedTextureIndex(const stage::Asset<stage::Texture>& texture);
    VRPTexture* GetAvatarTextureByIndex(int index) const;

    std::vector<int> m_batchedTextureIds;
    std::vector<int> m_hidden; // objects
};

} // namespace graphics
