// Place the children of their object: in a row, in a column, in a grid.
#pragma once
#include "stage/ui/layout.h"
#include "stage/ui/text_layout.h"

namespace stage {

struct LayoutPadding {
    std::int32_t left = 0, right = 0, top = 0, bottom = 0;

    bool operator==(const LayoutPadding&) const = default;
    DESCRIBE(LayoutPadding, left, right, top, bottom)
};

class LayoutGroup : public UiComponent, public LayoutPart {
public:
    const LayoutPadding& padding() const { return m_padding; }
    TextAnchor childAlignment() const { return m_childAlignment; }
    void setPadding(const LayoutPadding& padding) { set(m_padding, padding); }
    void setChildAlignment(TextAnchor alignment) { set(m_childAlignment, alignment); }

    LayoutPart* layoutPart() override { return this; }
    LayoutWish layoutWish(Axis axis) override { return m_wishes[int(axis)]; }
    Arranges arranges() const override { return Arranges::children; }

protected:
    template <class T> void set(T& value, const T& to) {
        if (value == to) return;
        value = to;
        if (object()) markLayout(rect());
    }
    // Of both edges together.
    float paddingAlong(Axis axis) const;
    // From the left or upper edge to something of that size.
    float startOf(Axis axis, float size) const;
    float alignmentAlong(Axis axis) const; // 0 to 1

    LayoutWish m_wishes[2];

private:
    LayoutPadding m_padding;
    TextAnchor m_childAlignment = TextAnchor::upperLeft;

    DESCRIBE(LayoutGroup, m_padding, m_childAlignment)
};

struct LineLayoutValues {
    float spacing = 0;
    // For each axis: whether it sets the children's size, lets their scale count, and shares what is left over among
    // them.
    bool childControlWidth = true, childControlHeight = true;
    bool childScaleWidth = false, childScaleHeight = false;
    bool childForceExpandWidth = true, childForceExpandHeight = true;

    DESCRIBE(LineLayoutValues, spacing, childControlWidth, childControlHeight, childScaleWidth, childScaleHeight,
             childForceExpandWidth, childForceExpandHeight)
};

// Both kinds of lines.
class LineLayout : public LayoutGroup {
public:
    const LineLayoutValues& values() const { return m_values; }
    template <class T> void set(T LineLayoutValues::* value, const std::type_identity_t<T>& to) {
        LayoutGroup::set(m_values.*value, to);
    }

    bool countsScale() const override { return m_values.childScaleWidth || m_values.childScaleHeight; }
    void addUp(Axis axis) override;
    void arrange(Axis axis) override;

protected:
    explicit LineLayout(Axis line) : m_line(line) {}

private:
    struct Child {
        Ref<RectTransform> rect;
        float scale;
        LayoutWish wish;
    };
    bool controls(Axis axis) const;
    std::vector<Child> childrenAlong(Axis axis) const;
    void put(const Child& child, Axis axis, float from, float room) const;

    const Axis m_line;
    LineLayoutValues m_values;

    DESCRIBE(LineLayout, base(LayoutGroup), m_values)
};

class HorizontalLayout : public LineLayout {
public:
    HorizontalLayout() : LineLayout(Axis::horizontal) {}
    DESCRIBE(HorizontalLayout, base(LineLayout))
};
class VerticalLayout : public LineLayout {
public:
    VerticalLayout() : LineLayout(Axis::vertical) {}
    DESCRIBE(VerticalLayout, base(LineLayout))
};

enum class GridCorner : std::int32_t { upperLeft, upperRight, lowerLeft, lowerRight };
enum class GridConstraint : std::int32_t { flexible, columns, rows };

struct GridLayoutValues {
    Vector2 cellSize{100, 100}, spacing;
    GridCorner startCorner = GridCorner::upperLeft;
    Axis startAxis = Axis::horizontal; // which is filled first
    GridConstraint constraint = GridConstraint::flexible;
    std::int32_t constraintCount = 2;

    DESCRIBE(GridLayoutValues, cellSize, spacing, startCorner, startAxis, constraint, constraintCount)
};

class GridLayout : public LayoutGroup {
public:
    const GridLayoutValues& values() const { return m_values; }
    template <class T> void set(T GridLayoutValues::* value, const std::type_identity_t<T>& to) {
        LayoutGroup::set(m_values.*value, to);
    }

    void addUp(Axis axis) override;
    void arrange(Axis axis) override;

private:
    // How many cells stand side by side, or above each other. Where the grid is flexible, its known side says that.
    int cellsAlong(Axis axis, int count, Axis known) const;
    int cellsThatFit(Axis axis) const;
    float sizeOf(Axis axis, int cells) const;

    GridLayoutValues m_values;

    DESCRIBE(GridLayout, base(LayoutGroup), m_values)
};

} // namespace stage
