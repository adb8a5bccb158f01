// The player hub as web pages, for clients that show it themselves.
#pragma once
#include "stage/core/json.h"

namespace app {

class IPlayerHubWeb {
public:
    static constexpr int WEB_ID_1 = 1; // the hub's main pages

    virtual ~IPlayerHubWeb() = default;
    // Calls a function of a page, as soon as the page has it.
    virtual void ExcuteJS(int page, const std::string& function, const stage::Json& arguments) = 0;
};

} // namespace app
