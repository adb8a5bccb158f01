/*
 * Fills a panel with one button per prefab name and keeps track of the selected one. Creating a
 * button copies the template, enters it under the prefab's name and gives it the next place in the
 * grid. A click goes from the button to the library, which clears the former selection before it
 * marks the new one.
 */
#include "voxel/editor/prefab_library.h"
#include "stage/scene/copy.h"
#include "stage/ui/rect_transform.h"
#include "voxel/editor/cursor_movement.h"
#include "voxel/editor/spot_library.h"

namespace voxel {

stage::Ref<stage::SceneObject> PrefabLibrary::CreateVoxelPrefabButton(std::shared_ptr<const VoxelPrefab> voxelPrefab) {
    // Tested before the copy is made, so a name that is taken leaves the panel unchanged.
    if (IsVoxelPrefabValid(voxelPrefab->name))
        throw stage::KeyTaken("there is a voxel prefab '" + voxelPrefab->name + "' already");
    const auto made = stage::copy(prefabButton->root.get(), prefabsRoot->object());
    made->name = "Btn_Prefab_" + voxelPrefab->name;
    const auto button = made->component<VoxelPrefabButton>();
    button->nameTxt->setText(voxelPrefab->name);
    voxelPrefabButtons.emplace(voxelPrefab->name, button);
    // The name is read before this, since the move leaves voxelPrefab null.
    button->voxelPrefab = std::move(voxelPrefab);
    // The count so far is the new button's index: at 5, with 4 to a row, it comes to x = 110 * 1 +
    // 60 = 170 and y = -60 - 130 * 1 = -190.
    made->component<stage::RectTransform>()->setAnchoredPosition(
        {offsetX * float(prefabsCount % numPrefabsPerRow) + 60,
         -60 - offsetY * float(prefabsCount / numPrefabsPerRow)});
    ++prefabsCount;
    return made;
}

const stage::Ref<VoxelPrefabButton>& PrefabLibrary::GetVoxelPrefabButton(const std::string& prefabName) const {
    const auto button = voxelPrefabButtons.find(prefabName);
    if (button == voxelPrefabButtons.end()) throw stage::KeyMissing("there is no voxel prefab '" + prefabName + "'");
    return button->second;
}

void PrefabLibrary::UpdatePanelSize() {
    // 5 prefabs make 5 / 4 + 1 = 2 rows and a height of 270; the width is kept.
    prefabsRoot->setSizeDelta({prefabsRoot->sizeDelta().x, (offsetY + 5) * float(prefabsCount / numPrefabsPerRow + 1)});
}

void PrefabLibrary::SetSelectedPrefabButton(const stage::Ref<VoxelPrefabButton>& voxelPrefabButton) {
    // Must come first, or picking the selected button again would leave it unselected.
    DeselectCurrentPrefabButton();
    voxelPrefabButton->SetBackgroundImage(true);
    curSelectedPrefabButton = voxelPrefabButton;
}
void PrefabLibrary::DeselectCurrentPrefabButton() {
    if (curSelectedPrefabButton) curSelectedPrefabButton->SetBackgroundImage(false);
    curSelectedPrefabButton = nullptr;
}
void PrefabLibrary::TogglePrefabLibraryPanel() {
    DeselectCurrentPrefabButton();
    prefabLibraryPanel->setActive(!prefabLibraryPanel->activeSelf());
    if (const auto& library = SpotLibrary::Instance()) library->CloseSpotLibraryPanel();
    cursorMovement::leaveTools();
}
void PrefabLibrary::ClosePrefabLibraryPanel() {
    DeselectCurrentPrefabButton();
    prefabLibraryPanel->setActive(false);
}

void VoxelPrefabButton::onStart() {
    object()->component<stage::Button>()->clicked.add({this, &VoxelPrefabButton::onClicked});
}
void VoxelPrefabButton::onClicked() {
    PrefabLibrary::Instance()->SetSelectedPrefabButton(this);
    cursorMovement::leaveTools();
}
void VoxelPrefabButton::SetBackgroundImage(bool selected) {
    // Selection swaps the two colours between background and thumbnail.
    constexpr stage::Color blue{110 / 255.f, 124 / 255.f, 151 / 255.f, 1};
    backgroundImg->setColor(selected ? blue : stage::Color::white);
    thumbnail->setColor(selected ? stage::Color::white : blue);
}

} // namespace voxel
