#pragma once
#include "stage/scene/scene_object.h"
#include <functional>

namespace ui {

// "Prefabs/Ui/Runtime/" and the name. It is built when it is first asked for.
void addTemplate(const std::string& name, std::function<void(stage::SceneObject& root)> build);
void addTemplates();
void addControlTemplates(); // of what can be touched

} // namespace ui
