/*
 * Gives each Referable a slot and that slot's current generation; retiring raises the generation,
 * so Refs that carry the old one no longer match.
 */
#include "stage/core/ref.h"
#include <vector>

namespace stage {
namespace {

// Slot 0 is nobody's: an empty Ref has it.
struct Slots {
    std::vector<std::uint32_t> generations{1};
    std::vector<std::uint32_t> free;
};

// Outlives every static object.
Slots& slots() {
    static Slots& slots = *new Slots;
    return slots;
}

} // namespace

std::uint32_t* Referable::generations = slots().generations.data();

Referable::Referable() {
    auto& [all, free] = slots();
    if (free.empty()) {
        m_slot = std::uint32_t(all.size());
        all.push_back(1);
        // Growth may move the vector, and Ref reads through this pointer.
        generations = all.data();
    } else {
        m_slot = free.back();
        free.pop_back();
    }
    m_generation = all[m_slot];
}

Referable::~Referable() { retire(); }

void Referable::retire() {
    // The destructor comes here too; a second pass would free the slot twice.
    if (retired()) return;
    ++generations[m_slot];
    slots().free.push_back(m_slot);
}

} // namespace stage
