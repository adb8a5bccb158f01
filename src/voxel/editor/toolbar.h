// Nine slots for what the editor places. A spot type that is chosen in a library goes into the slot that is clicked
// next.
#pragma once
#include "stage/scene/resources.h"
#include "stage/ui/button.h"
#include "stage/ui/image.h"
#include "stage/ui/text.h"
#include "voxel/map/spot_definitions.h"
#include "voxel/only_instance.h"
#include <array>

namespace voxel {

class ToolButton;
class VoxelPrefabButton;

enum class ToolType : std::int32_t { EMPTY = -1, SPOT, PREFAB };

class ToolbarSettings : public stage::SharedAsset {
public:
    std::array<std::string, 9> toolButtonTypes;

    // An emptied slot keeps what it had.
    void SaveToolButton(const ToolButton& toolButton);
    const std::string& GetToolButtonSpotType(int buttonIndex) const {
        return toolButtonTypes.at(std::size_t(buttonIndex));
    }
};

class Toolbar : public OnlyInstance<Toolbar> {
public:
    static constexpr int numOfToolButtons = 9;

    // From the scene. Image 0 of a subtype stands for the type itself.
    stage::Asset<stage::Sprite> defaultBackgroundSprite, activeBackgroundSprite, defaultVoxelSprite;
    stage::Asset<stage::Sprite> defaultSubtypeSprite, selectedSubtypeSprite;
    stage::Asset<ToolbarSettings> toolbarSettings;
    stage::Asset<stage::Template> toolButtonPrefab, toggleSpotTypeLibraryButtonPrefab;
    stage::Ref<SpotDefinitions> spotDefinitions;
    stage::Ref<stage::SceneObject> subtypePanel;
    std::vector<stage::Ref<stage::Image>> subtypeImages;

    std::array<stage::Ref<ToolButton>, numOfToolButtons> toolButtons;
    stage::Ref<ToolButton> curSelectedToolButton;
    int subtypeImageIndex = 0;

    void onStart() override { Init(); }
    void onUpdate() override;
    void Init();

    void OnToolButtonSelected(const stage::Ref<ToolButton>& toolButton);
    void DeselectCurrentToolButton();
    void ShowSubtypePanel(const ToolButton& toolButton);
    void HideSubtypePanel();
    // Empties other slots that hold the same.
    void ResetToolButtonIfNeeded(const ToolButton& buttonToCompare);
    void SaveToolbarSettings(const ToolButton& toolButton) { toolbarSettings->SaveToolButton(toolButton); }
    // 'A' for the first subtype, 0 for none.
    std::uint8_t GetSubtypeId() const { return std::uint8_t(subtypeImageIndex > 0 ? subtypeImageIndex + 64 : 0); }
    // The default one where it has none.
    const stage::Asset<stage::Sprite>& thumbnailOf(const SpotDefinition& definition) const;

private:
    void showNextSubtype();
    void SetDisplaySubtypeImage(int index);
};

class ToolButton : public stage::Script {
public:
    stage::Ref<stage::Image> thumbnail;
    stage::Ref<stage::Text> buttonIndexText;
    stage::Ref<SpotDefinitions> spotDefinitions;
    ToolType toolType = ToolType::EMPTY;
    stage::Ref<VoxelPrefabButton> voxelPrefabButton;

    void onStart() override;

    void OnToolButtonClicked();
    void SetToolButton(bool selected);
    void Reset();
    void RestoreTypeSettings(const std::string& type);
    void SetButtonIndex(int index);
    int GetButtonIndex() const { return buttonIndex; }
    const std::string& GetSpotType() const { return spotType; }
    // None for an empty slot.
    stage::Asset<SpotDefinition> definition() const;

private:
    void hold(const std::string& type, const stage::Asset<stage::Sprite>& picture);

    int buttonIndex = 0;
    std::string spotType;

    DESCRIBE(ToolButton, thumbnail, buttonIndexText)
};

} // namespace voxel
