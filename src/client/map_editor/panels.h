// What the map editor has on the screen.
#pragma once
#include "stage/ui/image.h"
#include "voxel/map/spot_definitions.h"

namespace client {

using UiParent = stage::Ref<stage::SceneObject>;

// Plates in their own colours, for scripts that show by a sprite what is chosen.
const stage::Asset<stage::Sprite>& plainPlate();
const stage::Asset<stage::Sprite>& chosenPlate();

void addToolbar(const UiParent& canvas, const stage::Ref<voxel::SpotDefinitions>& kinds);
// Answers what is hidden and shown with it.
UiParent addLibrary(const UiParent& canvas);
struct EraseMode {
    stage::Ref<stage::Image> button, frame;
};
EraseMode addEraseMode(const UiParent& canvas);
void addHints(const UiParent& panels);

} // namespace client
