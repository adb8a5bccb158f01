// What a root canvas draws: the graphics below it in their order, and the few meshes into which they are joined. All of
// it is kept from frame to frame, and only what has changed is made anew.
#pragma once
#include "stage/graphics/command_list.h"
#include "stage/graphics/draw_queue.h"
#include "stage/ui/canvas.h"
#include "stage/ui/graphic.h"

namespace stage {

class SoftMask;

// What canvases, groups and masks lay down for an object.
struct CanvasState {
    Canvas* canvas = nullptr; // with which it is sorted
    Matrix4 placement{};      // from its own space to the root's
    float alpha = 1;
    bool blocksRaycasts = true;
    std::optional<Rect> clip{}; // in the root's space
    int masks = 0;              // in which it lies
    bool maskShows = true;      // the innermost one, its own graphic
    const SoftMask* softMask = nullptr;
};

struct CanvasBatch;

// A mask draws its graphic's shape into the stencil, and takes it out again when all below is drawn.
enum class CanvasRole { graphic, mask, unmask };

struct CanvasItem {
    Graphic* graphic;
    CanvasState state;
    CanvasRole role = CanvasRole::graphic;
    int masked = -1; // of a mask: the number of the item that takes it out again
    // The corners of a box round its mesh, in its own space, so that long texts are moved quickly. None: to be made
    // anew.
    std::optional<std::array<Vector3, 8>> box{};
    Rect bounds{};                // of that, in the root's space
    CanvasBatch* batch = nullptr; // none: nothing of it can be seen
    bool changed = false;
};

// Round points that were moved.
Rect boundsOf(const Matrix4& placement, std::span<const Vector3> points);
Rect common(const Rect& a, const Rect& b);

class CanvasPicture {
public:
    explicit CanvasPicture(Canvas& root);
    ~CanvasPicture();

    // The tree has changed, or something in it its place.
    void rearrange() { m_arranged = false; }
    // A graphic has: its mesh, or what it is drawn with.
    void meshChanged(const Graphic& graphic);
    void materialChanged() { m_joined = false; }

    // In the order of drawing, up to date.
    const std::vector<CanvasItem>& items();
    // Brings the meshes up to date.
    void prepare();
    // Those that are sorted together.
    void draw(CommandList& list, const Canvas& sorted) const;
    void draw(DrawQueue& queue, const Canvas& sorted) const;
    // The root, and nested ones that are sorted among all others.
    const std::vector<Canvas*>& sorted() const { return m_sorted; }
    Bounds bounds(const Canvas& sorted) const;

private:
    void arrange();
    void visit(const SceneObject& object, CanvasState state);
    void markSoftMasked();
    void markChanged(int item);
    void join();
    Matrix4 placementOf(const CanvasItem& item) const;
    void merge(CanvasBatch& batch, bool whole = false);
    void eachBatch(const Canvas& sorted, auto visit) const;

    Canvas& m_root;
    std::vector<CanvasItem> m_items;
    std::vector<int> m_changed; // numbers of items that no longer look like their part of the batch
    std::vector<std::unique_ptr<CanvasBatch>> m_batches;
    std::vector<Canvas*> m_sorted;
    // What puts graphics onto whole pixels.
    struct Grid {
        Vector2 corner; // of the root, the lower left one
        bool forAll = false;
        bool operator==(const Grid&) const = default;
    } m_grid;
    bool m_arranged = false, m_joined = false;
};

} // namespace stage
