#include "stage/ui/canvas_picture.h"
#include <algorithm>
#include <cstring>
#include <unordered_map>

namespace stage {

// Graphics that become one mesh.
struct CanvasBatch {
    Canvas* sorted;
    Asset<Material> material;
    Asset<Texture> texture;
    std::optional<Rect> clip;

    std::vector<int> items{};
    std::vector<const Graphic*> graphics{};
    Asset<Mesh> mesh{};
    PropertyBlock block{};
    bool changed = true;

    bool takes(const CanvasBatch& other) const {
        return sorted == other.sorted && material == other.material && texture == other.texture && clip == other.clip;
    }
};

namespace {

bool equal(const Matrix4& a, const Matrix4& b) { return std::memcmp(&a, &b, sizeof a) == 0; }

Rect between(Vector2 min, Vector2 max) { return {min.x, min.y, max.x - min.x, max.y - min.y}; }
Rect common(const Rect& a, const Rect& b) { return between(max(a.min(), b.min()), min(a.max(), b.max())); }
bool within(const Rect& a, const Rect& b) {
    return a.x >= b.x && a.y >= b.y && a.max().x <= b.max().x && a.max().y <= b.max().y;
}

// Of its mesh, in the root's space.
Rect boundsOf(const CanvasItem& item) {
    Vector2 low{infinity, infinity}, high{-infinity, -infinity};
    for (const UiVertex& vertex : item.graphic->mesh().vertices) {
        const Vector2 at = item.placement.point(vertex.position).xy();
        low = min(low, at);
        high = max(high, at);
    }
    return low.x <= high.x ? between(low, high) : Rect();
}

ByteColor times(ByteColor color, const Color& factor) {
    const auto part = [](std::uint8_t channel, float by) { return std::uint8_t(clamp(channel * by, 0, 255) + 0.5f); };
    return {part(color.r, factor.r), part(color.g, factor.g), part(color.b, factor.b), part(color.a, factor.a)};
}

// Finds out which earlier things lie under a new one, by the cells of a grid.
class Coverage {
public:
    explicit Coverage(const Rect& area) : m_area(area) {}

    // The number given to the last thing below this place, or -1.
    int below(const Rect& place) const {
        int last = -1;
        const auto look = [&](const std::vector<Thing>& things) {
            for (const Thing& thing : things)
                if (thing.number > last && thing.place.overlaps(place)) last = thing.number;
        };
        look(m_large);
        cells(place, [&](int cell) { look(m_cells[cell]); });
        return last;
    }
    void add(const Rect& place, int number) {
        int count = 0;
        cells(place, [&](int) { ++count; });
        if (count > 64)
            m_large.push_back({place, number});
        else
            cells(place, [&](int cell) { m_cells[cell].push_back({place, number}); });
    }

private:
    static constexpr int side = 32;
    struct Thing {
        Rect place;
        int number;
    };

    void cells(const Rect& place, auto visit) const {
        const auto step = [](float at, float start, float length) {
            return clamp(toInt((at - start) / length * side), 0, side - 1);
        };
        const int right = step(place.x + place.width, m_area.x, m_area.width);
        const int top = step(place.y + place.height, m_area.y, m_area.height);
        for (int y = step(place.y, m_area.y, m_area.height); y <= top; ++y)
            for (int x = step(place.x, m_area.x, m_area.width); x <= right; ++x) visit(y * side + x);
    }

    Rect m_area;
    std::vector<Thing> m_cells[side * side];
    std::vector<Thing> m_large;
};

} // namespace

CanvasPicture::CanvasPicture(Canvas& root) : m_root(root) {}
CanvasPicture::~CanvasPicture() = default;

// Who is drawn

const std::vector<CanvasItem>& CanvasPicture::items() {
    if (!m_arranged) arrange();
    return m_items;
}

void CanvasPicture::arrange() {
    m_arranged = true;
    m_joined = false;
    m_changed.clear();
    m_sorted = {&m_root};
    const std::vector<CanvasItem> before = std::exchange(m_items, {});
    m_items.reserve(before.size());
    visit(m_root.rect(), {}, CanvasState{&m_root});
    for (int i = 0; i < int(m_items.size()); ++i) {
        CanvasItem& item = m_items[i];
        Graphic& graphic = *item.graphic;
        const auto known = std::size_t(std::exchange(graphic.m_number, i));
        const bool here = std::exchange(graphic.m_drawnBy, &m_root) == Ref(&m_root);
        if (here && known < before.size() && before[known].graphic == &graphic) {
            const CanvasItem& old = before[known];
            item.batch = old.batch;
            item.bounds = old.bounds;
            if (!old.changed && equal(old.placement, item.placement) && old.state.alpha == item.state.alpha) continue;
        }
        markChanged(i);
    }
}

void CanvasPicture::visit(RectTransform& rect, const Matrix4& placement, CanvasState state) {
    rect.m_root = &m_root;
    for (UiComponent* user : rect.m_users)
        if (user->on()) user->enterCanvas(state);
    if (state.canvas != m_sorted.back() && std::find(m_sorted.begin(), m_sorted.end(), state.canvas) == m_sorted.end())
        m_sorted.push_back(state.canvas);
    for (UiComponent* user : rect.m_users)
        if (Graphic* graphic = user->on() ? user->drawn() : nullptr) m_items.push_back({graphic, placement, state});
    const SceneObject& object = *rect.object();
    for (int i = 0; i < object.childCount(); ++i) {
        const SceneObject& child = *object.child(i);
        if (!child.active()) continue;
        if (const auto below = child.component<RectTransform>())
            visit(*below, placement * Matrix4::trs(child.localPosition(), child.localRotation(), child.localScale()),
                  state);
    }
}

void CanvasPicture::meshChanged(const Graphic& graphic) {
    if (m_arranged && graphic.m_number < int(m_items.size()) && m_items[graphic.m_number].graphic == &graphic)
        markChanged(graphic.m_number);
}

void CanvasPicture::markChanged(int item) {
    if (std::exchange(m_items[item].changed, true)) return;
    m_changed.push_back(item);
}

// Meshes

void CanvasPicture::prepare() {
    // Making one mesh may change another: a new letter may move all those of its font.
    constexpr int mostRounds = 3;
    for (int round = 0; round < mostRounds; ++round) {
        if (!m_arranged) arrange();
        if (m_changed.empty()) break;
        for (const int number : std::exchange(m_changed, {})) {
            CanvasItem& item = m_items[number];
            item.changed = false;
            const Rect before = std::exchange(item.bounds, boundsOf(item));
            if (item.batch) item.batch->changed = true;
            // What has grown may lie on others now.
            m_joined &= item.batch && within(item.bounds, before);
        }
    }
    if (!m_joined) join();
    for (const auto& batch : m_batches)
        if (std::exchange(batch->changed, false)) merge(*batch);
}

// As few meshes as the order allows: a graphic joins an earlier one when nothing in between lies below it.
void CanvasPicture::join() {
    m_joined = true;
    constexpr std::size_t mostGraphics = 256; // one that changes costs no more than that
    constexpr int farthest = 64;

    auto before = std::exchange(m_batches, {});
    Coverage coverage(m_root.rect().rect());
    for (int i = 0; i < int(m_items.size()); ++i) {
        CanvasItem& item = m_items[i];
        item.batch = nullptr;
        const Rect seen = item.state.clip ? common(item.bounds, *item.state.clip) : item.bounds;
        if (!(seen.width > 0 && seen.height > 0)) continue;

        CanvasBatch wanted{item.state.canvas, item.graphic->materialForRendering(), item.graphic->mainTexture(),
                           item.state.clip};
        int at = int(m_batches.size()) - 1;
        const int last = std::max({0, coverage.below(seen), at - farthest});
        while (at >= last && !(m_batches[at]->items.size() < mostGraphics && m_batches[at]->takes(wanted))) --at;
        if (at < last) {
            at = int(m_batches.size());
            m_batches.push_back(std::make_unique<CanvasBatch>(std::move(wanted)));
        }
        item.batch = m_batches[at].get();
        item.batch->items.push_back(i);
        item.batch->graphics.push_back(item.graphic);
        coverage.add(seen, at);
    }

    // Those with the same graphics as before keep their meshes.
    std::unordered_map<const Graphic*, CanvasBatch*> byFirst;
    for (const auto& batch : before) byFirst.emplace(batch->graphics[0], batch.get());
    for (const auto& batch : m_batches) {
        const auto old = byFirst.find(batch->graphics[0]);
        if (old != byFirst.end() && old->second->graphics == batch->graphics) {
            batch->mesh = std::move(old->second->mesh);
            batch->changed = old->second->changed;
        } else {
            batch->mesh = makeAsset<Mesh>();
        }
        batch->block.set("_MainTex", batch->texture);
        if (batch->clip) {
            const Vector2 min = batch->clip->min(), max = batch->clip->max();
            batch->block.set("_ClipRect", Vector4{min.x, min.y, max.x, max.y});
        }
    }
}

void CanvasPicture::merge(CanvasBatch& batch) {
    // Other shaders may read everything that a vertex has.
    const auto standard = Graphic::defaultMaterial();
    const bool plain = standard && batch.material && batch.material->shader() == standard->shader();
    std::vector<Vector3> positions, normals;
    std::vector<Vector4> tangents, uvs[4];
    std::vector<Vector2> uv;
    std::vector<ByteColor> colors;
    std::vector<std::uint32_t> triangles;
    for (const int number : batch.items) {
        const CanvasItem& item = m_items[number];
        const VertexBuilder& mesh = item.graphic->mesh();
        Color factor = item.graphic->tint();
        factor.a *= item.state.alpha;
        if (item.graphic->cullsTransparent() && factor.a * item.graphic->color().a <= 0) continue;
        const bool tinted = !(factor == Color::white);
        const auto first = std::uint32_t(positions.size());
        for (const std::uint32_t index : mesh.triangles) triangles.push_back(first + index);
        for (const UiVertex& vertex : mesh.vertices) {
            positions.push_back(item.placement.point(vertex.position));
            colors.push_back(tinted ? times(vertex.color, factor) : vertex.color);
            if (plain) {
                uv.push_back({vertex.uv0.x, vertex.uv0.y});
                continue;
            }
            normals.push_back(item.placement.vector(vertex.normal));
            tangents.push_back(vertex.tangent);
            const Vector4* const coordinates[] = {&vertex.uv0, &vertex.uv1, &vertex.uv2, &vertex.uv3};
            for (int i = 0; i < 4; ++i) uvs[i].push_back(*coordinates[i]);
        }
    }
    Mesh& mesh = *batch.mesh;
    mesh.clear();
    mesh.setPositions(positions);
    mesh.setColors(colors);
    if (plain) {
        mesh.setUv(0, uv);
    } else {
        mesh.setNormals(normals);
        mesh.setTangents(tangents);
        for (int i = 0; i < 4; ++i) mesh.setUv(i, uvs[i]);
    }
    mesh.setTriangles(triangles);
}

// Drawing

void CanvasPicture::eachBatch(const Canvas& sorted, auto visit) const {
    for (const auto& batch : m_batches) {
        // A destroyed texture draws nothing; who never had one is drawn without.
        const bool released = batch->texture != Asset<Texture>() && !batch->texture;
        if (batch->sorted == &sorted && batch->material && !released) visit(*batch);
    }
}

void CanvasPicture::draw(CommandList& list, const Canvas& sorted) const {
    const Matrix4& placement = m_root.object()->localToWorld();
    eachBatch(sorted, [&](const CanvasBatch& batch) {
        list.drawMesh(batch.mesh, placement, batch.material, 0, -1, batch.block);
    });
}

void CanvasPicture::draw(DrawQueue& queue, const Canvas& sorted) const {
    const Matrix4& placement = m_root.object()->localToWorld();
    eachBatch(sorted,
              [&](const CanvasBatch& batch) { queue.add(batch.mesh, 0, batch.material, placement, &batch.block); });
}

Bounds CanvasPicture::bounds(const Canvas& sorted) const {
    const Matrix4& placement = m_root.object()->localToWorld();
    Bounds all{placement.column(3).xyz(), {}};
    eachBatch(sorted, [&](const CanvasBatch& batch) { all = all.with(placement * batch.mesh->bounds()); });
    return all;
}

} // namespace stage
