// Text in which something can be clicked.
#pragma once
#include "stage/core/event.h"
#include <string>

namespace stage {

class LinkSource {
public:
    Event<const std::string&> linkClicked; // with the link's id

protected:
    ~LinkSource() = default;
};

} // namespace stage
