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

    eStaticBatchStrategy batchStrategy = eStaticBatchStrategy::Default;
    stage::Vector2 divideGridSize; // of the regions that are merged apart, along x and z; without, all is one

    // Merges what can be merged. The new objects come one a frame, and then take the place of the sources, until this
    // ends; baking only makes the data. `finished` gets it in the end, also when nothing could be merged.
    using Finished =
        std::function<void(const std::shared_ptr<const StaticBatchData>&, const std::vector<int>& textureIds)>;
    void StartBatch(std::vector<BatchMeshEntity> sources, bool bakeOnly, Finished finished);
    // From what an earlier merge gave, in the same way.
    void StartBatch(StaticBatchData data, std::vector<int> textureIds);
    void onDestroy() override;

    const std::vector<BatchGuid>& things() const { return m_things; } // that it shows; none where it only bakes
    // While it is unpacked: those that others have been asked to show since.
    std::optional<std::vector<BatchGuid>> takenOver;
    // While its data is packed: the things in it. None once they are merged anew.
    std::vector<BatchGuid> packing;
    // The ids of those of the things that are there now.
    static std::vector<int> objectsOf(const std::vector<BatchGuid>& things);

    // In percent, and in words.
    float StaticBatchProgress() const { return m_progress; }
    const std::string& GetBatchProgressText() const { return m_progressInfo; }

private:
    stage::Routine<> batch(std::vector<BatchMeshEntity> sources, bool bakeOnly, Finished finished);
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
