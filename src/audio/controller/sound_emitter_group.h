// Sounds that come from whichever of several places is nearest to the listener: locators of one tag make a group, and a
// closest-object follows the nearest of them. In games each sound source is a locator, and its name the tag: a brook is
// a row of sources of that name.
#pragma once
#include "audio/controller/parameter_text.h"
#include "stage/core/maths.h"
#include "stage/physics/ray_cast.h"
#include "stage/scene/script.h"
#include <map>

namespace audio {

class BGMController;
class BGMSoundGroupLocator;

// The locators of a group have levels, called priorities.
struct SoundEmitterGroup {
    struct Level {
        std::vector<stage::Ref<BGMSoundGroupLocator>> locators; // without any it is not in use
        std::optional<stage::Vector3> nearest;
    };
    float LerpRatio = SoundStatic::LerpRatio;
    std::map<std::int32_t, Level> levels;
    std::optional<stage::Vector3> ClosetLocation; // of all levels in use

    bool inUse() const { return end(true); }
    // Where a closest-object of this type is to stand, or none.
    std::optional<stage::Vector3> placeOf(const ClosetType& type) const;

private:
    // The lowest or highest level in use, or none.
    const Level* end(bool highest) const;
};

struct GameObjectWithPriority {
    stage::Ref<stage::SceneObject> gameObject;
    bool AutoDisable = false;
    ClosetType type;
    std::string Tag; // of its group
};

enum class LocateType : std::int32_t { Default, Self, Target };

class BGMSoundGroupLocator : public stage::Script {
public:
    explicit BGMSoundGroupLocator(std::string tag = {}) : Tag(std::move(tag)) {}

    LocateType locateType = LocateType::Default;
    stage::Ref<BGMController> bgmController; // told how to find a locator that stands for itself
    bool useCollider = false;                // the nearest point of its surface counts
    float LocatorLerpRatio = 1;
    std::string Tag;
    std::int32_t priority = 0;
    stage::Ref<stage::Collider> bindCollider;

    const stage::Ref<stage::Collider>& GetCollider();
    stage::Vector3 nearestTo(const stage::Vector3& place);

    void onEnable() override;
    void onDisable() override;

private:
    bool initialized = false, setted = false;

    DESCRIBE(BGMSoundGroupLocator, locateType, bgmController, useCollider, LocatorLerpRatio, Tag, priority,
             bindCollider)
};

} // namespace audio
