/*
 * Turns the phone by degrees towards a wanted angle, tells the screen how it is held and feeds the
 * gyroscope. Two orientations are kept apart: m_held follows the hand, m_picture what the screen
 * shows. An update first takes over a turn of the picture, which may change the wanted angle, then
 * moves towards that angle, then derives the sensor from the result. News of orientation and
 * insets go to the client last, and only when they differ from the last ones.
 */
#include "client/demo/handset.h"
#include "app/screens/look.h"
#include "app/screens/screen_orientation_helper.h"
#include "client/demo/phone_layers.h"
#include "stage/core/json.h"
#include "stage/device/host_shell.h"
#include "stage/device/platform.h"
#include "stage/ui/graphic_raycaster.h"

namespace client {

using namespace stage;
namespace look = app::look;

namespace {

constexpr float notchDepth = 44, notchWidth = 190, hiddenDepth = 56, shorterSide = 720; // of the screen

float angleOf(Orientation orientation) { return 90 * float(quarterTurns(orientation)); }

// The shortest way from one to the other.
float between(float angle, float other) { return repeat(other - angle + 180, 360) - 180; }

Orientation nearestTo(float angle) {
    using enum Orientation;
    // Distances go around the circle: 350 is 10 degrees from 0, not 350.
    return std::ranges::min(std::array{portrait, landscapeRight, portraitUpsideDown, landscapeLeft}, {},
                            [&](Orientation each) { return std::abs(between(angle, angleOf(each))); });
}

} // namespace

void Handset::onWake() {
    const auto display = std::make_shared<HostObject>();
    // The Ref is tested because the shell may keep this method longer than the handset lives; the
    // answer is then 0.
    display->methods["getDeviceOrientation"] = [self = Ref<Handset>(this)](const auto&) {
        return Value(self ? quarterTurns(self->m_held) : 0);
    };
    platform().hostShell->classes[app::ScreenOrientationHelper::CLASS_NAME] = display;
}

void Handset::addNotch() {
    if (m_notch) return;
    const auto canvas = addCanvas("Notch", layer::notch, object());
    canvas->object()->component<GraphicRaycaster>()->setEnabled(false);
    m_notch = &look::plate("Notch", canvas->object(), Color::black, notchDepth / 2)->rect();
    hideBelowNotch();
    placeNotch();
}

void Handset::hideBelowNotch() const {
    const Int2 size = platform().screen.size();
    // With a shorter side of 1080 pixels at scale 1 this is 1.5, and 84 are hidden.
    const float pixels = float(std::min(size.x, size.y)) / platform().screen.scale() / shorterSide;
    platform().screen.setHidden(0, 0, 0, std::round(hiddenDepth * pixels));
}

void Handset::onUpdate() {
    const float seconds = platform().clock.unscaledDelta;
    if (m_notch) hideBelowNotch(); // a window may have grown
    followPicture();
    move(seconds);
    sense(seconds);
    report();
}

void Handset::followPicture() {
    const Orientation picture = platform().screen.orientation();
    if (std::exchange(m_picture, picture) == picture) return;
    // The shortest way is added instead of setting the angle, so the phone does not spin back:
    // from 360 to a picture at 90 it goes on to 450. A tilt that is already nearest to the picture
    // stays.
    if (picture != nearestTo(m_wanted)) m_wanted += between(m_wanted, angleOf(picture));
    placeNotch();
}

void Handset::move(float seconds) {
    constexpr float fastest = 540, followsFrom = 60; // degrees
    const float way = m_wanted - m_angle, step = clamp(way, -fastest * seconds, fastest * seconds);
    m_angle += step;
    m_speed = seconds > 0 ? step / seconds : 0;
    // The hold changes 60 degrees away from the present one, not at 45, so a phone that wavers
    // half way does not flip to and fro: from 0 it changes at 60, and back again at 30.
    if (std::abs(between(m_angle, angleOf(m_held))) < followsFrom) return;
    m_held = nearestTo(m_angle);
    platform().screen.hold(m_held);
}

// He looks down on it a little.
void Handset::sense(float seconds) const {
    constexpr float leaning = 35;
    Gyroscope& gyroscope = platform().input.gyroscope;
    if (!gyroscope.enabled) return;
    // The angle counts from the picture's, so a phone held straight has no turn about z, whichever
    // way the picture stands.
    gyroscope.attitude =
        Quaternion::axisAngle({1, 0, 0}, 90 - leaning) * Quaternion::axisAngle({0, 0, 1}, m_angle - angleOf(m_picture));
    gyroscope.gravity = gyroscope.attitude.inverse() * Vector3{0, 0, -1};
    gyroscope.rotationRate = gyroscope.rotationRateUnbiased = {0, 0, m_speed * degree};
    gyroscope.updateInterval = seconds;
}

// At once, or the pages of games would stay where they were for another frame.
void Handset::report() {
    // This leaves before m_reported is set, so the news still go out once there is a manager.
    if (!ui::NotchScreenManager::HasInstance()) return;
    const Screen& screen = platform().screen;
    const Rect safe = screen.safeArea();
    const auto pixels = [&](float size) { return toInt(std::round(size / screen.scale())); };
    const ui::NotchSafeInset inset{pixels(safe.x), pixels(float(screen.size().y) - safe.max().y),
                                   pixels(float(screen.size().x) - safe.max().x), pixels(safe.y)};
    const std::pair news(quarterTurns(m_picture), inset);
    if (std::exchange(m_reported, news) == news) return;
    const auto client = ui::NotchScreenManager::Instance();
    client->OnOrientationChanged(std::to_string(news.first));
    client->OnNotchSizeChanged(toJson(inset).write());
}

void Handset::placeNotch() const {
    if (!m_notch) return;
    constexpr Vector2 edges[] = {{0.5f, 1}, {0, 0.5f}, {0.5f, 0}, {1, 0.5f}};
    const int turns = quarterTurns(m_picture);
    const Vector2 edge = edges[turns];
    const Vector2 size = turns % 2 ? Vector2{notchDepth, notchWidth} : Vector2{notchWidth, notchDepth};
    m_notch->setPivot(edge);
    // The edge serves as anchor and pivot. At 0 turns the offsets are (-95, -44) and (95, 0), so
    // the notch is centred and reaches inwards by its depth.
    look::place(*m_notch, edge, edge * size * -1, edge, (Vector2{1, 1} - edge) * size);
}

} // namespace client
