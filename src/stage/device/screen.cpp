/*
 * Keeps the device's pixels, the drawn size and the hidden edges in step with the way the screen
 * stands. Wishes and reports are only stored until advance() works out the rest, which resize()
 * does at once.
 */
#include "stage/device/screen.h"
#include <algorithm>

namespace stage {
namespace {

bool isPortrait(Orientation orientation) {
    return orientation == Orientation::portrait || orientation == Orientation::portraitUpsideDown;
}

// A square counts as landscape.
bool isPortrait(Int2 size) { return size.y > size.x; }

bool allows(const Screen::Turns& turns, Orientation orientation) {
    switch (orientation) {
    case Orientation::portrait:
        return turns.portrait;
    case Orientation::portraitUpsideDown:
        return turns.portraitUpsideDown;
    case Orientation::landscapeLeft:
        return turns.landscapeLeft;
    case Orientation::landscapeRight:
        return turns.landscapeRight;
    // Neither none nor automatic is a way to stand, so an unknown hold changes nothing.
    default:
        return false;
    }
}

int scaled(int pixels, float scale) { return std::max(1, toInt(round(float(pixels) * scale))); }

} // namespace

int quarterTurns(Orientation orientation) {
    switch (orientation) {
    case Orientation::landscapeRight:
        return 1;
    case Orientation::portraitUpsideDown:
        return 2;
    case Orientation::landscapeLeft:
        return 3;
    default:
        return 0;
    }
}

Rect Screen::safeArea() const {
    const Vector4 hidden = m_insets * scale();
    return {hidden.x, hidden.y, float(m_size.x) - hidden.x - hidden.z, float(m_size.y) - hidden.y - hidden.w};
}

void Screen::setOrientation(Orientation wanted) {
    m_automatic = wanted == Orientation::automatic;
    // Automatic keeps the present orientation until the next advance; none just stops the
    // following.
    if (!m_automatic && wanted != Orientation::none) m_orientation = wanted;
}

void Screen::resize(Int2 pixels) {
    m_pixels = max(pixels, Int2{1, 1});
    // The new shape wins here, else advance() would swap its sides back. An orientation that fits
    // already stays, also one upside down.
    if (isPortrait(pixels) != isPortrait(m_orientation))
        m_orientation = isPortrait(pixels) ? Orientation::portrait : Orientation::landscapeLeft;
    advance();
}

void Screen::advance() {
    if (m_automatic && allows(mayTurnTo, m_held)) m_orientation = m_held;
    if (isPortrait(m_pixels) != isPortrait(m_orientation)) std::swap(m_pixels.x, m_pixels.y);
    m_size = {scaled(m_pixels.x, m_scale), scaled(m_pixels.y, m_scale)};
    // Edges count left, bottom, right, top. In landscapeRight, one turn, the left edge reads (0 +
    // 4 - 1) % 4 = 3, the upright top. The 4 keeps the index from going below 0.
    const auto edge = [&](int number) { return m_hidden[std::size_t(number + 4 - quarterTurns(m_orientation)) % 4]; };
    m_insets = {edge(0), edge(1), edge(2), edge(3)};
}

} // namespace stage
