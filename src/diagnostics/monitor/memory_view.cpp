/*
 * Shows the memory model's rows as a list that is refreshed when the view is enabled and then
 * about once a second. RefreshView updates the model, asks it for the growth and gives each label
 * a row, with a second row for growth below it while the toggle is on. Rows are cached by their
 * label text, so a refresh fills existing ones again and copies the template just for new keys.
 */
#include "diagnostics/monitor/memory_view.h"
#include "diagnostics/monitor/monitor_manager.h"
#include "stage/device/platform.h"
#include "stage/scene/copy.h"
#include <cmath>

namespace diagnostics {
namespace {

constexpr std::uint64_t FilterLimit = 102400; // bytes: smaller labels are left out

std::string megabytes(std::uint64_t bytes) {
    // Rounds to two decimals: 1600000 bytes are 1.5259 megabytes, shown as 1.53.
    return stage::toText(std::nearbyint(double(bytes) / 1024 / 1024 * 100) / 100);
}

} // namespace

void MemoryDetailItem::SetAllocateData(const std::string& label, const AllocatedData& data) {
    Label->setText(label);
    Usage->setText(megabytes(data.Usage));
    UsagePeak->setText(megabytes(data.UsagePeak));
    MallocSize->setText(megabytes(data.MallocSize));
    // Allocations and reallocations share one column.
    MallocCount->setText(stage::toText(data.AllocCount + data.ReallocCount));
    FreeCount->setText(stage::toText(data.FreeCount));
}

void MemoryDetailView::onStart() {
    InputField->setText(stage::toText(m_IntervalTime));
    InputField->endEdit.add({this, &MemoryDetailView::changeInterval});
}

void MemoryDetailView::changeInterval(const std::string& text) {
    const auto interval = stage::tryParse<std::int32_t>(text);
    // Text that is not a whole number leaves the interval and the rows as they are.
    if (!interval) return;
    m_IntervalTime = *interval;
    // The interval is part of the growth rows' keys, so rows for the old one would never be found
    // again. All rows go, and the next refresh builds them anew.
    for (const auto& [key, row] : m_CacheDetailItems) stage::destroy(row->object());
    m_CacheDetailItems.clear();
}

void MemoryDetailView::onUpdate() {
    constexpr float m_Duration = 1;
    m_Delta += stage::platform().clock.delta;
    if (m_Delta >= m_Duration) RefreshView();
}

void MemoryDetailView::RefreshView() {
    // Also reached from onEnable, so the next timed refresh comes a full second after this one.
    m_Delta = 0;
    const auto model = MonitorManager::Instance()->GetModel<MemoryModel>();
    model->UpdateData();
    const auto growth = model->GetHisoryDataEntry(m_IntervalTime);
    int position = 0;
    const auto show = [&](const std::string& key, const AllocatedData& data, std::uint64_t limit) {
        MemoryDetailItem& row = GetOrCreateDetialItem(key);
        row.SetAllocateData(key, data);
        // A label under the limit has its row hidden but kept. Growth rows pass a limit of 0,
        // which an unsigned usage always meets, so they show even without growth.
        row.FilterUsage(limit, data);
        // Usage changes the sort order between updates, so places are given out anew: "Total"
        // takes 0, "Total:10s" takes 1, and so on.
        row.object()->setSiblingIndex(position++);
    };
    for (std::size_t i = 0; i < growth.size(); ++i) { // both lists have the same labels
        const AllocatedData& row = model->CurrentDataEntry[i];
        const std::string grown = ConvertIntervalKey(row.Label);
        show(row.Label, row, FilterLimit);
        if (ToggleSInterval->isOn())
            show(grown, growth[i], 0);
        else
            DesotryDetialItem(grown);
    }
}

std::string MemoryDetailView::ConvertIntervalKey(const std::string& label) const {
    return stage::format("{0}:{1}s", label, m_IntervalTime);
}

MemoryDetailItem& MemoryDetailView::GetOrCreateDetialItem(const std::string& key) {
    // Looking up a new key inserts an empty reference, which the next line fills with a copy of
    // the template placed in the list's content.
    auto& row = m_CacheDetailItems[key];
    if (!row) row = stage::copy(DetailItem->object(), ScrollRect->content->object())->component<MemoryDetailItem>();
    return *row;
}

void MemoryDetailView::DesotryDetialItem(const std::string& key) {
    // Takes the entry out of the cache along with its object, so no dead reference stays behind.
    // An unknown key does nothing, which is the usual case while the toggle is off.
    if (const auto row = m_CacheDetailItems.extract(key)) stage::destroy(row.mapped()->object());
}

void MemoryView::onWake() {
    // The handler holds its own copy of the panel reference, taken on waking; setting DetailPanel
    // later does not reach it.
    ToggleDetail->valueChanged.add([panel = DetailPanel](bool on) { panel->setActive(on); });
}

} // namespace diagnostics
