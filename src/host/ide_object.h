// The desktop editor around the client: there from its first game until the client quits.
#pragma once

namespace host {

class IdeObject {
public:
    IdeObject();
    ~IdeObject();
    IdeObject(const IdeObject&) = delete;

    void update(float deltaTime);
    static void terrainBusyEnd();
};

} // namespace host
