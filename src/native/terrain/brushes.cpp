#include "native/terrain/brushes.h"
#include <algorithm>

namespace terrafel {
namespace {

Vector3 place(Int3 voxel) { return {float(voxel.x), float(voxel.y), float(voxel.z)}; }

// How far inside the shape a point lies; below 0 outside.
float inside(const Brush& brush, Int3 voxel) {
    const Vector3 from = place(voxel) - brush.middle;
    if (brush.shape == Shape::sphere) return brush.radius - length(from);
    const float low = brush.halfHeight - std::abs(from.y);
    if (brush.shape == Shape::cylinder) return std::min(low, brush.radius - std::hypot(from.x, from.z));
    return std::min({low, brush.radius - std::abs(from.x), brush.radius - std::abs(from.z)});
}

// The sum of weights at a distance below a surface. It takes some voxels from 0 to 255, which makes surfaces smooth.
float sumBelow(float distance) { return stage::clamp(127.5f + distance * 64, 0, 255); }

// What one weight gains or loses by rounding, the next makes good: else weak brushes would never change small ones.
class Rounding {
public:
    std::uint8_t operator()(float weight) {
        const auto whole = std::uint8_t(weight + m_left + 0.5f);
        m_left += weight - float(whole);
        return whole;
    }

private:
    float m_left = 0;
};

// All of a voxel's weights become as much more or less. What comes new is of the material.
Weights withSum(const Weights& weights, float wanted, unsigned material) {
    const int before = sum(weights);
    Weights result = weights;
    if (wanted > float(before)) {
        result[material] = std::uint8_t(stage::clamp(float(weights[material]) + wanted - float(before) + 0.5f, 0, 255));
    } else if (before > 0) {
        Rounding rounded;
        for (std::uint8_t& weight : result) weight = rounded(float(weight) * wanted / float(before));
    }
    return result;
}

// Where the stroke may reach, one voxel beyond it included, as it was before.
class Before {
public:
    Before(const Volume& volume, Box box) : m_box{box.lower - Int3{1, 1, 1}, box.upper + Int3{1, 1, 1}} {
        m_box.each([&](Int3 voxel) { m_weights.push_back(volume.at(voxel)); });
    }
    const Weights& at(Int3 voxel) const {
        const Int3 at = voxel - m_box.lower, size = m_box.size();
        return m_weights[(std::size_t(at.y) * size.z + at.z) * size.x + at.x];
    }
    // The mean of the voxel and all round it.
    Weights mean(Int3 voxel) const {
        int sums[8]{};
        Box{voxel - Int3{1, 1, 1}, voxel + Int3{1, 1, 1}}.each([&](Int3 each) {
            for (int m = 0; m < 8; ++m) sums[m] += at(each)[m];
        });
        Weights result;
        for (int m = 0; m < 8; ++m) result[m] = std::uint8_t((sums[m] + 13) / 27);
        return result;
    }

private:
    Box m_box;
    std::vector<Weights> m_weights;
};

// `changed` gets a voxel, what it holds, how far inside the shape it lies, and how things were.
void stroke(Volume& volume, const Brush& brush, auto changed) {
    const float reach = std::max(brush.radius, brush.shape == Shape::sphere ? 0 : brush.halfHeight) + 2;
    const auto whole = [](Vector3 v) { return Int3{stage::toInt(v.x), stage::toInt(v.y), stage::toInt(v.z)}; };
    const Vector3 most{reach, reach, reach};
    const Box box = Box{whole(brush.middle - most), whole(brush.middle + most)}.common(volume.region);
    if (box.none()) return;
    const Before before(volume, box);
    volume.change(box, [&](Int3 voxel) { return changed(voxel, before.at(voxel), inside(brush, voxel), before); });
}

// Part of the way to the sum that is wanted.
Weights towards(const Weights& weights, float wanted, float amount, unsigned material) {
    return withSum(weights, stage::lerp(float(sum(weights)), wanted, amount), material);
}

} // namespace

void add(Volume& volume, const Brush& brush, unsigned material) {
    stroke(volume, brush, [&](Int3, const Weights& weights, float depth, const Before&) {
        const auto now = float(sum(weights));
        const float wanted = brush.amount > 0 ? std::max(now, sumBelow(depth)) : std::min(now, sumBelow(-depth));
        return towards(weights, wanted, std::abs(brush.amount), material);
    });
}

void sculpt(Volume& volume, const Brush& brush) {
    std::array<float, 8> found{};
    stroke(volume, brush, [&](Int3, const Weights& weights, float depth, const Before&) {
        for (int m = 0; m < 8 && depth > 0; ++m) found[m] += weights[m];
        return weights;
    });
    add(volume, brush, unsigned(std::ranges::max_element(found) - found.begin()));
}

void grow(Volume& volume, const Brush& brush, unsigned material) {
    stroke(volume, brush, [&](Int3 voxel, const Weights& weights, float depth, const Before& before) {
        if (depth <= 0) return weights;
        int wanted = sum(weights);
        for (const Int3 next : {Int3{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}}) {
            const int there = sum(before.at(voxel + next));
            wanted = brush.amount > 0 ? std::max(wanted, there) : std::min(wanted, there);
        }
        return towards(weights, float(wanted), std::abs(brush.amount), material);
    });
}

void paint(Volume& volume, const Brush& brush, unsigned material) {
    stroke(volume, brush, [&](Int3, Weights weights, float depth, const Before&) {
        const float part = stage::clamp(depth, 0, 1) * stage::clamp(std::abs(brush.amount), 0, 1);
        const int all = std::min(sum(weights), 255);
        for (std::uint8_t& weight : weights) weight = std::uint8_t(float(weight) * (1 - part));
        weights[material] = std::uint8_t(std::clamp(weights[material] + all - sum(weights), 0, 255));
        return weights;
    });
}

void bulldoze(Volume& volume, const Brush& brush, unsigned material) {
    stroke(volume, brush, [&](Int3 voxel, const Weights& weights, float depth, const Before&) {
        if (depth <= 0) return weights;
        return towards(weights, sumBelow(brush.middle.y - float(voxel.y)), std::abs(brush.amount), material);
    });
}

void blur(Volume& volume, const Brush& brush) {
    stroke(volume, brush, [&](Int3 voxel, const Weights& weights, float depth, const Before& before) {
        if (depth <= 0) return weights;
        const Weights mean = before.mean(voxel);
        Weights result;
        Rounding rounded;
        for (int m = 0; m < 8; ++m) result[m] = rounded(stage::lerp(weights[m], mean[m], std::abs(brush.amount)));
        return result;
    });
}

void blur(Volume& volume, Box box) {
    box = box.common(volume.region);
    if (box.none()) return;
    const Before before(volume, box);
    volume.change(box, [&](Int3 voxel) { return before.mean(voxel); });
}

} // namespace terrafel
