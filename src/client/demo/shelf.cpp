/*
 * Lays cards out in a grid of places, of which the first card takes two. The number of columns
 * follows from the width and the number of rows from the columns, so the width has to be settled
 * before the height. addUp() states the height wanted, and arrange() divides what it gets.
 */
#include "client/demo/shelf.h"

namespace client {
namespace {

using stage::Axis;

constexpr float gap = 16, narrowest = 184, lowest = 126;

float sizeOfEach(float room, int count) { return (room - gap * float(count - 1)) / float(count); }

} // namespace

int Shelf::columns() const { return std::max(2, int((rect().size().x + gap) / (narrowest + gap))); }
// So 7 cards in 4 columns fill 8 places and need 7 / 4 + 1 = 2 rows, and 8 cards need 3.
int Shelf::rows() const { return object()->childCount() / columns() + 1; } // the first card counts twice

void Shelf::addUp(Axis axis) {
    if (axis == Axis::horizontal) return;
    const float view = object()->parent()->component<stage::RectTransform>()->size().y;
    const auto heightOf = [this](float each) { return float(rows()) * (each + gap) - gap; };
    float height = std::max(view, heightOf(lowest));
    if (height > view) { // the view ends in the middle of a row, so that everybody sees that there are more
        // A view of 600 holds 3 whole rows: (600 - 63) / 142 is 3.8. Each becomes (600 - 48) / 3.5
        // = 157.7 high, and half of the fourth shows.
        const float whole = std::max(1.f, std::floor((view - lowest / 2) / (lowest + gap)));
        height = heightOf(std::max(lowest, (view - whole * gap) / (whole + 0.5f)));
    }
    m_wishes[int(axis)] = {height, height};
}

void Shelf::arrange(Axis axis) {
    const auto cards = stage::laidOutChildren(rect());
    const float room = along(rect().size(), axis);
    int place = 0;
    for (const auto& card : cards) {
        const int row = place / columns();
        if (axis == Axis::horizontal) {
            // With 5 cards in 4 columns the second row has 6 - 4 = 2 places left, so its two cards
            // take half the width each.
            const int left = int(cards.size()) + 1 - row * columns(); // from the start of this row on
            const float size = sizeOfEach(room, std::min(left, columns()));
            card->setFromEdge(axis, float(place % columns()) * (size + gap), place ? size : 2 * size + gap);
        } else {
            const float size = sizeOfEach(room, rows());
            card->setFromEdge(axis, float(row) * (size + gap), size);
        }
        place += place ? 1 : 2;
    }
}

} // namespace client
