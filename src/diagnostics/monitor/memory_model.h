// Memory by label: those of the engine, and our own. The engine may ask for ours, for its reports.
#pragma once
#include "diagnostics/models.h"
#include "engine_api/records/profiling.h"
#include "stage/core/describe.h"
#include <deque>
#include <string>

namespace diagnostics {

using AllocatedDataInternal = kestrevan::sandbox::binding::AllocatedDataInternal;

// `Max` is none of them.
ENUMERATION(MirelLabelId, uTotal = 1000, uNative, uMono, uFmodAudio, uTexture2D, uRenderTexture, uTexture2DArray, uMesh,
            Max)

struct AllocatedData {
    std::string Label;
    std::int32_t LabelId = 0;
    std::uint64_t Usage = 0, UsagePeak = 0, MallocSize = 0; // bytes
    std::uint32_t AllocCount = 0, ReallocCount = 0, FreeCount = 0;

    void Add(const AllocatedData& other);
    void Sub(const AllocatedData& other); // sizes end at 0, counts go on below it from the other end

    bool operator==(const AllocatedData&) const = default;
};

class MemoryModel : public IModel {
public:
    static constexpr int TotalLabel = -1;
    static constexpr std::size_t HisotryEntryCount = 20;
    using AllocatedDataEntry = std::vector<AllocatedData>;

    AllocatedDataEntry CurrentDataEntry;
    std::deque<AllocatedDataEntry> HistoryDataEntries;             // the newest first
    std::vector<AllocatedDataInternal> MirelAllocatedInternalData; // our own, in the order of their labels

    void Init() override; // offers the engine our figures
    // Takes everything anew, and keeps it.
    void UpdateData();
    // How much each label has grown since so many updates, or since the oldest that is kept.
    AllocatedDataEntry GetHisoryDataEntry(int count) const;

    static AllocatedData ConvertData(const AllocatedDataInternal& record, std::string label);

    // What the engine calls. Both answer in blocks of the C heap, which it frees.
    static void getMirelAllocateData(AllocatedDataInternal** data, int* count);
    static const char* getMirelAllocateLabelName(int labelId);

private:
    void AddHistoryData(const AllocatedDataEntry& entry);
};

} // namespace diagnostics
