// Copies of materials for what is drawn anew in each frame.
#pragma once
#include "stage/graphics/material.h"
#include <vector>

namespace graphics {

class TempMaterialPool {
public:
    using Material = stage::Asset<stage::Material>;

    explicit TempMaterialPool(int maxCount = 64) : m_maxCount(maxCount) {}

    // A copy made in an earlier frame, whatever it was copied from, or a new one.
    Material require(const Material& origin) {
        if (m_count == int(tmpMatsInOneFrame.size())) tmpMatsInOneFrame.push_back(origin->copy());
        return tmpMatsInOneFrame[m_count++];
    }
    // Begins a frame. Copies beyond the capacity are destroyed.
    void reset() {
        m_count = 0;
        for (; int(tmpMatsInOneFrame.size()) > m_maxCount; tmpMatsInOneFrame.pop_back())
            tmpMatsInOneFrame.back()->destroy();
    }

private:
    std::vector<Material> tmpMatsInOneFrame;
    int m_count = 0;
    const int m_maxCount;
};

} // namespace graphics
