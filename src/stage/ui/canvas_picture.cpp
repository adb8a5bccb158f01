#include "stage/ui/canvas_picture.h"
#include "stage/ui/coverage.h"
#include "stage/ui/soft_mask.h"
#include <algorithm>
#include <cstring>

namespace stage {

// Graphics that become one mesh.
struct CanvasBatch {
    Canvas* sorted;
    Asset<Material> material;
    Asset<Texture> texture;
    std::optional<Rect> clip;
    CanvasRole role;
    int masks;
    bool maskShows;
    const SoftMask* softMask;

    const CanvasBatch* formerly = nullptr; // while batches are made anew
    Asset<Material> softMasked{};          // a copy of the material, as it was in this version
    std::uint64_t materialVersion = 0;
    std::vector<int> items{};
    std::vector<const Graphic*> graphics{};
    Asset<Mesh> mesh{};
    PropertyBlock block{};
    bool changed = true;

    void describe() {
        block.set("_MainTex", texture);
        if (clip) {
            const Vector2 min = clip->min(), max = clip->max();
            block.set("_ClipRect", Vector4{min.x, min.y, max.x, max.y});
        }
        constexpr int equal = 3, keep = 0, oneMore = 3, oneLess = 4, always = 8;
        const bool masking = role != CanvasRole::graphic;
        block.set("_Stencil", role == CanvasRole::unmask ? masks + 1 : masks);
        block.set("_StencilTest", masks || masking ? equal : always);
        block.set("_StencilPass", role == CanvasRole::mask ? oneMore : role == CanvasRole::unmask ? oneLess : keep);
        block.set("_ColorMask", role == CanvasRole::graphic || (role == CanvasRole::mask && maskShows) ? 15 : 0);
    }
    void describeSoftMask(const SceneObject& canvas) {
        if (!softMask || !material) return;
        if (!softMasked || materialVersion != material->version()) {
            materialVersion = material->version();
            softMasked = material->copy();
            softMasked->setKeyword("_SOFT_MASK", true);
        }
        softMask->describe(block, canvas);
    }
    bool takes(const CanvasBatch& other) const {
        return sorted == other.sorted && material == other.material && texture == other.texture && clip == other.clip &&
               role == other.role && masks == other.masks && maskShows == other.maskShows && softMask == other.softMask;
    }
};

namespace {

bool equal(const Matrix4& a, const Matrix4& b) { return std::memcmp(&a, &b, sizeof a) == 0; }

bool within(const Rect& a, const Rect& b) {
    return a == Rect() || (a.x >= b.x && a.y >= b.y && a.max().x <= b.max().x && a.max().y <= b.max().y);
}

Rect between(Vector2 low, Vector2 high) { return {low.x, low.y, high.x - low.x, high.y - low.y}; }

std::array<Vector3, 8> boxRound(const std::vector<UiVertex>& vertices) {
    Vector3 low = Vector3::one * infinity, high = -low;
    for (const UiVertex& vertex : vertices) {
        low = min(low, vertex.position);
        high = max(high, vertex.position);
    }
    if (!(low.x <= high.x)) return {};
    std::array<Vector3, 8> corners;
    for (int i = 0; i < 8; ++i) corners[i] = {i & 1 ? high.x : low.x, i & 2 ? high.y : low.y, i & 4 ? high.z : low.z};
    return corners;
}

} // namespace

Rect common(const Rect& a, const Rect& b) { return between(max(a.min(), b.min()), min(a.max(), b.max())); }
Rect boundsOf(const Matrix4& placement, std::span<const Vector3> points) {
    Vector2 low{infinity, infinity}, high{-infinity, -infinity};
    for (const Vector3& point : points) {
        const Vector2 at = placement.point(point).xy();
        low = min(low, at);
        high = max(high, at);
    }
    return low.x <= high.x ? between(low, high) : Rect();
}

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
    visit(*m_root.object(), CanvasState{&m_root});
    const Grid grid{m_root.rect().rect().min(), m_root.pixelPerfect()};
    const bool sameGrid = std::exchange(m_grid, grid) == grid;

    std::vector<int> formerly(m_items.size(), -1);
    for (int i = 0; i < int(m_items.size()); ++i) {
        CanvasItem& item = m_items[i];
        if (item.role != CanvasRole::unmask) {
            Graphic& graphic = *item.graphic;
            const int number = std::exchange(graphic.m_number, i);
            const Ref<Canvas> drawnBy = std::exchange(graphic.m_drawnBy, &m_root);
            const bool here = drawnBy == Ref(&m_root);
            if (drawnBy && !here) graphic.onCanvasChanged(); // the new root may have another scale
            if (here && number < int(before.size()) && before[number].graphic == &graphic) {
                formerly[i] = number;
                if (item.masked >= 0) formerly[item.masked] = before[number].masked;
            }
        }
        if (formerly[i] >= 0) {
            const CanvasItem& old = before[formerly[i]];
            item.batch = old.batch;
            item.box = old.box;
            item.bounds = old.bounds;
            if (sameGrid && !old.changed && equal(old.state.placement, item.state.placement) &&
                old.state.alpha == item.state.alpha)
                continue;
        }
        markChanged(i);
    }
}

void CanvasPicture::visit(const SceneObject& object, CanvasState state) {
    static const std::vector<UiComponent*> nobody;
    const auto rect = object.component<RectTransform>();
    if (rect) rect->m_root = &m_root;
    const std::vector<UiComponent*>& users = rect ? rect->m_users : nobody;
    for (UiComponent* user : users)
        if (user->on()) user->enterObject(state);
    if (std::find(m_sorted.begin(), m_sorted.end(), state.canvas) == m_sorted.end()) m_sorted.push_back(state.canvas);
    CanvasState below = state;
    for (UiComponent* user : users)
        if (user->on()) user->enterChildren(below);

    constexpr int deepest = 31; // the stencil has five bits for masks
    const bool masks = below.masks > state.masks && state.masks < deepest;
    const int first = int(m_items.size());
    for (UiComponent* user : users) {
        Graphic* const graphic = user->on() ? user->drawn() : nullptr;
        if (!graphic) continue;
        CanvasItem& item = m_items.emplace_back(CanvasItem{graphic, state});
        if (masks) {
            item.role = CanvasRole::mask;
            item.state.maskShows = below.maskShows;
        } else if (!graphic->maskable()) {
            item.state.masks = 0;
            item.state.clip = {};
            item.state.softMask = nullptr;
        }
    }
    const int end = int(m_items.size());
    below.masks = state.masks + (masks && end > first); // a mask without a graphic has no shape

    for (int i = 0; i < object.childCount(); ++i) {
        const SceneObject& child = *object.child(i);
        if (!child.active()) continue;
        CanvasState own = below;
        own.placement =
            below.placement * Matrix4::trs(child.localPosition(), child.localRotation(), child.localScale());
        visit(child, own);
    }
    for (int i = first; masks && i < end; ++i) {
        m_items[i].masked = int(m_items.size());
        m_items.push_back({m_items[i].graphic, m_items[i].state, CanvasRole::unmask});
    }
}

void CanvasPicture::meshChanged(const Graphic& graphic) {
    const int number = graphic.m_number;
    if (number >= int(m_items.size()) || m_items[number].graphic != &graphic) return;
    for (const int each : {number, m_items[number].masked}) {
        if (each < 0) continue;
        m_items[each].box.reset();
        markChanged(each);
    }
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
        if (!m_arranged) {
            arrange();
            markSoftMasked();
        }
        if (m_changed.empty()) break;
        for (const int number : std::exchange(m_changed, {})) {
            CanvasItem& item = m_items[number];
            item.changed = false;
            const Rect before = item.bounds;
            const VertexBuilder& mesh = item.graphic->mesh();
            if (!item.box) item.box = boxRound(mesh.vertices);
            item.bounds = mesh.vertices.empty() ? Rect() : boundsOf(item.state.placement, *item.box);
            if (item.batch) item.batch->changed = true;
            m_joined &= within(item.bounds, before); // what has grown may lie on others now
        }
    }
    if (!m_joined) join();
    for (const auto& batch : m_batches) {
        if (std::exchange(batch->changed, false)) merge(*batch);
        batch->describeSoftMask(*m_root.object());
    }
}

void CanvasPicture::markSoftMasked() {
    for (const CanvasItem& item : m_items) {
        const auto object = item.state.softMask ? item.graphic->object() : nullptr;
        if (object && !object->component<SoftMaskable>()) object->add<SoftMaskable>();
    }
}

// As few meshes as the order allows: a graphic joins an earlier one when nothing in between lies below it.
void CanvasPicture::join() {
    m_joined = true;
    constexpr std::size_t mostGraphics = 256; // one that changes costs no more than that
    constexpr int farthest = 64;

    auto before = std::exchange(m_batches, {});
    const Rect area = m_root.rect().rect();
    const bool coversScreen = m_root.isOverlay(); // nothing beyond it can be seen, as most rows of a long list
    Coverage coverage(area);
    for (int i = 0; i < int(m_items.size()); ++i) {
        CanvasItem& item = m_items[i];
        const CanvasBatch* const formerly = std::exchange(item.batch, nullptr);
        Rect seen = item.state.clip ? common(item.bounds, *item.state.clip) : item.bounds;
        if (coversScreen) seen = common(seen, area);
        if (!(seen.width > 0 && seen.height > 0)) continue;

        const CanvasState& state = item.state;
        CanvasBatch wanted{state.canvas,
                           item.graphic->materialForRendering(),
                           item.graphic->mainTexture(),
                           state.clip,
                           item.role,
                           state.masks,
                           state.maskShows,
                           state.softMask,
                           formerly};
        int at = int(m_batches.size()) - 1;
        const int last = std::max({0, coverage.below(seen), at - farthest});
        while (at >= last && !(m_batches[at]->items.size() < mostGraphics && m_batches[at]->takes(wanted))) --at;
        if (at < last) {
            at = int(m_batches.size());
            m_batches.push_back(std::make_unique<CanvasBatch>(std::move(wanted)));
        }
        item.batch = m_batches[at].get();
        if (item.batch->formerly != formerly) item.batch->formerly = nullptr; // it may have the memory of an old one
        item.batch->items.push_back(i);
        item.batch->graphics.push_back(item.graphic);
        coverage.add(seen, at);
    }

    for (const auto& batch : m_batches) {
        // One with the same graphics as before keeps its mesh.
        const CanvasBatch* const old = std::exchange(batch->formerly, nullptr);
        const bool same = old && old->mesh && old->graphics == batch->graphics && old->takes(*batch);
        batch->changed = !same || old->changed;
        batch->mesh = same ? old->mesh : makeAsset<Mesh>();
        batch->describe();
    }
}

// Between two pixels, text would blur, and so would all else that is to be sharp.
Matrix4 CanvasPicture::placementOf(const CanvasItem& item) const {
    Matrix4 placement = item.state.placement;
    const bool upright = placement(0, 0) == 1 && placement(1, 1) == 1 && placement(0, 1) == 0 && placement(1, 0) == 0;
    const bool wanted = item.graphic->keepsToPixels() || m_grid.forAll;
    if (!wanted || !upright || m_root.mode() == CanvasMode::world) return placement;
    const float scale = m_root.scaleFactor();
    placement(0, 3) = m_grid.corner.x + round((placement(0, 3) - m_grid.corner.x) * scale) / scale;
    placement(1, 3) = m_grid.corner.y + round((placement(1, 3) - m_grid.corner.y) * scale) / scale;
    return placement;
}

void CanvasPicture::merge(CanvasBatch& batch, bool whole) {
    // Other shaders may read everything that a vertex has.
    const auto standard = Graphic::defaultMaterial();
    const bool plain = !whole && standard && batch.material && batch.material->shader() == standard->shader();
    std::vector<Vector3> positions, normals;
    std::vector<Vector4> tangents, uvs[4];
    std::vector<Vector2> uv;
    std::vector<ByteColor> colors;
    std::vector<std::uint32_t> triangles;
    for (const int number : batch.items) {
        const CanvasItem& item = m_items[number];
        const VertexBuilder& mesh = item.graphic->mesh();
        const Matrix4 placement = placementOf(item);
        Color factor = item.graphic->tint();
        factor.a *= item.state.alpha * item.graphic->shown();
        if (item.role == CanvasRole::graphic && item.graphic->cullsTransparent() &&
            factor.a * item.graphic->color().a <= 0)
            continue;
        const bool tinted = !(factor == Color::white);
        const auto first = std::uint32_t(positions.size());
        for (const std::uint32_t index : mesh.triangles) triangles.push_back(first + index);
        for (const UiVertex& vertex : mesh.vertices) {
            if (plain && vertex.uv0.z != 0) return merge(batch, true); // the shadow of an emoji
            positions.push_back(placement.point(vertex.position));
            colors.push_back(tinted ? times(vertex.color, factor) : vertex.color);
            if (plain) {
                uv.push_back({vertex.uv0.x, vertex.uv0.y});
                continue;
            }
            normals.push_back(placement.vector(vertex.normal));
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
        list.drawMesh(batch.mesh, placement, batch.softMasked ? batch.softMasked : batch.material, 0, -1, batch.block);
    });
}

void CanvasPicture::draw(DrawQueue& queue, const Canvas& sorted) const {
    const Matrix4& placement = m_root.object()->localToWorld();
    eachBatch(sorted, [&](const CanvasBatch& batch) {
        queue.add(batch.mesh, 0, batch.softMasked ? batch.softMasked : batch.material, placement, &batch.block);
    });
}

Bounds CanvasPicture::bounds(const Canvas& sorted) const {
    const Matrix4& placement = m_root.object()->localToWorld();
    Bounds all{placement.column(3).xyz(), {}};
    eachBatch(sorted, [&](const CanvasBatch& batch) { all = all.with(placement * batch.mesh->bounds()); });
    return all;
}

} // namespace stage
