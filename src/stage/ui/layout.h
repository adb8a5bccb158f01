// Layouts: some components say how large their object would like to be, others act on it. That is worked out once in a
// frame, before the meshes are made.
#pragma once
#include "stage/ui/ui_component.h"

namespace stage {

// Along one axis. Below 0: none.
struct LayoutWish {
    float minimum = -1, preferred = -1;
    float flexible = -1; // its share in what is left over
};

// One sweep over all axes: first wishes are added up from below, where those that arrange themselves do so; then sizes
// and places are given from above, for the widths. Then the same for the heights, which may follow from them.
class LayoutPart {
public:
    virtual LayoutWish layoutWish(Axis /*axis*/) { return {}; }
    // Of several wishes on one object, that of the highest priority counts, and among equal ones the largest.
    virtual int layoutPriority() const { return 0; }
    virtual bool ignoresLayout() const { return false; } // layouts above leave the object alone

    enum class Arranges { nothing, itself, children };
    virtual Arranges arranges() const { return Arranges::nothing; }
    virtual bool countsScale() const { return false; } // that of the children
    virtual void addUp(Axis /*axis*/) {}               // the wishes of the children are known
    virtual void arrange(Axis /*axis*/) {}

protected:
    ~LayoutPart() = default;
};

// What all parts of an object ask for together; at least 0, and the preferred size no smaller than the minimum.
LayoutWish layoutWish(const RectTransform& rect, Axis axis);
// The active children that a layout places.
std::vector<Ref<RectTransform>> laidOutChildren(const RectTransform& rect);

// Whatever has to do with its size is worked out again in this frame.
void markLayout(const RectTransform& rect);
// The same for its scale, which few layouts count.
void markLayoutForScale(const RectTransform& rect);
void layOutMarked();
// Its own layout and those below it, at once.
void rebuildLayout(const Ref<RectTransform>& rect);

struct LayoutElementValues {
    float minWidth = -1, minHeight = -1, preferredWidth = -1, preferredHeight = -1; // below 0: as without it
    float flexibleWidth = -1, flexibleHeight = -1;
    std::int32_t layoutPriority = 1;
    bool ignoreLayout = false;

    DESCRIBE(LayoutElementValues, minWidth, minHeight, preferredWidth, preferredHeight, flexibleWidth, flexibleHeight,
             layoutPriority, ignoreLayout)
};

// Says by hand what its object asks for.
class LayoutElement : public UiComponent, public LayoutPart {
public:
    const LayoutElementValues& values() const { return m_values; }
    template <class T> void set(T LayoutElementValues::* value, const std::type_identity_t<T>& to) {
        m_values.*value = to;
        if (object()) markLayout(rect());
    }

    LayoutPart* layoutPart() override { return this; }
    LayoutWish layoutWish(Axis axis) override;
    int layoutPriority() const override { return m_values.layoutPriority; }
    bool ignoresLayout() const override { return m_values.ignoreLayout; }

private:
    LayoutElementValues m_values;

    DESCRIBE(LayoutElement, m_values)
};

} // namespace stage
