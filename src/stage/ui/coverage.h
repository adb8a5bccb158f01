// Finds out which earlier things lie under a new one, by the cells of a grid.
#pragma once
#include "stage/core/maths.h"
#include <vector>

namespace stage {

class Coverage {
public:
    explicit Coverage(const Rect& area) : m_area(area) {}

    // The number given to the last thing below this place, or -1.
    int below(const Rect& place) const {
        int last = -1;
        const auto look = [&](const std::vector<Thing>& things) {
            for (const Thing& thing : things)
                if (thing.number > last && thing.place.overlaps(place)) last = thing.number;
        };
        look(m_large);
        cells(place, [&](int cell) { look(m_cells[cell]); });
        return last;
    }
    void add(const Rect& place, int number) {
        int count = 0;
        cells(place, [&](int) { ++count; });
        if (count > mostCells)
            m_large.push_back({place, number});
        else
            cells(place, [&](int cell) { m_cells[cell].push_back({place, number}); });
    }

private:
    static constexpr int side = 32;
    static constexpr int mostCells = 64; // what takes more is looked at each time
    struct Thing {
        Rect place;
        int number;
    };

    void cells(const Rect& place, auto visit) const {
        const auto step = [](float at, float start, float length) {
            return clamp(toInt((at - start) / length * side), 0, side - 1);
        };
        const int right = step(place.x + place.width, m_area.x, m_area.width);
        const int top = step(place.y + place.height, m_area.y, m_area.height);
        for (int y = step(place.y, m_area.y, m_area.height); y <= top; ++y)
            for (int x = step(place.x, m_area.x, m_area.width); x <= right; ++x) visit(y * side + x);
    }

    Rect m_area;
    std::vector<Thing> m_cells[side * side];
    std::vector<Thing> m_large;
};

} // namespace stage
