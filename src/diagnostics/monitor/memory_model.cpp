/*
 * Gathers memory figures by label from the engine and from our own process, and keeps a short
 * history of them. UpdateData fetches both sets, sorts each, puts a total in front and stores the
 * list; GetHisoryDataEntry subtracts a stored list from the current one to show growth. Init
 * registers two static callbacks through which the engine fetches our raw records and their label
 * names. Such a request runs UpdateData too, so it also adds a step to the history.
 */
#include "diagnostics/monitor/memory_model.h"
#include "bridge/sandbox_dll.h"
#include "diagnostics/monitor/monitor_manager.h"
#include "stage/device/process_memory.h"
#include "stage/graphics/frame_stats.h"
#include "stage/sound/sound_system.h"
#include <cstdlib>
#include <cstring>

namespace diagnostics {

namespace SandboxDLL = engine::SandboxDLL;

namespace {

// Add and Sub walk these two lists, so a new figure in AllocatedData must be entered here to be
// counted. Sizes and counts are apart because Sub treats them differently.
constexpr std::uint64_t AllocatedData::* sizes[] = {&AllocatedData::Usage, &AllocatedData::UsagePeak,
                                                    &AllocatedData::MallocSize};
constexpr std::uint32_t AllocatedData::* counts[] = {&AllocatedData::AllocCount, &AllocatedData::ReallocCount,
                                                     &AllocatedData::FreeCount};

// There is no managed heap: `uMono` stays empty.
std::vector<AllocatedDataInternal> measureOwnMemory() {
    const auto process = stage::processMemory();
    const auto graphics = stage::memoryTotals();
    const stage::SoundSystem& sound = stage::soundSystem();
    std::vector<AllocatedDataInternal> all;
    const auto add = [&](MirelLabelId label, std::size_t usage, std::size_t peak, std::size_t reserved, int count = 0) {
        all.push_back({std::int32_t(label), usage, peak, reserved, std::uint32_t(count), 0, 0});
    };
    const auto addAssets = [&](MirelLabelId label, const stage::MemoryTotals::Total& total) {
        // Assets have no peak or reserve of their own here, so those columns are 0.
        add(label, total.bytes, 0, 0, total.count);
    };
    // Device memory counts as both used and reserved. With 300 used and 500 reserved by the
    // process and 200 on the device, the total shows a usage of 500 and a peak and reserve of 700.
    const std::size_t reserved = process.reserved + graphics.deviceBytes;
    // The total must stay the first record: UpdateData reads it at index 0.
    add(MirelLabelId::uTotal, process.used + graphics.deviceBytes, reserved, reserved);
    add(MirelLabelId::uNative, process.used, process.reserved, process.reserved);
    add(MirelLabelId::uMono, 0, 0, 0);
    add(MirelLabelId::uFmodAudio, sound.memory(), sound.mostMemory(), 0);
    addAssets(MirelLabelId::uTexture2D, graphics.textures);
    addAssets(MirelLabelId::uRenderTexture, graphics.renderTargets);
    addAssets(MirelLabelId::uTexture2DArray, graphics.textureArrays);
    addAssets(MirelLabelId::uMesh, graphics.meshes);
    return all;
}

// None when there is no memory left.
void* onHeap(const void* content, std::size_t bytes) {
    void* const block = std::malloc(bytes);
    return block ? std::memcpy(block, content, bytes) : nullptr;
}

} // namespace

void AllocatedData::Add(const AllocatedData& other) {
    for (const auto size : sizes) this->*size += other.*size;
    for (const auto count : counts) this->*count += other.*count;
}

void AllocatedData::Sub(const AllocatedData& other) {
    // Raising the left side to at least the right one keeps the unsigned difference from wrapping:
    // 5 less 8 becomes 8 less 8, which is 0.
    for (const auto size : sizes) this->*size = std::max(this->*size, other.*size) - other.*size;
    // Here the difference does wrap: 3 less 5 gives 4294967294.
    for (const auto count : counts) this->*count -= other.*count;
}

void MemoryModel::Init() {
    setEnable(true);
    SandboxDLL::initGetMirelAllocateFunc(getMirelAllocateData);
    SandboxDLL::initGetMirelAllocateLabelNameFunc(getMirelAllocateLabelName);
}

void MemoryModel::UpdateData() {
    CurrentDataEntry.clear();
    // Each side's largest first.
    const auto append = [this](std::span<const AllocatedDataInternal> records, auto nameOfLabel) {
        // Marks where this block begins, so the sort leaves the rows appended earlier alone and
        // the engine's block stays ahead of ours. Rows of equal usage keep their order.
        const auto first = std::ptrdiff_t(CurrentDataEntry.size());
        for (const auto& record : records)
            CurrentDataEntry.push_back(ConvertData(record, std::string(nameOfLabel(record.m_labelId))));
        std::ranges::stable_sort(CurrentDataEntry.begin() + first, CurrentDataEntry.end(), std::greater(),
                                 &AllocatedData::Usage);
    };
    AllocatedDataInternal* records = nullptr;
    int count = 0;
    SandboxDLL::getAllMemoryAllocateData(&records, &count);
    // A null pointer or a count of 0 adds no rows; our own records still follow.
    if (records && count > 0)
        append({records, std::size_t(count)},
               [](int label) { return SandboxDLL::getMemoryLabelStringWithId(label).value_or(""); });
    // The raw records are kept apart from the rows and are not sorted, so index 0 is still uTotal
    // below and the engine receives them in label order.
    MirelAllocatedInternalData = measureOwnMemory();
    append(MirelAllocatedInternalData, [](int label) { return nameOf(MirelLabelId(label)); });

    const AllocatedDataInternal& own = MirelAllocatedInternalData[0];
    AllocatedData total{.Label = "Total", .LabelId = TotalLabel};
    // Index 0 is the top row after sorting, which is the engine's label of largest usage when the
    // engine gave records. It has to be read before the insert, which moves every row down by one.
    total.Usage = CurrentDataEntry[0].Usage + own.m_usage;
    total.UsagePeak = CurrentDataEntry[0].UsagePeak + own.m_usagePeak;
    CurrentDataEntry.insert(CurrentDataEntry.begin(), total);
    // Stored last, so that the total row is part of the history and has a growth of its own.
    AddHistoryData(CurrentDataEntry);
}

void MemoryModel::AddHistoryData(const AllocatedDataEntry& entry) {
    // Dropping the oldest before adding keeps the history at twenty lists.
    if (HistoryDataEntries.size() >= HisotryEntryCount) HistoryDataEntries.pop_back();
    HistoryDataEntries.push_front(entry);
}

MemoryModel::AllocatedDataEntry MemoryModel::GetHisoryDataEntry(int count) const {
    // Starts as a copy of the current rows, so the result has the same labels in the same order;
    // MemoryDetailView pairs the two lists by index.
    AllocatedDataEntry growth = CurrentDataEntry;
    if (HistoryDataEntries.empty()) return growth;
    // Index 0 is the newest list, which right after UpdateData equals the current one and gives no
    // growth. A count of 10 goes ten updates back; with three lists kept it is cut to index 2, and
    // a negative count becomes 0.
    const auto& old = HistoryDataEntries[std::min(std::size_t(std::max(count, 0)), HistoryDataEntries.size() - 1)];
    for (AllocatedData& row : growth) {
        const auto before = std::ranges::find(old, row.LabelId, &AllocatedData::LabelId);
        // A label the old list lacks is subtracted from itself, so it shows zero growth and not
        // its whole size. The copy keeps Sub from reading a row while it changes it.
        row.Sub(before == old.end() ? AllocatedData(row) : *before);
    }
    return growth;
}

AllocatedData MemoryModel::ConvertData(const AllocatedDataInternal& record, std::string label) {
    return {.Label = std::move(label),
            .LabelId = record.m_labelId,
            .Usage = record.m_usage,
            .UsagePeak = record.m_usagePeak,
            .MallocSize = record.m_mallocSize,
            .AllocCount = record.m_mallocCount,
            .ReallocCount = record.m_reallocCount,
            .FreeCount = record.m_freeCount};
}

void MemoryModel::getMirelAllocateData(AllocatedDataInternal** data, int* count) {
    *data = nullptr;
    *count = 0;
    // Both outputs are cleared before this block, so if it ends early the engine sees null and 0.
    stage::guard("getMirelAllocateData", [&] {
        const auto model = MonitorManager::Instance()->GetModel<MemoryModel>();
        model->UpdateData();
        const auto& records = model->MirelAllocatedInternalData;
        *data = static_cast<AllocatedDataInternal*>(onHeap(records.data(), records.size() * sizeof records[0]));
        // The count is set only once the copy exists, so it is never above 0 beside a null
        // pointer.
        if (*data) *count = int(records.size());
    });
}

const char* MemoryModel::getMirelAllocateLabelName(int labelId) {
    const std::string name = stage::format("{0}", MirelLabelId(labelId));
    // One byte more than the length, so the closing zero is copied too.
    return static_cast<const char*>(onHeap(name.c_str(), name.size() + 1));
}

} // namespace diagnostics
