// What the colliders of an object touch. Nothing here moves bodies: contacts begin and end as objects are moved.
#pragma once
#include "stage/physics/ray_cast.h"
#include <functional>

namespace stage {

class Contacts {
public:
    enum class Change { triggerEnter, triggerExit, collisionEnter, collisionExit };

    // Tells what has begun or ended since the last look, with objects of this tag, or with any when it is empty.
    void look(const SceneObject& object, std::string_view tag, const std::function<void(Change)>& tell);

private:
    struct Contact {
        Ref<Collider> other;
        bool isTrigger; // one of the two is

        bool operator==(const Contact&) const = default;
    };
    std::vector<Contact> m_contacts;
};

} // namespace stage
