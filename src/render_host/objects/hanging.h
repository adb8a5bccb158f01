// What others hang on the objects of shown things, such as signs of pages: it goes along when another object takes over
// the thing, and ends with it.
#pragma once
#include "render_host/objects/rendering_object.h"

namespace render_host {

// Marks it. It stands directly below the thing's object.
class Hanging : public stage::Component {
public:
    static void moveAll(const Object& from, const Object& to) {
        for (const Object& each : on(*from)) each->setParent(to, stage::Keep::localPlacement);
    }
    static void endAll(const Object& thing) {
        for (const Object& each : on(*thing)) stage::destroy(each);
    }

private:
    static std::vector<Object> on(const stage::SceneObject& thing) {
        std::vector<Object> all = thing.children();
        std::erase_if(all, [](const Object& child) { return !child->component<Hanging>(); });
        return all;
    }
};

} // namespace render_host
