/*
 * Ages, moves and drops particles whose values lie in parallel arrays, and finds the box round a
 * row of points. Adding, clearing and removing go through all arrays alike, since one index must
 * mean the same particle in each. `grow` brings `life` up to date from `age` and either wraps it
 * or hands the dead to `remove`.
 */
#include "stage/effects/particles.h"

namespace stage {

void Particles::add() {
    eachValue([](auto& values) { values.add(); });
}

void Particles::clear() {
    eachValue([](auto& values) { values.clear(); });
}

void Particles::remove(std::span<const std::uint32_t> places) {
    if (places.empty()) return;
    eachValue([=](auto& values) { values.remove(places); });
}

void Particles::grow(float seconds, std::optional<Vector2> repeated) {
    float *const ages = age.begin(), *const shares = life.begin();
    const float* const lifetimes = lifetime.begin();
    std::size_t dead = 0;
    for (std::size_t i = 0; i < count(); ++i) {
        ages[i] += seconds;
        shares[i] = ages[i] / lifetimes[i];
        // Written so that NaN counts as dead, as from age 0 by lifetime 0. The search below ends
        // by this count, so both tests must agree.
        dead += !(shares[i] < 1);
    }
    if (repeated) {
        const auto [begin, end] = *repeated;
        for (std::size_t i = 0; i < count(); ++i) {
            if (shares[i] <= end) continue;
            // With 0.25 to 0.75, a share of 0.8 becomes 0.25 + fmod(0.55, 0.5) = 0.3. The age
            // follows, as the next step works out the share from it.
            shares[i] = clamp(begin < end ? begin + std::fmod(shares[i] - begin, end - begin) : end, 0, 1);
            ages[i] = shares[i] * lifetimes[i];
        }
        return;
    }
    std::vector<std::uint32_t> places;
    for (std::uint32_t i = 0; places.size() < dead; ++i) // which ends soon, as a rule
        if (!(shares[i] < 1)) places.push_back(i);
    remove(places);
}

void Particles::move(float seconds, std::size_t first) {
    if (first == count()) return;
    const std::span<float> places = numbers(position.from(first));
    const std::span<const float> ways = numbers(motion().from(first));
    for (std::size_t i = 0; i < places.size(); ++i) places[i] += ways[i] * seconds;
}

std::optional<Bounds> boxRound(std::span<const Vector3> points) {
    if (points.empty()) return Bounds();
    // Four points at a time: processors have room for twelve numbers side by side.
    constexpr std::size_t side = 12;
    float low[side], high[side], odd[side] = {}; // 0 unless a number is endless or none
    std::fill_n(low, side, infinity);
    std::fill_n(high, side, -infinity);
    const auto take = [&](const float* numbers) {
        for (std::size_t k = 0; k < side; ++k) {
            low[k] = numbers[k] < low[k] ? numbers[k] : low[k];
            high[k] = numbers[k] > high[k] ? numbers[k] : high[k];
            // A finite number times 0 adds 0, an endless one or NaN leaves NaN for good. The
            // comparisons above would pass over NaN.
            odd[k] += numbers[k] * 0;
        }
    };
    const float* const numbers = &points[0].x;
    const std::size_t count = points.size() * 3;
    for (std::size_t i = 0; i + side <= count; i += side) take(numbers + i);
    // Some may be taken twice.
    float last[side];
    // Five points are 15 numbers: the loop took 0 to 11, this takes 3 to 14. Two points repeat
    // their six, which keeps x, y and z in their columns.
    for (std::size_t k = 0; k < side; ++k) last[k] = numbers[count < side ? k % count : count - side + k];
    take(last);

    const auto point = [](const float* numbers, int i) {
        return Vector3{numbers[i * 3], numbers[i * 3 + 1], numbers[i * 3 + 2]};
    };
    Vector3 least = point(low, 0), most = point(high, 0), sum = point(odd, 0);
    for (const int i : {1, 2, 3}) {
        least = min(least, point(low, i));
        most = max(most, point(high, i));
        sum += point(odd, i);
    }
    if (sum.sum() != 0) return std::nullopt;
    return Bounds::between(least, most);
}

} // namespace stage
