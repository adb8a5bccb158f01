// Copies of objects, and messages to scripts: both go by what the classes describe.
#pragma once
#include "stage/scene/scene_object.h"

namespace stage {

class Value;

// A copy of a template or of a live object, with "(Clone)" behind its name. Described fields are taken over before
// anything wakes, references inside the tree point to their twins, all else starts anew. It keeps its local placement.
Ref<SceneObject> copy(const Ref<SceneObject>& original, const Ref<SceneObject>& parent = {});
Ref<SceneObject> copy(const Ref<SceneObject>& original, const Vector3& position, const Quaternion& rotation);

// Reaches every script of the object and below it that has opened the operation, inactive ones too; none need have.
void broadcast(const Ref<SceneObject>& object, std::string_view operation, const Value& value);
// To the object's own scripts; answers how many have it.
int tell(const Ref<SceneObject>& object, std::string_view operation, const Value& value);
// To the scripts of the first active object of that name that has the operation. A miss is logged.
void sendMessage(std::string_view objectName, std::string_view operation, const std::string& text);

} // namespace stage
