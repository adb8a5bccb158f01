// Web pages over the picture, told apart by a number. This one has no pages: nothing happens, and every question is
// answered no. A page speaks to the client through `sendToScene`.
#pragma once
#include <string>

namespace stage {

class WebView {
public:
    virtual ~WebView() = default;

    virtual void open(int /*view*/, const std::string& /*address*/) {}
    virtual void show(int /*view*/) {}
    virtual void hide(int /*view*/) {}
    virtual void close(int /*view*/) {}
    virtual void run(int /*view*/, const std::string& /*script*/) {}
    virtual bool isOpen(int /*view*/) const { return false; }
};

} // namespace stage
