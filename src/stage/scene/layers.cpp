/*
 * Turns layer names into numbers and masks by their place in one table, so moving a name changes
 * the numbers and bits that callers get.
 */
#include "stage/scene/layers.h"
#include <algorithm>
#include <iterator>

namespace stage {
namespace {

// The order of the last five tells the space that an editor object belongs to.
constexpr std::string_view names[] = {
    "Default",
    "TransparentFX",
    "Ignore Raycast",
    "Water",
    "UI",
    "Player",
    "Voxel",
    "SandboxObjects",
    "BlockingSightView",
    "SnapShot",
    "FacialRenderer",
    "WorldUI",
    "",
    "",
    "",
    "",
    "",
    "",
    "RenderTarget",
    "WorldSpace",
    "ArchetypeSpace",
    "GizmoSpace",
    "NullSpace",
    "axis",
};

} // namespace

int layerNumber(std::string_view name) {
    auto found = std::find(std::begin(names), std::end(names), name);
    return name.empty() || found == std::end(names) ? -1 : int(found - std::begin(names));
}

// "Default" and "UI", at places 0 and 4, give 1 | 16 = 17. The parameter hides the table of the
// same name, which layerNumber still searches.
std::uint32_t layerMask(std::initializer_list<std::string_view> names) {
    std::uint32_t mask = 0;
    for (std::string_view name : names)
        if (int layer = layerNumber(name); layer >= 0) mask |= 1u << layer;
    return mask;
}

} // namespace stage
