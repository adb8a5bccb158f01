/*
 * Draws an outline by doubling the mesh. The vertices are unrolled to three per triangle, an
 * image's quad is shrunk by the thickness, and copies are appended to be drawn on top, while the
 * first ones are pushed outwards and painted. For an image, fit has to run first, because it
 * limits the distance and works out the factors that the later steps use. A mesh without an image
 * is neither fitted nor shrunk.
 */
#include "ui/sandbox/bold_outline.h"
#include "foundation/pools/list_pool.h"
#include "stage/ui/image.h"

namespace ui {
namespace {

using stage::UiVertex;
using stage::Vector2;
using stage::Vector3;

// On which side of the picture's middle a vertex lies: 1 or -1.
float getVertExpandDirX(const UiVertex& vertex) { return vertex.uv0.x - 0.5f >= 0 ? 1 : -1; }
float getVertExpandDirY(const UiVertex& vertex) { return vertex.uv0.y - 0.5f >= 0 ? 1 : -1; }

// The tangent of half an angle, from that of the whole.
float halfTangent(float tangent) { return tangent / (std::sqrt(tangent * tangent + 1) + 1); }

bool isTriangle(SharpType type) { return type == SharpType::EquilateralTriangle || type == SharpType::RightTriangle; }

} // namespace

void BoldOutline::setSharpType(SharpType type) {
    if (m_sharpType == type) return;
    m_sharpType = type;
    setVerticesDirty();
}

void BoldOutline::modifyMesh(stage::VertexBuilder& builder) {
    if (m_distance.x < 0.001f && m_distance.y < 0.001f) return;
    const auto image = object()->component<stage::Image>();
    const Vector2 size = rect().size();
    if (image && !(size.x > 0 && size.y > 0)) return; // not laid out yet
    // Triangles are made from both halves of a quad.
    if (isTriangle(m_sharpType) && builder.triangles.size() < 5) return;

    using Lists = kestrevan::platform::ListPool<UiVertex>;
    // Taken from the pool only after the last early return, so that the release below is reached.
    const auto list = Lists::Get();
    list->reserve(builder.triangles.size() * 2);
    for (const std::uint32_t index : builder.triangles) list->push_back(builder.vertices[index]);
    if (image) {
        fit(size);
        shrink(*list, rect().pivot(), size);
    }
    // For a triangle only the first three vertices become the outline. Of a quad's six, the other
    // three stay in place and, with the copies of the first three, still make the whole picture.
    ExpandVerts(*list, isTriangle(m_sharpType) ? 3 : list->size());
    builder.clear();
    builder.addStream(*list);
    Lists::Release(list);
}

void BoldOutline::fit(Vector2 size) {
    // In a rectangle of 100 by 40 the thickness can be at most 50 across and 20 up.
    m_distance = {stage::clamp(m_distance.x, 0, size.x / 2), stage::clamp(m_distance.y, 0, size.y / 2)};
    const float ratio = size.x / size.y;
    // In a square rectangle the base angle has tangent 2, which makes scale about 0.618, while
    // scale2 and scale3 are about 0.414.
    scale = halfTangent(size.y / (size.x / 2));
    scale2 = halfTangent(ratio);
    scale3 = halfTangent(1 / ratio);
    const float half = ratio / 2;
    // The root is the sine of half the top angle. In a square rectangle it is about 0.447, so a
    // thickness of 10 moves the top by about 22.4.
    yExpand = m_distance.y / std::sqrt(half * half / (half * half + 1));
}

// Puts the image's own quad inside the outline.
void BoldOutline::shrink(List& list, Vector2 pivot, Vector2 size) const {
    // Follows the order of a plain quad's two triangles, from the lower left by way of the upper
    // right; vertices after the sixth are not moved.
    static constexpr Vector2 corners[] = {{-1, -1}, {-1, 1}, {1, 1}, {1, 1}, {1, -1}, {-1, -1}};
    // Positions count from the pivot. With pivot (0, 0), size 100 by 40 and distance 5, the middle
    // is (50, 20) and the quad spans 5 to 95 and 5 to 35.
    const Vector2 middle = (Vector2{0.5f, 0.5f} - pivot) * size;
    for (std::size_t i = 0; i < std::min(list.size(), std::size(corners)); ++i) {
        const Vector2 place = middle + corners[i] * (size / 2 - m_distance);
        list[i].position = {place.x, place.y, list[i].position.z};
    }
}

void BoldOutline::ExpandVerts(List& list, std::size_t end) const {
    list.reserve(list.size() + end);
    for (std::size_t i = 0; i < end; ++i) list.push_back(list[i]);
    if (m_sharpType == SharpType::EquilateralTriangle)
        handleEquilateralTriangleVerts(list);
    else if (m_sharpType == SharpType::RightTriangle)
        handleRightTriangleVects(list);
    else
        handleSquareOrCircleVerts(list, end);
    for (std::size_t i = 0; i < end; ++i) paint(list[i]);
}

void BoldOutline::handleSquareOrCircleVerts(List& list, std::size_t end) const {
    // Undoes the shrinking for the outline: a corner at 95 with distance 5 returns to 100, the
    // rectangle's edge.
    for (std::size_t i = 0; i < end; ++i)
        list[i].position +=
            Vector3{getVertExpandDirX(list[i]) * m_distance.x, getVertExpandDirY(list[i]) * m_distance.y, 0};
}

void BoldOutline::handleEquilateralTriangleVerts(List& list) const {
    UiVertex& top = list[1];
    const UiVertex& topRight = list[2];
    // Merges the two upper corners into the triangle's top. The texture coordinates are halved the
    // same way, so the picture does not shift.
    top.position = (top.position + topRight.position) / 2;
    for (auto uv : {&UiVertex::uv0, &UiVertex::uv1, &UiVertex::uv2, &UiVertex::uv3})
        top.*uv = (top.*uv + topRight.*uv) / 2;
    // The lower right corner replaces the upper right one. This has to wait until after the
    // averaging, since topRight refers to this very element.
    list[2] = list[4];
    for (int i = 0; i < 3; ++i) {
        const float x = getVertExpandDirX(list[i]), y = getVertExpandDirY(list[i]);
        list[i].position +=
            i == 1 ? Vector3{0, y * (yExpand + 1), 0} : Vector3{(m_distance.x + 1) * x / scale, y * m_distance.y, 0};
    }
}

// With the right angle at the lower left.
void BoldOutline::handleRightTriangleVects(List& list) const {
    // Leaves lower left, upper left and lower right, in that order; the factors below follow it.
    list[2] = list[4];
    // In a square rectangle with distance 10, the upper left moves 10 left and about 24.1 up, the
    // lower right about 24.1 right and 10 down.
    const float across[] = {1, 1, 1 / scale3}, up[] = {1, 1 / scale2, 1};
    for (int i = 0; i < 3; ++i)
        list[i].position += Vector3{getVertExpandDirX(list[i]) * m_distance.x * across[i],
                                    getVertExpandDirY(list[i]) * m_distance.y * up[i], 0};
}

} // namespace ui
