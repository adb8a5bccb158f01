// The places of a game: one root object each, hidden and shown with all that lies below it.
#pragma once
#include "foundation/singleton.h"
#include "render_host/objects/rendering_object.h"

namespace render_host {

class PlaceManager : public foundation::Singleton<PlaceManager> {
public:
    using Place = Object;

    // Where cameras are put. The first place, until another is activated; none before there is one.
    const Place& CurrentScene() const { return _currentScene; }

    void CreateScene(const std::string& name);
    // Makes it when it is not there.
    void ActiveScene(const std::string& name);
    // Another one that is shown becomes current in its stead.
    void UnActiveScene(const std::string& name);

    // All places of a game, with what still stands in them: the next one has its own.
    void DestroyScenes();

    Object CreateObject(const std::string& name) const { return stage::newObject(name, _currentScene); }
    void MoveToCurrentPlace(const Object& object) const {
        if (object) object->setParent(_currentScene, stage::Keep::worldPlacement);
    }

private:
    Place find(const std::string& name);

    std::vector<Place> _scenes; // in the order of their creation
    Place _currentScene;
};

} // namespace render_host
