// The list of memory by label, anew each second.
#pragma once
#include "diagnostics/monitor/memory_model.h"
#include "stage/ui/input_field.h"
#include "stage/ui/scroll_view.h"
#include "stage/ui/toggle.h"
#include <map>

namespace diagnostics {

class MemoryDetailItem : public stage::Script {
public:
    stage::Ref<stage::Text> Label, Usage, UsagePeak, MallocSize, MallocCount, FreeCount;

    void SetAllocateData(const std::string& label, const AllocatedData& data); // sizes in megabytes
    void FilterUsage(std::uint64_t limit, const AllocatedData& data) { object()->setActive(data.Usage >= limit); }

private:
    DESCRIBE(MemoryDetailItem, Label, Usage, UsagePeak, MallocSize, MallocCount, FreeCount)
};

class MemoryDetailView : public stage::Script {
public:
    stage::Ref<stage::ScrollView> ScrollRect;
    stage::Ref<MemoryDetailItem> DetailItem;   // the rows are copies of it
    stage::Ref<stage::InputField> InputField;  // over how many updates growth is shown
    stage::Ref<stage::Toggle> ToggleSInterval; // below each label, how much it has grown

    void onStart() override;
    void onEnable() override { RefreshView(); }
    void onUpdate() override;
    void RefreshView();

private:
    void changeInterval(const std::string& text);
    std::string ConvertIntervalKey(const std::string& label) const;
    MemoryDetailItem& GetOrCreateDetialItem(const std::string& key);
    void DesotryDetialItem(const std::string& key);

    float m_Delta = 0;
    std::int32_t m_IntervalTime = 10;
    std::map<std::string, stage::Ref<MemoryDetailItem>> m_CacheDetailItems;

    DESCRIBE(MemoryDetailView, ScrollRect, DetailItem, InputField, ToggleSInterval)
};

// Shows a panel while its toggle is on.
class MemoryView : public stage::Script {
public:
    stage::Ref<stage::Toggle> ToggleDetail;
    stage::Ref<stage::SceneObject> DetailPanel;

    void onWake() override;

private:
    DESCRIBE(MemoryView, ToggleDetail, DetailPanel)
};

} // namespace diagnostics
