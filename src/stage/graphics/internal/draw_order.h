// The order in which a picture's things are drawn.
#pragma once
#include "stage/graphics/internal/draw_group.h"
#include "stage/graphics/internal/stream_buffer.h"

namespace stage {

// What was collected. The lists serve the next picture again: fresh memory for thousands of items costs more than
// filling it.
struct DrawItems {
    struct Member {
        std::shared_ptr<DrawGroup> group; // kept, since passes may change renderers
        int queue;
        bool shown, fades; // see `Picture::draw`
        int count = 0;
        float nearest = infinity;
        std::uint32_t* next = nullptr; // where arranging puts its next record
    };
    struct Item {
        std::uint32_t member, record;
        float depth;
    };
    std::vector<Member> members;
    std::vector<Item> opaque, transparent;
    std::vector<std::uint32_t> order;

    void clear();
};

// Items of one group that are drawn at once.
struct DrawRun {
    DrawGroup* group;
    int queue;
    int count;
    StreamBuffer::Piece order; // the numbers of their records
    bool fades = false;        // then it is one alone
    float depth = 0;           // of what can be seen through
};

// Opaque things by group, those with the nearest item first, and inside of them from near to far; then transparent
// ones, from far to near.
std::vector<DrawRun> arrange(DrawItems& items);

} // namespace stage
