// A long list on a scroll view that has cells only for what can be seen, and uses them again as it moves.
#pragma once
#include "stage/ui/ease.h"
#include "stage/ui/layout_group.h"
#include "stage/ui/scroll_view.h"

namespace stage {

// The base of what stands on a cell's template.
class RecyclingCell : public UiComponent {
public:
    std::int32_t dataIndex = -1; // from 0; what it showed last while it is not active
    std::int32_t cellIndex = -1; // its place in the list, which a loop goes through several times
    bool active = false;

    // Its content may have changed. New and reused cells are not told: whoever gives them out fills them.
    virtual void refresh() {}

private:
    friend class RecyclingList;
    Ref<SceneObject> m_template;
};

enum class BarNeeded : std::int32_t { ifNeeded, always, never };

struct ListSnapping {
    bool on = false;
    float speed = 0;           // once it is slower than this
    float watched = 0.5f;      // the cell that lies here in the view, from its start at 0 to its end at 1,
    float jumpTo = 0.5f;       // is brought here
    float cellCenter = 0.5f;   // with this part of it
    bool countsSpacing = true; // as if half of it belonged to the cell
    Ease ease = Ease::outQuad;
    float seconds = 0.5f;

    DESCRIBE(ListSnapping, on, speed, watched, jumpTo, cellCenter, countsSpacing, ease, seconds)
};

struct RecyclingListValues {
    Axis direction = Axis::vertical;
    float lookAheadBefore = 0, lookAheadAfter = 0; // beyond the view, where there are cells already
    float spacing = 0;
    LayoutPadding padding; // around all cells
    bool loop = false;
    BarNeeded bar = BarNeeded::ifNeeded;
    ListSnapping snapping;

    DESCRIBE(RecyclingListValues, direction, lookAheadBefore, lookAheadAfter, spacing, padding, loop, bar, snapping)
};

class RecyclingList : public UiComponent, public BeforeDragHandler, public BeginDragHandler {
public:
    // All take indexes from 0. The size is that along the list; without any, there are no cells.
    struct Source {
        std::function<int()> count;
        std::function<float(int dataIndex)> size;
        std::function<Ref<RecyclingCell>(int dataIndex, int cellIndex)> cell; // from `reuse`
        bool equal = false; // all are as long as the first: there may be any number of them
    };
    Event<const Ref<RecyclingCell>&> visibilityChanged; // index and active flag are set

    void setSource(Source source);
    // One that is free, or a new copy.
    Ref<RecyclingCell> reuse(const Ref<SceneObject>& cellTemplate);

    const RecyclingListValues& values() const { return m_values; }
    template <class T> void set(T RecyclingListValues::* value, const std::type_identity_t<T>& to) {
        m_values.*value = to;
        changed();
    }

    // Asks for everything anew. Loaded where it stands, it moves on as before.
    void reload(float position = 0);
    void refresh(); // tells the active cells
    void clear();   // has no cells until it is loaded again

    // In units from the list's start to that of the view. A loop begins anew with each round, and takes any position.
    float position() const;
    void setPosition(float position);
    // Of the scroll view, along the list.
    float speed() const;
    void setSpeed(float speed);
    struct Jump {
        float inView = 0, inCell = 0; // which part of the cell comes to which part of the view
        bool countsSpacing = true;
        Ease ease = Ease::immediate;
        float seconds = 0;
    };
    // In a loop it goes the shorter way.
    void jumpTo(int dataIndex, Jump jump);

    int firstIndex() const; // of the first in view; -1 without data
    std::vector<Ref<RecyclingCell>> activeCells() const { return m_cells; }

    // In which the cells lie. It lies in the view's viewport, if there is one when the list is added.
    const Ref<RectTransform>& container() const { return m_container; }
    Ref<ScrollView> view() const;

    void onAdded() override;
    void onEnable() override;
    void onDisable() override;
    void onLateUpdate() override;
    void onBeforeDrag(PointerData& data) override;
    void onBeginDrag(PointerData& data) override { data.clicks = false; } // whichever way it goes
    void onRectChanged() override { changed(); }

private:
    void changed() { m_arranged = false; }
    void unload();
    void rearrange();
    void arrange();
    void put(RecyclingCell& cell) const;
    void showCells();
    void onScrolled(Vector2 position);
    void release(const Ref<RecyclingCell>& cell);
    int cellAt(float position) const;
    float endOf(int dataIndex) const; // from the start of its round, without spacing behind it
    float startOf(int cell) const;    // from the list's start
    float sizeOf(int cell) const;
    float viewLength() const;
    float furthest() const;
    float round() const;     // the length of the data
    float viewStart() const; // from the container's start, through all rounds
    // A loop shows the same at `position` in each round: the one of these places that is nearest to `place`.
    float nearest(float position, float place) const {
        return position + m_loop * std::ceil((place - position) / m_loop - 0.5f);
    }
    float before() const {
        return float(m_values.direction == Axis::horizontal ? m_values.padding.left : m_values.padding.top);
    }
    void shift(float by);
    void wrap();
    void snap();
    void goOn(); // with the last jump
    Routine<> go(float to);

    Source m_source;
    RecyclingListValues m_values;

    Ref<RectTransform> m_container;
    int m_count = 0;           // of the data
    float m_equalSize = 0;     // of all of them; or else
    std::vector<float> m_ends; // of each, as endOf has it
    int m_rounds = 1;          // of the data in the list
    float m_loop = 0;          // the length after which it repeats itself; 0: never
    Vector2 m_viewSize;
    float m_shownFrom = 0; // the view's start when the cells were last shown
    bool m_arranged = false;
    bool m_settled = true; // what the player does not move need not snap
    std::vector<Ref<RecyclingCell>> m_cells, m_free;
    Running m_going;
    int m_goal = 0;       // the item to which it goes, or went last
    Jump m_jump;          // that brings it there
    bool m_snaps = false; // by itself; else the game has sent it

    DESCRIBE(RecyclingList, m_values, m_container)
};

} // namespace stage
