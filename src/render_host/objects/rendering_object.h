// What one of the engine's object ids stands for.
#pragma once
#include "bridge/wrapper.h"
#include "stage/core/event.h"
#include "stage/graphics/renderer.h"
#include "stage/scene/scene_object.h"
#include <map>
#include <optional>
#include <set>
#include <unordered_map>

namespace render_host {

using Object = stage::Ref<stage::SceneObject>;

enum class eRenderingClass {
    kSimpleMesh, // one mesh
    kLodMesh,    // a group of levels, each with a mesh object below it
    kGeneral,
};

struct RenderingObject {
    // Of mesh entities.
    struct MeshDescriptor {
        int meshId;
        bool lodEnabledInSandbox; // the engine's wish
    };

    int sandboxId = -1;
    Object gameObject; // may be replaced while the entry lives
    eRenderingClass renderingClass = eRenderingClass::kGeneral;
    engine::sGuid sandboxGuid{}; // set for mesh entities
    std::optional<MeshDescriptor> meshDescriptor{};
    bool isSelected = false;
    bool isVisible = true; // as the game has it: an effect that has ended may put itself away
    bool useMaterialPropertyBlock = false;
    stage::ShadowCasting shadowCasting = stage::ShadowCasting::on; // as the game has it, whatever is culled
    std::set<const void*> mergedInto{};                            // see `setMerged`
    std::map<int, int> attachedDecals{};                           // their layers by id

    // The newest decal lies on top.
    void addAttachedDecal(int decal) { attachedDecals.emplace(decal, int(attachedDecals.size())); }
    void modifyAttachedDecalLayer(int decal, int layer) {
        if (const auto at = attachedDecals.find(decal); at != attachedDecals.end()) at->second = layer;
    }
    void removeAttachedDecal(int decal) { attachedDecals.erase(decal); }
    bool hasAttachedDecals() const { return !attachedDecals.empty(); }

    // Its description as a mesh entity; an error for any other.
    MeshDescriptor& mesh() {
        if (!meshDescriptor) throw stage::CastError(stage::format("object {0} is no mesh object", sandboxId));
        return *meshDescriptor;
    }
};

// The objects that are shown, by the engine's ids.
std::unordered_map<int, RenderingObject>& RenderObjects();
std::set<int>& SelectedRenderObjIds(); // ids without an object, too
// None for an id that is not there.
RenderingObject* tryGetRenderObject(int objId);
Object tryGetRenderGameObject(int objId);
// An id that is not there is an error.
Object assertiveGetRenderGameObject(int objId);
// Asked before something is made for an id: a taken one is an error.
void requireFreeId(int objId);
RenderingObject& addRenderObject(RenderingObject object);

// For those who keep something of an object, or follow what becomes of it.
struct ObjectNews {
    stage::Event<int /*id*/> released;
    stage::Event<const Object&> shownOrHidden;
};
ObjectNews& objectNews();

void setLayerRecursive(const Object& object, int layer);
// Whether scenery of many things shows the object in its place. Then the object has no picture of its own; what hangs
// on it stays, and so does what the game says of it.
void setMerged(int objId, const void* scenery, bool merged);

} // namespace render_host
