/*
 * Draws a box of text with frame rates, draw counts and memory through the debug GUI. Show picks
 * the mode, and with None both onUpdate and draw return at once. Two averages run side by side:
 * onUpdate smooths the engine's frame time and now and then samples the frame statistics, while
 * draw keeps its own in m_times. The text is put together from both and from the figures of the
 * moment.
 */
#include "diagnostics/profiler/frame_stats_gui.h"
#include "diagnostics/close_with_game.h"
#include "diagnostics/formats.h"
#include "diagnostics/profiler/video_memory.h"

namespace diagnostics {
namespace {

std::string batched(const char* kind, const stage::FrameStats::Draws& draws) {
    return stage::format("  ({0})Batched(DC): <b>{1}</b>\tBatches: <b>{2}</b> \tTris: <b>{3}</b>\tVerts: <b>{4}</b>\n",
                         kind, draws.drawCalls, draws.batches, formatNumber(draws.triangles),
                         formatNumber(draws.vertices));
}

} // namespace

void FrameStatsGUI::Show(ShowMode mode) {
    m_mode = mode;
    // Drops the sums begun earlier, so that old frames don't enter the new averages. What m_times
    // last showed stays until count has a full round.
    m_UpdateTime = m_DeltaTime = 0;
    m_times.restart();
}

void FrameStatsGUI::onStart() {
    // Goes through Show, so the sums are cleared along with the mode.
    closeWithGame(*this, [](FrameStatsGUI& box) { box.Show(ShowMode::None); });
}

void FrameStatsGUI::onUpdate() {
    constexpr float m_UpdateInterval = 0.15f;
    if (m_mode == ShowMode::None) return;
    const stage::Clock& clock = stage::platform().clock;
    // Goes a tenth of the way to the newest frame: an average of 0.020 s and a frame of 0.030 s
    // give 0.021 s, so a single slow frame hardly shows.
    m_DeltaTime += (clock.unscaledDelta - m_DeltaTime) * 0.1f;
    m_UpdateTime += clock.delta;
    // Between samples m_Fps and m_sampled keep their values, which holds the numbers still long
    // enough to read.
    if (m_UpdateTime < m_UpdateInterval) return;
    m_Fps = std::floor(1 / m_DeltaTime);
    m_UpdateTime = 0;
    m_sampled = stage::frameStats();
}

void FrameStatsGUI::draw(stage::DebugGui& gui) {
    if (m_mode == ShowMode::None) return;
    // Hangs on the right edge with a gap of 10: on a screen 1920 wide the box starts at 1410.
    gui.beginArea({float(stage::platform().screen.size().x) - 500 - 10, 6, 500, 214}, "Statistics");
    const stage::Rect title = gui.label("Graphics:", {.bold = true});
    // Comes before the labels, which read client and render. Each drawing counts as one frame.
    m_times.count();
    // The lower bound keeps the division away from zero. A time of 0.02 s reads as 50.0 FPS
    // (20.0ms).
    gui.label({170, title.y, 300, 20},
              stage::format("{0:F1} FPS ({1:F1}ms) PlayerFPS: {2:F1} FPS", 1 / std::max(m_times.client, 0.00001),
                            m_times.client * 1000, m_Fps));
    gui.label(lines());
    gui.endArea();
}

std::string FrameStatsGUI::lines() const {
    const stage::FrameStats& frame = stage::frameStats();
    const VideoMemory memory = videoMemory();
    const stage::MemoryTotals totals = stage::memoryTotals();
    const stage::Int2 screen = stage::platform().screen.size();
    using stage::format;
    // Each piece ends its own line, so their order here is the order in the box. Only the upload
    // figures come from m_sampled; the other frame counts are read as the text is made.
    return format("  CPU: Main <b>{0:F1}</b>ms\tRender <b>{1:F1}</b>ms\n", m_times.client * 1000,
                  m_times.render * 1000) +
           format("  SetPass calls: <b>{0}</b>\tShadow casters: <b>{1}</b>\n", frame.setPassCalls,
                  frame.shadowCasters) +
           format("  Draw Calls: <b>{0}</b>\tTotal Batches: <b>{1}</b>\tTris: <b>{2}</b>\tVerts: <b>{3}</b>\n",
                  frame.all.drawCalls, frame.all.batches, formatNumber(frame.all.triangles),
                  formatNumber(frame.all.vertices)) +
           batched("Dynamic", frame.dynamicBatched) + batched("Static", frame.staticBatched) +
           batched("Instancing", frame.instanced) +
           format("  Screen: <b>{0}x{1}</b> - <b>{2}</b>\tRenderTexture Switches: <b>{3}</b>\n", screen.x, screen.y,
                  formatBytes(memory.screen), frame.targetChanges) +
           format("  Used Textures: <b>{0}</b> - <b>{1}</b>\tRenderTextures: <b>{2}</b> - <b>{3}</b>\n",
                  frame.usedTextures, formatBytes(memory.usedTextures), totals.renderTargets.count,
                  formatBytes(memory.renderTextures)) +
           format("  VRAM Usage: <b>{0}</b> to <b>{1}</b>\n", formatBytes(memory.least()), formatBytes(memory.all())) +
           format(
               "  VBO Total: <b>{0}</b> - <b>{1}</b>\tVB Uploads: <b>{2}</b> - <b>{3}</b> \tIB Uploads: <b>{4}</b> - "
               "<b>{5}</b>\n",
               totals.vertexBuffers.count, formatBytes(memory.vertexBuffers), m_sampled.vertexBufferUploads,
               formatBytes(std::int64_t(m_sampled.vertexBufferUploadBytes)), m_sampled.indexBufferUploads,
               formatBytes(std::int64_t(m_sampled.indexBufferUploadBytes)));
}

} // namespace diagnostics
