// Sizes, colours and tiles of the particles of a system.
#include "stage/effects/particle_spaces.h"
#include "stage/effects/vertices.h"
#include <algorithm>

namespace stage {
namespace {

std::vector<float> speeds(std::span<const Vector3> motions, Vector2 range) {
    std::vector<float> shares;
    for (const Vector3& motion : motions) shares.push_back(within(range, length(motion)));
    return shares;
}

} // namespace

void ParticleSystem::look(std::size_t first) {
    // Only particles from first on are done, and with none there is nothing to choose.
    if (first == m_particles.count()) return;
    chooseSizes(first);
    chooseColors(first);
    if (textureSheetAnimation.enabled)
        for (std::size_t i = first; i < m_particles.count(); ++i) chooseTile(i);
}

void ParticleSystem::chooseSizes(std::size_t first) {
    const std::span<Vector3> size = m_particles.size.from(first);
    std::span<const Vector3> before = m_particles.startSize.from(first);
    // Multiplies the sizes in before by the module's curve and writes them to size. The first
    // module that is enabled reads the start sizes, the next one what the first has written: 2 at
    // birth, halved by age and tripled by speed, becomes 3.
    const auto scale = [&](const auto& module, std::span<const float> times, std::uint32_t pick) {
        const auto picks = m_particles.picks(pick, first);
        if (module.separateAxes)
            for (const int axis : {0, 1, 2})
                module.size[axis].each(times, picks,
                                       [=, to = numbers(size), from = numbers(before)](std::size_t i, float by) {
                                           to[i * 3 + axis] = from[i * 3 + axis] * by;
                                       });
        else
            module.size[0].each(times, picks, [=](std::size_t i, float by) { size[i] = before[i] * by; });
        before = size;
    };
    if (const auto& module = sizeOverLifetime; module.enabled)
        scale(module, m_particles.life.from(first), lifeSizePick);
    if (const auto& module = sizeBySpeed; module.enabled)
        scale(module, speeds(m_particles.motion().from(first), module.range), speedSizePick);
    // Still the start sizes if neither module ran, so they have to be copied.
    if (before.data() != size.data()) std::ranges::copy(before, size.begin());
    if (!noise.enabled || noise.sizeAmount.isZero()) return;
    for (std::size_t i = first; i < m_particles.count(); ++i) {
        const float amount = noise.sizeAmount.at(m_particles.life[i], m_particles.pick(i, stirPick + 2));
        const Vector3 stirred = noiseAt(i) * amount;
        // Comes last, as it is a share of the size reached so far: 2 stirred by 0.25 becomes 2.5.
        // Without separate axes, x alone serves all three, which keeps the proportions.
        m_particles.size[i] += m_particles.size[i] * (noise.separateAxes ? stirred : Vector3::one * stirred.x);
    }
}

void ParticleSystem::chooseColors(std::size_t first) {
    std::span<const Color> before = m_particles.startColor.from(first);
    std::vector<Color> tinted;
    if (const auto& module = colorBySpeed; module.enabled) {
        // A copy, because the start colours are needed unchanged the next time. It is declared
        // outside this block since before still points to it below.
        tinted.assign(before.begin(), before.end());
        before = tinted;
        module.color.each(speeds(m_particles.motion().from(first), module.range),
                          m_particles.picks(speedColorPick, first),
                          [&](std::size_t i, const Color& by) { tinted[i] = tinted[i] * by; });
    }
    // Even without the module the loop has to run, as it is what writes the colours to be drawn.
    static const MinMaxGradient white;
    const MinMaxGradient& color = colorOverLifetime.enabled ? colorOverLifetime.color : white;
    color.each(m_particles.life.from(first), m_particles.picks(lifeColorPick, first),
               [=, now = m_particles.color.from(first).data()](std::size_t i, const Color& by) {
                   now[i] = EffectVertices::colorOf(before[i] * by);
               });
}

void ParticleSystem::chooseTile(std::size_t i) {
    const float life = m_particles.life[i];
    const auto pick = [&](std::uint32_t number) { return m_particles.pick(i, number); };
    const ParticleTextureSheet& sheet = textureSheetAnimation;
    // At least 1, as they divide below, and small enough for the 16 bits of a tile.
    const int columns = clamp(sheet.numTilesX, 1, 32767), rows = clamp(sheet.numTilesY, 1, 32767);
    const bool whole = sheet.animation == ParticleTextureSheet::Animation::wholeSheet;
    const double frames = whole ? double(columns) * rows : columns;
    const float start = sheet.startFrame.at(0, pick(startFramePick));
    double frame = 0;
    if (sheet.timeMode == ParticleTextureSheet::TimeMode::rate) {
        frame = double(m_particles.age[i]) * sheet.fps;
    } else {
        const bool bySpeed = sheet.timeMode == ParticleTextureSheet::TimeMode::speed;
        const float share =
            bySpeed ? within(sheet.speedRange, m_particles.speed(i)) : sheet.frameOverTime.at(life, pick(framePick));
        // A share of 1 must stay on the last frame: of 16 frames it gives 15.99984 and so 15,
        // where 16 would wrap round to 0.
        frame = std::min(share, 0.99999f) * std::max(sheet.cycleCount, 1) * frames;
    }
    frame = std::floor(frame + start * frames);
    // Wraps round in both directions: of 16 frames, 18 becomes 2 and -1 becomes 15.
    frame = clamp(frame - std::floor(frame / frames) * frames, 0, frames - 1);
    const auto singleRow = [&] {
        using enum ParticleTextureSheet::RowMode;
        if (sheet.rowMode == meshIndex) return 0;
        // The factor keeps a pick of 1 in the last row, not one beyond it.
        return sheet.rowMode == custom ? clamp(sheet.rowIndex, 0, rows - 1)
                                       : toInt(pick(rowPick) * 0.99999f * float(rows));
    };
    // In a sheet of 4 columns, frame 6 is in row 1 and column 2. For a single row, frame is
    // already below the number of columns.
    const auto row = whole ? std::int64_t(frame) / columns : singleRow();
    m_particles.tile[i] = {std::uint16_t(std::int64_t(frame) % columns), std::uint16_t(row)};
}

} // namespace stage
