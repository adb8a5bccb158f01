// The editor's panel of spot types, one category at a time. What is picked here goes into a slot of the toolbar.
#pragma once
#include "stage/scene/resources.h"
#include "stage/ui/button.h"
#include "stage/ui/image.h"
#include "stage/ui/recycling_list.h"
#include "stage/ui/text.h"
#include "voxel/map/spot_definitions.h"
#include "voxel/only_instance.h"

namespace voxel {

class SpotButton;
class SpotTypeLibraryGridAdapter;

class SpotLibrary : public OnlyInstance<SpotLibrary> {
public:
    static constexpr stage::Color CATEGORY_BTN_ACTIVE_COLOR{135 / 255.f, 166 / 255.f, 199 / 255.f, 1};

    stage::Ref<stage::SceneObject> spotLibraryPanel;
    // Null while nothing is picked. The cell can be given another type, so UpdateCellViewsHolder
    // sets or clears this as cells are filled.
    stage::Ref<SpotButton> curSelectedSpotButton;
    stage::Asset<stage::Sprite> librarySlotDefaultBackgroundSprite, librarySlotSelectedBackgroundSprite;
    stage::Ref<stage::Image> terrainCategoryImage, ornamentCategoryImage, buildingCategoryImage;
    stage::Ref<SpotTypeLibraryGridAdapter> spotTypeLibraryGridAdapter;

    void onUpdate() override;

    void ToggleSpotLibraryPanel();
    void CloseSpotLibraryPanel();
    void DeselectCurrentSpotButton();
    void SetSelectedSpotButton(const stage::Ref<SpotButton>& button);

    void OnTerrainCategoryButtonClicked() { SetDisplayCategory(SpotTypeCategory::Terrain); }
    void OnOrnamentCategoryButtonClicked() { SetDisplayCategory(SpotTypeCategory::Ornament); }
    void OnBuildingCategoryButtonClicked() { SetDisplayCategory(SpotTypeCategory::Building); }
    // Changes the models in the grid and then the colours of the three category images.
    void SetDisplayCategory(SpotTypeCategory category);
};

// A cell of the grid that is filled again and again with different types; what must outlast that
// is kept in LibrarySlotItemModel.
class SpotButton : public stage::Script {
public:
    // Compared with the names of new models to find the picked one again.
    std::string spotType;
    stage::Ref<stage::Text> spotTypeTxt;
    stage::Ref<stage::Image> backgroundImg, thumbnail;
    stage::Ref<stage::Button> button;

    void SetSpotType(const std::string& name);
    void SetThumbnail(const stage::Asset<stage::Sprite>& sprite);
    void SetBackgroundImage(bool selected);
    int GetItemIndex() const { return itemIndex; }
    void SetItemIndex(int index) { itemIndex = index; }
    void BindOnClickedEvents() { button->clicked.add({this, &SpotButton::OnSpotButtonClicked}); }
    void RemoveOnClickedEvents() { button->clicked.remove({this, &SpotButton::OnSpotButtonClicked}); }
    void OnSpotButtonClicked();

private:
    // Place in the adapter's Data; -1 until a model is shown.
    int itemIndex = -1;

    DESCRIBE(SpotButton, spotTypeTxt, backgroundImg, thumbnail, button)
};

// What a cell shows of one spot type. It stays in Data while cells come and go.
struct LibrarySlotItemModel {
    std::string typeName;
    stage::Asset<stage::Sprite> thumbnail;
    bool isSelected = false;
    int itemIndex = -1;

    void Refresh(int index, const SpotDefinition& definition);
};

// A line of the grid: as many cells as its template has below it.
class SpotButtonRow : public stage::RecyclingCell {
public:
    void refresh() override;
    // Not owned; the adapter sets it before it calls refresh.
    SpotTypeLibraryGridAdapter* grid = nullptr;
};

// Stands on the list's object.
class SpotTypeLibraryGridAdapter : public stage::Script {
public:
    // One entry per type of the shown category; its position equals its itemIndex.
    std::vector<LibrarySlotItemModel> Data;
    stage::Asset<stage::Template> rowTemplate; // a SpotButtonRow with SpotButtons below it
    stage::Ref<SpotDefinitions> spotDefinitions;

    void onStart() override;
    // Needs spotDefinitions, which onStart finds.
    void SetDisplayCategory(SpotTypeCategory category);
    // Changes the model alone; the cell is painted by the caller. An index out of range is
    // ignored.
    void SetIsItemSelected(int index, bool selected);
    void UpdateCellViewsHolder(SpotButton& cell, const LibrarySlotItemModel& model) const;

private:
    // Counted in the template, which needs at least one SpotButton, since the row count is divided
    // by this.
    int perRow() const;
};

} // namespace voxel
