/*
 * Turns a picture's items into runs, each with a piece of the stream buffer that lists its
 * records. For opaque things `addGroups` reserves the pieces in drawing order, then `fillGroups`
 * goes through the items by depth and writes through each member's `next`, so it has to come
 * second. A member's count must match its opaque items, as the writing relies on it. Transparent
 * items are sorted singly and cut into runs.
 */
#include "stage/graphics/internal/draw_order.h"
#include <algorithm>

namespace stage {
namespace {

void addRun(std::vector<DrawRun>& runs, DrawItems::Member& member, int count) {
    const StreamBuffer::Piece order = StreamBuffer::instance().take(count * sizeof(std::uint32_t));
    member.next = reinterpret_cast<std::uint32_t*>(order.memory);
    runs.push_back({member.group.get(), member.queue, count, order});
}

void addGroups(std::vector<DrawRun>& runs, DrawItems& items) {
    std::vector<DrawItems::Member*> members;
    for (DrawItems::Member& member : items.members)
        if (member.count && member.queue <= lastOpaqueQueue) members.push_back(&member);
    // Depth decides last: a further material waits for the first ones of its queue and sorting
    // order, however near it is.
    std::stable_sort(members.begin(), members.end(), [](const auto* a, const auto* b) {
        return std::tie(a->queue, a->group->key.sortingOrder, a->group->key.repeat, a->nearest) <
               std::tie(b->queue, b->group->key.sortingOrder, b->group->key.repeat, b->nearest);
    });
    for (DrawItems::Member* member : members) addRun(runs, *member, member->count);
}

// Front to back as far as it pays: by a few hundred steps of depth.
void fillGroups(DrawItems& items) {
    constexpr int steps = 256;
    float near = infinity, far = -infinity;
    for (const DrawItems::Item& item : items.opaque) {
        near = std::min(near, item.depth);
        far = std::max(far, item.depth);
    }
    // Depths from 2 to 53 give a scale of 5, so depth 12 falls into step 50 and 53 into 255. If
    // all are equally far, everything lands in step 0.
    const float scale = far > near ? (steps - 1) / (far - near) : 0;
    const auto stepOf = [&](const DrawItems::Item& item) {
        const float step = (item.depth - near) * scale; // no number, when things are infinitely far away
        // Comparisons with "no number" are false, so it ends in step 0 and is never converted to
        // int.
        return step > 0 && step < steps ? int(step) : 0;
    };
    std::uint32_t starts[steps + 1] = {};
    for (const DrawItems::Item& item : items.opaque) ++starts[stepOf(item) + 1];
    // A counting sort: with 3 items in step 0 and 2 in step 1 the starts become 0, 3, 5. Items of
    // one step keep the order in which they were collected.
    for (int i = 0; i < steps; ++i) starts[i + 1] += starts[i];
    items.order.resize(items.opaque.size());
    for (std::uint32_t i = 0; i < items.order.size(); ++i) items.order[starts[stepOf(items.opaque[i])]++] = i;
    for (const std::uint32_t i : items.order) {
        const DrawItems::Item& item = items.opaque[i];
        *items.members[item.member].next++ = item.record;
    }
}

void addTransparent(std::vector<DrawRun>& runs, DrawItems& all) {
    auto& items = all.transparent;
    const auto place = [&](const DrawItems::Item& item) {
        const DrawItems::Member& member = all.members[item.member];
        return std::tuple(member.queue, member.group->key.sortingOrder, -item.depth);
    };
    std::stable_sort(items.begin(), items.end(), [&](auto& a, auto& b) { return place(a) < place(b); });
    for (std::size_t start = 0, end; start < items.size(); start = end) {
        DrawItems::Member& member = all.members[items[start].member];
        // Only neighbours are joined: A A B A gives three runs, as the last A must cover B. A
        // member that fades gets a run for each item.
        for (end = start + 1; !member.fades && end < items.size() && items[end].member == items[start].member;) ++end;
        addRun(runs, member, int(end - start));
        runs.back().fades = member.fades;
        runs.back().depth = items[start].depth;
        for (std::size_t i = start; i < end; ++i) *member.next++ = items[i].record;
    }
}

} // namespace

void DrawItems::clear() {
    members.clear();
    opaque.clear();
    // `order` needs no clearing, because `fillGroups` sizes and fills it anew.
    transparent.clear();
}

std::vector<DrawRun> arrange(DrawItems& items) {
    std::vector<DrawRun> runs;
    addGroups(runs, items);
    fillGroups(items);
    addTransparent(runs, items);
    return runs;
}

} // namespace stage
