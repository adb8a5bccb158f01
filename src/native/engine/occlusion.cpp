// What can hide other things: the game's solid shapes, round or as boxes, seen from its camera by a coarse grid of
// rays.
#include "native/engine/builders/world.h"
#include "native/engine/object.h"
#include "native/engine/play.h"

using namespace standin;

namespace {

constexpr int width = 120, height = 60;

bool is(const Thing& thing, eSandboxType type) { return static_cast<sBindingBase*>(thing.entity)->m_type == type; }

// From the bottom left on; each as long as it takes to come one unit further away.
std::vector<Vector3> raysOf(const Thing& camera, Quaternion turn) {
    const float view = standinControl()->get(camera.part, "_fieldOfView").as<float>();
    const float pixel = 2 * std::tan(view * stage::degree / 2) / height;
    std::vector<Vector3> rays;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            rays.push_back(turn *
                           Vector3{(float(x) + 0.5f - width / 2) * pixel, (float(y) + 0.5f - height / 2) * pixel, 1});
    return rays;
}

constexpr auto divided = [](float a, float b) { return a / b; };

// How far away a ray meets a shape round the origin; 0 or less when it comes from inside, no number when it misses it.
float toBox(Vector3 from, Vector3 ray, Vector3 half) {
    const Vector3 one = (half * -1 - from).merged(ray, divided), other = (half - from).merged(ray, divided);
    const Vector3 in = one.merged(other, [](float a, float b) { return std::min(a, b); });
    const Vector3 out = one.merged(other, [](float a, float b) { return std::max(a, b); });
    const float first = std::max({in.x, in.y, in.z}), last = std::min({out.x, out.y, out.z});
    return first < last ? first : NAN;
}
float toBall(Vector3 from, Vector3 ray, Vector3 half) {
    from = from.merged(half, divided), ray = ray.merged(half, divided); // now its radius is 1
    const float square = dot(ray, ray), middle = -dot(from, ray);
    return (middle - std::sqrt(middle * middle - square * (dot(from, from) - 1))) / square;
}

} // namespace

// The nearer, the higher. A test puts a function there that fills the picture and answers 1.
extern "C" EXPORT void getMaskedSOCBuffer(int* columns, int* rows, float* buffer) {
    if (!ask(nullptr, "getMaskedSOCBuffer", {columns, rows, buffer}, Note::no).none()) return;
    if (*columns * *rows < width * height) return; // so much room there is
    *columns = width;
    *rows = height;
    std::fill_n(buffer, width * height, 0.f);
    const World* const game = runningWorld();
    if (!game) return;
    const auto camera =
        std::ranges::find_if(game->things(), [](const Thing& thing) { return is(thing, kType_cCamera); });
    if (camera == game->things().end()) return;
    const Pose eye = camera->pose();
    const std::vector<Vector3> rays = raysOf(*camera, eye.turn);
    for (const Thing& thing : game->things()) {
        if (!is(thing, kType_cPrimitiveObject) || thing.material().transparency >= 0 || !thing.isDrawn()) continue;
        const auto [place, turn] = thing.pose();
        const Vector3 from = turn.inverse() * (eye.place - place);
        const bool isRound = thing.get("shape") == std::to_string(int(ePrimitiveShape::kShapeSphere));
        for (std::size_t i = 0; i < rays.size(); ++i) {
            const float far = (isRound ? toBall : toBox)(from, turn.inverse() * rays[i], thing.size() * 0.5f);
            if (far > 0) buffer[i] = std::max(buffer[i], 1 / far);
        }
    }
}
