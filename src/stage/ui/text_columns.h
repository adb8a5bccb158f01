// An effect that sets the text on its object in columns, for whoever has to find a letter: a caret, or a finger.
#pragma once
#include "stage/core/maths.h"
#include <vector>

namespace stage {

class TextColumns {
public:
    // The room of each character of the text's layout, the end included, one below the other; in the text's own units.
    virtual std::vector<Rect> rooms() const = 0;

protected:
    ~TextColumns() = default;
};

} // namespace stage
