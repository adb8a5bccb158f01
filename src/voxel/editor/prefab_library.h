// The editor's panel of voxel prefabs: groups of spots under a name.
#pragma once
#include "stage/scene/resources.h"
#include "stage/ui/button.h"
#include "stage/ui/image.h"
#include "stage/ui/text.h"
#include "voxel/map/spot_definitions.h"
#include "voxel/only_instance.h"

namespace voxel {

class VoxelPrefabButton;

struct VoxelPrefab {
    std::string name;
    stage::Int2 size;
    std::vector<SpotInfo> spotInfos;
};

// The buttons are found by prefab name and laid out by prefabsCount; both grow in
// CreateVoxelPrefabButton.
class PrefabLibrary : public OnlyInstance<PrefabLibrary> {
public:
    stage::Ref<stage::SceneObject> prefabLibraryPanel;
    stage::Asset<stage::Template> prefabButton;
    stage::Ref<stage::RectTransform> prefabsRoot; // holds the buttons
    // Must not be 0: the layout divides by it.
    int numPrefabsPerRow = 4;
    // From one button to the next, across and down.
    float offsetX = 110, offsetY = 130;
    // Null while nothing is selected.
    stage::Ref<VoxelPrefabButton> curSelectedPrefabButton;

    int GetPrefabsCount() const { return prefabsCount; }
    // A name that is there already is an error.
    stage::Ref<stage::SceneObject> CreateVoxelPrefabButton(std::shared_ptr<const VoxelPrefab> voxelPrefab);
    // True says that the name has a button already, so a new prefab needs a name for which this is
    // false.
    bool IsVoxelPrefabValid(const std::string& prefabName) const { return voxelPrefabButtons.contains(prefabName); }
    // Throws if the name is unknown; ask IsVoxelPrefabValid first.
    const stage::Ref<VoxelPrefabButton>& GetVoxelPrefabButton(const std::string& prefabName) const;
    // Call it after adding buttons, as CreateVoxelPrefabButton doesn't change the panel's size.
    void UpdatePanelSize();

    void SetSelectedPrefabButton(const stage::Ref<VoxelPrefabButton>& voxelPrefabButton);
    void DeselectCurrentPrefabButton();
    void TogglePrefabLibraryPanel();
    void ClosePrefabLibraryPanel();

private:
    int prefabsCount = 0;
    std::map<std::string, stage::Ref<VoxelPrefabButton>> voxelPrefabButtons;
};

class VoxelPrefabButton : public stage::Script {
public:
    // Set by PrefabLibrary once the button is copied; shared and read-only.
    std::shared_ptr<const VoxelPrefab> voxelPrefab;
    stage::Ref<stage::Image> backgroundImg, thumbnail;
    stage::Ref<stage::Text> nameTxt;

    void onStart() override;
    void SetBackgroundImage(bool selected);

private:
    void onClicked();

    DESCRIBE(VoxelPrefabButton, backgroundImg, thumbnail, nameTxt)
};

} // namespace voxel
