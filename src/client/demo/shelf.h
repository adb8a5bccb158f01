// Sets cards in rows, the first one twice as wide. Those of the last row share its width. They fill the view above it
// when there is room for all; otherwise the shelf grows beyond it, to be scrolled.
#pragma once
#include "stage/ui/layout_group.h"

namespace client {

class Shelf : public stage::LayoutGroup {
public:
    void addUp(stage::Axis axis) override;
    void arrange(stage::Axis axis) override;

private:
    int columns() const;
    int rows() const;
};

} // namespace client
