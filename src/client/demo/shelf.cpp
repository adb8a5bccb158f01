#include "client/demo/shelf.h"

namespace client {
namespace {

using stage::Axis;

constexpr float gap = 16, narrowest = 184, lowest = 145;

float sizeOfEach(float room, int count) { return (room - gap * float(count - 1)) / float(count); }

} // namespace

int Shelf::columns() const { return std::max(2, int((rect().size().x + gap) / (narrowest + gap))); }
int Shelf::rows() const { return object()->childCount() / columns() + 1; } // the first card counts twice

void Shelf::addUp(Axis axis) {
    if (axis == Axis::horizontal) return;
    const float view = object()->parent()->component<stage::RectTransform>()->size().y;
    const float height = std::max(view, float(rows()) * (lowest + gap) - gap);
    m_wishes[int(axis)] = {height, height};
}

void Shelf::arrange(Axis axis) {
    const int count = axis == Axis::horizontal ? columns() : rows();
    const float size = sizeOfEach(along(rect().size(), axis), count);
    int place = 0;
    for (const auto& card : stage::laidOutChildren(rect())) {
        const int at = axis == Axis::horizontal ? place % columns() : place / columns();
        const bool wide = place == 0 && axis == Axis::horizontal;
        card->setFromEdge(axis, float(at) * (size + gap), wide ? 2 * size + gap : size);
        place += place ? 1 : 2;
    }
}

} // namespace client
