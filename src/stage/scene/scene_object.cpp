/*
 * Builds, moves and takes apart the tree of objects and decides when the hooks of their components
 * run. A switch on an object passes down the tree as its active flag, and refresh() turns that
 * into onWake, onEnable or onDisable on the components. Placement is stored relative to the
 * parent; the world matrix is built on demand and dropped by moved() for all below a change. News
 * goes out through tell() once the fields hold their new values. Destroying marks first, then runs
 * hooks, then lets go, so that a hook may itself destroy or add things.
 */
#include "stage/scene/scene_object.h"
#include "stage/core/describe.h"
#include "stage/scene/world.h"
#include <algorithm>
#include <cstring>

namespace stage {

// Components

std::string nameOfHook(const Component& component, const char* hook) {
    const SceneObject* object = component.object().get();
    return format("{0} of {1} on '{2}'", hook, typeName(typeid(component)), object ? object->name : "");
}

template <class Hook> void Component::call(const char* name, Hook hook) {
    guard([&] { return nameOfHook(*this, name); }, hook);
}

// The cast to void gives the start of the whole object, which need not be where its Component part
// lies. Without a described class the answer is an empty description, not null.
Described Component::described() const {
    static constexpr Class nothing{};
    return {m_class && m_class->described ? &m_class->described() : &nothing,
            const_cast<void*>(dynamic_cast<const void*>(this))};
}

// Before waking only the flag is kept; refresh() reads it when the component wakes.
void Component::setEnabled(bool enabled) {
    m_enabled = enabled;
    if (m_woken) refresh();
}

void Component::added() {
    m_hears = m_class->hooks;
    call("onAdded", [this] { onAdded(); });
    refresh();
}

// Being enabled does not count for waking: a disabled component on an active object gets onWake,
// but no onEnable.
void Component::refresh() {
    const auto live = [this] { return !m_leaving && m_object && !m_object->m_leaving && m_object->active(); };
    if (!m_woken && live() && !world().closing) {
        // Set before the hook, so that a refresh() from inside onWake does not wake it again.
        m_woken = true;
        call("onWake", [this] { onWake(); });
    }
    const bool on = m_woken && live() && m_enabled; // the hook may have changed all that
    if (on == m_on) return;
    // Also set before the hooks: if onEnable disables the component, the inner refresh() sees it
    // as on and turns it off properly.
    m_on = on;
    if (on) {
        turnedOn();
        call("onEnable", [this] { onEnable(); });
    } else {
        turnedOff();
        call("onDisable", [this] { onDisable(); });
    }
}

// A component that never woke gets no onDestroy, but leaving() still runs.
void Component::leave() {
    m_leaving = true;
    if (m_woken) call("onDestroy", [this] { onDestroy(); });
    leaving();
}

void destroy(const Ref<Component>& component) {
    if (!component || component->m_leaving || component->m_object->m_leaving) return;
    const auto leaving = hold(component);
    // Marked before refresh(), which then finds it no longer live and runs onDisable ahead of
    // onDestroy.
    leaving->m_leaving = true;
    leaving->refresh();
    leaving->leave();
    // Taken out only after the hooks, which can still find it on its object. The held pointer
    // keeps it alive from here to bury().
    if (SceneObject* object = leaving->m_object.get()) std::erase(object->m_components, leaving);
    leaving->retire();
    world().bury(leaving);
}

// Objects

SceneObject::SceneObject(std::string name, bool inScene)
    : name(std::move(name))
    , m_inScene(inScene)
    , m_active(inScene) {
    static std::int32_t last = 0;
    m_id = ++last;
}

namespace {

int levelsAbove(const SceneObject& object) {
    int levels = 0;
    for (auto at = object.parent(); at; at = at->parent()) ++levels;
    return levels;
}

int levelsBelow(const SceneObject& object) {
    int levels = 0;
    for (int i = 0; i < object.childCount(); ++i) levels = std::max(levels, 1 + levelsBelow(*object.child(i)));
    return levels;
}

// All walks go down the stack.
void requireRoom(const std::string& name, const SceneObject& parent, int levels) {
    // Counts the levels above the deepest object that would be added. A new object below a parent
    // with 1999 levels above it makes 2000 and passes; one level more throws.
    constexpr int most = 2000;
    if (levelsAbove(parent) + levels > most) throw ArgumentError("'" + name + "' would lie too deep in the tree");
}

} // namespace

Ref<SceneObject> newObject(std::string name, const Ref<SceneObject>& parent) {
    if (parent) requireRoom(name, *parent, 1);
    auto object = std::make_shared<SceneObject>(std::move(name), true);
    if (SceneObject* above = parent.get()) {
        object->m_parent = above;
        // A child takes over the state of its parent. One made by a hook while the parent is being
        // destroyed is thus leaving too, and its components do not wake.
        object->m_active = above->m_active;
        object->m_leaving = above->m_leaving;
    }
    // siblings() goes by m_parent, so the parent must be set before this.
    object->siblings().push_back(object);
    if (parent) parent->tell(News::children);
    return object.get();
}

std::shared_ptr<SceneObject> newTemplate(std::string name) {
    return std::make_shared<SceneObject>(std::move(name), false);
}

void destroy(const Ref<SceneObject>& object) {
    if (!object || object->m_leaving) return;
    SceneObject& top = *object;
    // With the whole tree marked before the first hook, no component counts as live, and
    // destroying a part of it from a hook returns at once.
    top.walk([](SceneObject& each) { each.m_leaving = true; });

    // Hooks may add components, which only go with the rest.
    for (std::vector<std::shared_ptr<Component>> leaving;; leaving.clear()) {
        // Gathered in a list first, since hooks may change the lists being walked. The rounds go
        // on until one finds no component that is not yet leaving.
        top.walk([&](SceneObject& each) {
            for (const auto& component : each.m_components)
                if (!component->m_leaving) leaving.push_back(component);
        });
        if (leaving.empty()) break;
        // All are turned off before the first is destroyed: A and B get onDisable A, onDisable B,
        // onDestroy A, onDestroy B.
        for (const auto& component : leaving) component->refresh();
        for (const auto& component : leaving)
            if (!component->m_leaving) component->leave(); // else a hook has destroyed what lies above
    }

    top.walk([](SceneObject& each) {
        each.retire();
        for (const auto& component : each.m_components) component->retire();
    });
    // Read before detach(), which clears m_parent.
    const Ref<SceneObject> parent = top.parent();
    world().bury(top.detach());
    if (parent) parent->tell(News::children);
}

// It goes over the child lists themselves, so what visit does must not change the tree.
void SceneObject::walk(auto visit) {
    visit(*this);
    for (const auto& child : m_children) child->walk(visit);
}

Component& SceneObject::attach(std::shared_ptr<Component> component, const ComponentClass& componentClass) {
    component->m_object = this;
    component->m_class = &componentClass;
    // The object gathers the hooks of its components, so tell() can return early when none
    // listens. Destroying a component does not take its bits back, which costs only a vain loop.
    m_hears |= componentClass.hooks;
    return *m_components.emplace_back(std::move(component));
}

void SceneObject::tell(News news) {
    static constexpr std::pair<const char*, void (Component::*)()> hooks[] = {
        {"onParentChanged", &Component::onParentChanged},
        {"onChildrenChanged", &Component::onChildrenChanged},
        {"onPlaced", &Component::onPlaced},
    };
    // News and passes share one word of bits, so the table index starts from News::parent. The
    // table must keep the order of the enum.
    const unsigned bit = 1u << int(news);
    if (!(m_hears & bit)) return;
    const auto& [name, hook] = hooks[int(news) - int(News::parent)];
    // A copy, as hooks may add or destroy components; those destroyed on the way are skipped by
    // their mark.
    for (const auto& component : std::vector(m_components)) {
        if (component->m_leaving || !(component->m_hears & bit)) continue;
        component->m_hears &= ~bit; // what it does inside is no news to it
        component->call(name, [&] { ((*component).*hook)(); });
        component->m_hears |= bit;
    }
}

std::vector<Ref<Component>> SceneObject::components() const { return components<Component>(); }

// Hooks may change the tree and the switches: each step goes by what holds when it comes.
void SceneObject::refreshActive() {
    // A root takes m_inScene in place of a parent, which keeps templates inactive however they are
    // switched.
    const bool active = m_activeSelf && (m_parent ? m_parent->m_active : m_inScene);
    // What lies below depends on this flag alone and its own switches, so an unchanged flag ends
    // the walk.
    if (active == m_active) return;
    m_active = active;
    for (const auto& component : std::vector(m_components)) {
        component->refresh();
        // Told to disabled components as well, for which refresh() changes nothing. The flag is
        // read again because a hook may have switched the object back on.
        if (!m_active) component->objectInactive();
    }
    for (const auto& child : std::vector(m_children)) child->refreshActive();
}

void SceneObject::setActive(bool active) {
    m_activeSelf = active;
    refreshActive();
}

// The tree

std::vector<std::shared_ptr<SceneObject>>& SceneObject::siblings() const {
    return m_parent ? m_parent->m_children : world().roots;
}

std::shared_ptr<SceneObject> SceneObject::detach() {
    // Holds the object while its list lets go of it; without this the erase could free it.
    auto self = std::static_pointer_cast<SceneObject>(shared_from_this());
    auto& all = siblings();
    // The youngest are the most likely to go.
    const auto at = std::find(all.rbegin(), all.rend(), self);
    // A reverse iterator's base lies one element further on, hence the step: for the last of
    // three, base() is the end and next(at).base() is the third. A template is in no list and is
    // not found.
    if (at != all.rend()) all.erase(std::next(at).base());
    m_parent = nullptr;
    return self;
}

void SceneObject::setParent(const Ref<SceneObject>& parent, Keep keep) {
    SceneObject* to = parent.get();
    if (to == m_parent || m_leaving) return;
    if (to && to->isWithin(*this)) throw ArgumentError("'" + name + "' cannot be put below itself");
    if (to) requireRoom(name, *to, 1 + levelsBelow(*this));

    // Read while the old parent is still in place, since all three are worked out through it.
    const Vector3 position = this->position(), scale = this->scale();
    const Quaternion rotation = this->rotation();
    const Ref<SceneObject> from = m_parent;
    const auto self = detach();
    m_parent = to;
    siblings().push_back(self);
    // Put into a tree that is being destroyed, it goes with the rest.
    if (to && to->m_leaving) walk([](SceneObject& each) { each.m_leaving = true; });
    moved();
    if (keep == Keep::worldPlacement) {
        const Vector3 above = to ? to->scale() : Vector3::one;
        // By axis: a world scale of 6 below a parent of 2 becomes 3. A flat axis gives 0 instead
        // of a division by zero.
        const auto part = [](float whole, float above) { return above == 0 ? 0 : whole / above; };
        m_position = localOf(position);
        m_rotation = localOf(rotation);
        m_scale = scale.merged(above, part);
        tell(News::placement); // the same numbers are another place here
    }
    tell(News::parent);
    if (from) from->tell(News::children);
    if (parent) parent->tell(News::children);
    // Comes last, so that hooks for waking or turning off find the new parent and placement.
    refreshActive();
}

Ref<SceneObject> SceneObject::root() const {
    const SceneObject* at = this;
    while (at->m_parent) at = at->m_parent;
    return const_cast<SceneObject*>(at);
}

bool SceneObject::isWithin(const SceneObject& other) const {
    // It starts with the object itself, so setParent() also refuses an object as its own parent.
    for (const SceneObject* at = this; at; at = at->m_parent)
        if (at == &other) return true;
    return false;
}

Ref<SceneObject> SceneObject::child(int index) const {
    if (index < 0 || index >= childCount()) throw IndexError(format("'{0}' has no child {1}", name, index));
    return m_children[index].get();
}

std::vector<Ref<SceneObject>> SceneObject::children() const {
    std::vector<Ref<SceneObject>> children;
    for (const auto& child : m_children) children.push_back(child.get());
    return children;
}

// Gives the length of the list when the object is not in it, as for a template; setSiblingIndex()
// relies on that.
int SceneObject::siblingIndex() const {
    const auto& all = siblings();
    return int(std::find_if(all.begin(), all.end(), [this](const auto& each) { return each.get() == this; }) -
               all.begin());
}

void SceneObject::setSiblingIndex(int index) {
    auto& all = siblings();
    const auto from = all.begin() + siblingIndex();
    if (from == all.end()) return; // a template has no siblings
    const auto to = all.begin() + std::clamp(index, 0, int(all.size()) - 1);
    // Only the stretch between both places shifts. In A B C D, moving A to 2 gives B C A D, and
    // moving D to 1 gives A D B C.
    if (from < to)
        std::rotate(from, from + 1, to + 1);
    else
        std::rotate(to, from, from + 1);
    if (from != to && m_parent) m_parent->tell(News::children);
}

Ref<SceneObject> SceneObject::find(std::string_view path) const {
    const std::string_view first = path.substr(0, path.find('/'));
    for (const auto& child : m_children) {
        if (child->name != first) continue;
        // "Panel/Text" looks for "Text" below the first child named "Panel". If that fails, a
        // second "Panel" is not tried. Inactive children count too.
        return first.size() == path.size() ? Ref<SceneObject>(child.get()) : child->find(path.substr(first.size() + 1));
    }
    return {};
}

// Placement

void SceneObject::moved() {
    // Building a matrix builds those above it first, so a valid one has only valid ones above. The
    // version therefore counts once for many changes between two reads.
    if (!m_matrixValid) return; // nor is any below
    m_matrixValid = false;
    ++m_placementVersion;
    for (const auto& child : m_children) child->moved();
}

void SceneObject::place(const Vector3& position, const Quaternion& rotation, const Vector3& scale) {
    // To the last bit: small steps add up, and what is no number would never be the same.
    const auto same = [](const auto& a, const auto& b) { return std::memcmp(&a, &b, sizeof a) == 0; };
    if (same(position, m_position) && same(rotation, m_rotation) && same(scale, m_scale)) return;
    m_position = position;
    m_rotation = rotation;
    m_scale = scale;
    moved();
    // After moved(), so that a hook asking for the world position gets the new one.
    tell(News::placement);
}

void SceneObject::setLocalPosition(const Vector3& position) { place(position, m_rotation, m_scale); }
void SceneObject::setLocalRotation(const Quaternion& rotation) { place(m_position, normalized(rotation), m_scale); }
void SceneObject::setLocalScale(const Vector3& scale) { place(m_position, m_rotation, scale); }

const Matrix4& SceneObject::localToWorld() const {
    if (!m_matrixValid) {
        m_localToWorld = Matrix4::trs(m_position, m_rotation, m_scale);
        if (m_parent) m_localToWorld = m_parent->localToWorld() * m_localToWorld;
        m_matrixValid = true;
    }
    return m_localToWorld;
}

Matrix4 SceneObject::worldToLocal() const {
    // The inverse of parent times local is inverse local times inverse parent, hence the order.
    // Nothing is kept: each call climbs to the root.
    const Matrix4 local = Matrix4::inverseTrs(m_position, m_rotation, m_scale);
    return m_parent ? local * m_parent->worldToLocal() : local;
}

Vector3 SceneObject::position() const { return localToWorld().column(3).xyz(); }

// Made from the rotations alone, so scales above cannot distort it.
Quaternion SceneObject::rotation() const { return m_parent ? m_parent->rotation() * m_rotation : m_rotation; }

Vector3 SceneObject::scale() const {
    if (!m_parent) return m_scale;
    // Turning the matrix back by the world rotation leaves the scale on its diagonal: 3 below a
    // parent of 2, unturned, reads 6.
    const Matrix4 upright = Matrix4::trs({}, rotation().inverse()) * localToWorld();
    return {upright(0, 0), upright(1, 1), upright(2, 2)};
}

Vector3 SceneObject::localOf(const Vector3& position) const {
    return m_parent ? m_parent->worldToLocal().point(position) : position;
}

Quaternion SceneObject::localOf(const Quaternion& rotation) const {
    // Normalised here because setPlacement() and setParent() store the result as it is.
    return normalized(m_parent ? m_parent->rotation().inverse() * rotation : rotation);
}

void SceneObject::setPosition(const Vector3& position) { place(localOf(position), m_rotation, m_scale); }
void SceneObject::setRotation(const Quaternion& rotation) { place(m_position, localOf(rotation), m_scale); }
void SceneObject::setPlacement(const Vector3& position, const Quaternion& rotation) {
    // Both go through one place(), so listeners hear of one change and not two.
    place(localOf(position), localOf(rotation), m_scale);
}

} // namespace stage
