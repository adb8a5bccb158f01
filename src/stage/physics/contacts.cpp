#include "stage/physics/contacts.h"
#include <algorithm>
#include <utility>

namespace stage {
namespace {

// Goes back and forth between the two, and comes nearer each time. A mesh is no more than its surface.
bool touch(const Collider& a, const Collider& b) {
    constexpr int patience = 200;
    const Bounds first = a.bounds(), second = b.bounds();
    Vector3 point = Bounds::between(max(first.min(), second.min()), min(first.max(), second.max())).center;
    const float near = std::max(0.001f, length(point) * 5e-7f); // far from the world's middle, places are coarse
    Vector3 before = point;
    for (int i = 0; i < patience; ++i) {
        const Vector3 there = b.nearest(point), back = a.nearest(there);
        if (distance(there, back) <= near) return true;
        if (back == before) break;
        // With ever more swing: where thin things cross at a small angle, the way is long.
        point = back + (back - before) * (float(i) / float(i + 3));
        before = back;
    }
    return false;
}

} // namespace

void Contacts::look(const SceneObject& object, std::string_view tag, const std::function<void(Change)>& tell) {
    std::vector<Contact> now;
    for (const Ref<Collider>& own : object.components<Collider>()) {
        if (!own->on()) continue;
        for (const Ref<Collider>& other : NearColliders(own->bounds(), ~0u).all()) {
            const SceneObject& there = *other->object();
            if (&there == &object || (!tag.empty() && there.tag != tag)) continue;
            const Contact contact{other, own->isTrigger || other->isTrigger};
            if (std::ranges::find(now, contact) == now.end() && touch(*own, *other)) now.push_back(contact);
        }
    }
    const auto former = std::exchange(m_contacts, now);
    for (const Contact& contact : former)
        if (std::ranges::find(now, contact) == now.end())
            tell(contact.isTrigger ? Change::triggerExit : Change::collisionExit);
    for (const Contact& contact : now)
        if (std::ranges::find(former, contact) == former.end())
            tell(contact.isTrigger ? Change::triggerEnter : Change::collisionEnter);
}

} // namespace stage
