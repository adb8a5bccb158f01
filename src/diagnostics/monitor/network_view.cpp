/*
 * Shows the engine's traffic: NetworkView writes four speeds in each frame, while
 * NetworkDetailView rebuilds its tables about once a second. For a rebuild the engine hands out
 * four counts with four record pointers, one pair for each section, and the sections are then
 * stacked downward by the height each one reports. Their rows come from a pool and go back to it
 * before a section is filled again.
 */
#include "diagnostics/monitor/network_view.h"
#include "bridge/sandbox_dll.h"
#include "stage/device/platform.h"
#include "stage/scene/copy.h"

namespace diagnostics {

namespace SandboxDLL = engine::SandboxDLL;

void NetworkView::onWake() {
    ToggleNetworkDetail->valueChanged.add([panel = DetailPanel](bool on) { panel->setActive(on); });
}

void NetworkView::onUpdate() {
    int speeds[4] = {};
    SandboxDLL::getNetwrokStat(&speeds[0], &speeds[1], &speeds[2], &speeds[3]);
    const stage::Ref<stage::Text> texts[] = {UploadSpeed, DownloadSpeed, HttpuploadSpeed, HttpdownloadSpeed};
    for (int i = 0; i < 4; ++i) texts[i]->setText(stage::format("{0}(B/s)", speeds[i]));
}

void NetworkDetailView::onUpdate() {
    const double now = stage::platform().clock.realTime();
    // The time of the last refresh is noted afterwards, not advanced by a fixed step, so a late
    // frame is not made up for by extra refreshes.
    if (now - m_lastTime < 1) return;
    updateDetailNetworkStat();
    m_lastTime = now;
}

void NetworkDetailView::updateDetailNetworkStat() {
    constexpr struct {
        const char* name;
        PerSecond perSecond;
    } sections[] = {{"totalSend", PerSecond::hidden},
                    {"totalRev", PerSecond::hidden},
                    {"tenSecSend", PerSecond::shown},
                    {"tenSecRev", PerSecond::shown}};
    int counts[4] = {};
    NetworkStatCounter* records[4] = {};
    // Index i joins a pair to sections[i], so the order of these arguments and that of the table
    // above must change together.
    SandboxDLL::getNetwrokDetailStat(&counts[0], &records[0], &counts[1], &records[1], &counts[2], &records[2],
                                     &counts[3], &records[3]);
    // The first section stays where the layout put it, and the others are stacked from there.
    stage::Vector3 place = object()->find(sections[0].name)->localPosition();
    const float top = place.y;
    for (int i = 0; i < 4; ++i) {
        const auto section = object()->find(sections[i].name);
        section->setLocalPosition(place);
        // A null pointer or a count below zero becomes an empty span, so the section shows only
        // its title.
        const std::size_t count = records[i] ? std::size_t(std::max(counts[i], 0)) : 0;
        // The answer is negative, so adding it moves the next section down.
        place.y += updateOneDetailNetworkStat({records[i], count}, section, sections[i].perSecond);
    }
    // The stacked height and 500 to spare. Four empty sections take 65 each, which makes 260 + 500
    // = 760.
    Bg->rect().setSizeDelta({Bg->rect().sizeDelta().x, top - place.y + 500});
}

// The first record is the summary, the rest are the details. The offset runs downward from 0: with
// a summary and two shown rows it reaches -195, and one more row for the next section's title
// makes the answer -260.
float NetworkDetailView::updateOneDetailNetworkStat(std::span<const NetworkStatCounter> records, const Object& section,
                                                    PerSecond perSecond) {
    float offset = 0;
    const auto details = section->find("detail"), summary = section->find("Summary");
    // Rows go back even if the details are switched off, which is how they vanish; those needed
    // again are then rented anew.
    resetDetailContent(details);
    summary->setActive(!records.empty());
    if (!records.empty()) {
        fillNetworkStat(records[0], summary, perSecond);
        summary->setLocalPosition({0, offset -= ITEM_HEIGHT, 0});
        if (section->find("ShowDetailToggle")->component<stage::Toggle>()->isOn())
            for (const NetworkStatCounter& record : records.subspan(1)) {
                const Object row = RentFromPool();
                fillNetworkStat(record, row, perSecond);
                row->setParent(details, stage::Keep::localPlacement);
                row->setLocalScale(stage::Vector3::one);
                row->setLocalPosition({record.rpcId >= 1 ? 15.0f : 0.0f, offset -= ITEM_HEIGHT, 0});
            }
    }
    return offset - ITEM_HEIGHT;
}

void NetworkDetailView::fillNetworkStat(const NetworkStatCounter& record, const Object& row, PerSecond perSecond) {
    const auto write = [&](const char* name, std::string text) {
        row->find(name)->component<stage::Text>()->setText(std::move(text));
    };
    write("type", getMessageName(record.messageType));
    // Type 9 with id 0 is the sum over its calls and reads "ALL"; type 0 with id 0 stays blank.
    write("rpc", record.rpcId >= 1                              ? stage::toText(record.rpcId)
                 : record.rpcId == 0 && record.messageType >= 1 ? "ALL"
                                                                : "");
    write("count", stage::toText(record.count));
    write("size", formatNetworkSize(record.size));
    write("max", stage::toText(record.max));
    write("avg", stage::toText(record.avg, "0.0"));
    // The shown sections cover ten seconds, so a size of 2560 gives 256.0 for each second.
    write("avgPerSec", perSecond == PerSecond::shown ? stage::toText(record.size / 10.0, "0.0") : "");
}

// The type is the index into the table. 1000 lies past its end and must be caught before the range
// test, or it would read "Unknown".
std::string NetworkDetailView::getMessageName(int type) {
    constexpr const char* MessageNames[] = {"Total",        "Component", "Object",       "World",
                                            "World",        "CreateObj", "DelObj",       "CreateArchetype",
                                            "CreatePlayer", "rpc",       "rpcBroadcast", "GameEvent",
                                            "IdeEvent",     "Restart",   "Join",         "Quit",
                                            "Replication",  "OptRpc",    "Incremental",  "MessageNotify"};
    if (type == 1000) return "HEADER";
    if (type < 0) return "ALL";
    return type < int(std::size(MessageNames)) ? MessageNames[type] : "Unknown";
}

// 1500000 holds 1464 whole K, of which 1024 go into 1M; 440K and 864 bytes remain. From 10M on the
// bytes are left out, and 0 gives an empty text.
std::string NetworkDetailView::formatNetworkSize(int size) {
    constexpr int kilo = 1024, mega = kilo * kilo;
    std::string text;
    if (size >= mega) text += stage::format("{0}M", size / mega);
    if (const int more = size / kilo - size / mega * kilo; more > 0) text += stage::format("{0}K", more);
    if (size < 10 * mega && size % kilo >= 1) text += stage::toText(size % kilo);
    return text;
}

// Taking the row out of the pool at once matters: otherwise the next call would find the same
// first child and hand it out twice.
NetworkDetailView::Object NetworkDetailView::RentFromPool() {
    const Object row = PoolRoot->childCount() ? PoolRoot->child(0) : stage::copy(NetworkItem);
    row->setParent({}, stage::Keep::localPlacement);
    row->setActive(true);
    return row;
}

void NetworkDetailView::BackToPool(const Object& row) {
    row->setParent(PoolRoot, stage::Keep::localPlacement);
    row->setActive(false);
}

// Each row that goes back leaves this parent, so the count falls until the loop ends. That needs a
// parent other than PoolRoot.
void NetworkDetailView::resetDetailContent(const Object& parent) {
    while (const int count = parent->childCount()) BackToPool(parent->child(count - 1));
}

} // namespace diagnostics
