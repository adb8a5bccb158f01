// What the commands of games may reach: objects of the engine's entities, shown or sounding, and those that the
// controller manager has made. Nothing of the app answers to them.
#pragma once
#include "stage/core/value.h"
#include "stage/scene/scene_object.h"

namespace audio {

// Scripts whose described operations and fields commands may use.
struct SoundScript {
    virtual ~SoundScript() = default;
};

// An active object of this name, or none.
stage::Ref<stage::SceneObject> findCommanded(std::string_view name);

// Those of the object's sound scripts, or that of one. Nothing happens where none has it.
void invoke(const stage::Ref<stage::Referable>& target, std::string_view operation);
// An object or a component; none is fine, one out of reach an argument error.
void turn(const stage::Ref<stage::Referable>& target, bool on);
void setField(const stage::Ref<stage::Referable>& target, std::string_view name, const stage::Value& value);

} // namespace audio
