// Scenery of one place in the game that is merged by us, or was so at an earlier visit.
#pragma once
#include "graphics/instancing/static_batch_strategy.h"
#include "stage/scene/script.h"

namespace graphics {

// Shaders of what may be merged.
const std::vector<std::string>& GetStaticBatchShaders();

// Whether a merge takes a step in each frame, or is done in one.
enum class eStaticBatchStrategy { Default, OneFrame };

class StaticSpace : public stage::Script {
public:
    static constexpr int StaticBatchBranchNum = 64, StaticBatchMaxVertexNum = 20000;

    struct Source {
        int objectId;
        BatchMeshEntity entity;
    };

    eStaticBatchStrategy batchStrategy = eStaticBatchStrategy::Default;
    stage::Vector2 divideGridSize; // of the regions that are merged apart, along x and z; without, all is one

    // Merges what can be merged. The new objects come one a frame, and then take the place of the sources, until this
    // ends; baking only makes the data. Where there is any, `finished` gets it in the end.
    using Finished = std::function<void(const StaticBatchData&, const std::vector<int>& textureIds)>;
    void StartBatch(std::vector<Source> sources, bool bakeOnly, Finished finished);
    // From what an earlier merge gave: an object a frame. The engine itself leaves out the sources.
    void StartBatch(StaticBatchData data, std::vector<int> textureIds);
    void onDestroy() override;

    const std::vector<BatchGuid>& things() const { return m_things; } // that it shows; none where it only bakes

    // In percent, and in words.
    float StaticBatchProgress() const { return m_progress; }
    const std::string& GetBatchProgressText() const { return m_progressInfo; }

private:
    stage::Routine<> batch(std::vector<Source> sources, bool bakeOnly, Finished finished);
    stage::Routine<> show(std::shared_ptr<const StaticBatchData> data);
    void tell(float progress, std::string info);
    int GetBakedTextureIndex(const stage::Asset<stage::Texture>& texture);
    render_host::VRPTexture* GetAvatarTextureByIndex(int index) const;

    std::vector<int> m_batchedTextureIds;
    std::vector<int> m_merged; // objects
    std::vector<BatchGuid> m_things;
    float m_progress = 0;
    std::string m_progressInfo;
};

} // namespace graphics
