/*
 * Shows the spot types of one category in a scrolling grid and keeps track of the one that is
 * picked. The adapter holds a model for each type, and the list asks it for rows, whose cells are
 * reused and filled from the models. A pick is therefore kept twice, as a flag in the model and as
 * a reference to the cell, and the library changes both together. A new category rebuilds the
 * models and then reloads the list.
 */
#include "voxel/editor/spot_library.h"
#include "stage/device/platform.h"
#include "stage/scene/scenes.h"
#include "voxel/editor/cursor_movement.h"
#include "voxel/editor/toolbar.h"

namespace voxel {

void SpotLibrary::onUpdate() {
    if (stage::platform().input.wentDown(stage::Key::tab)) ToggleSpotLibraryPanel();
}

void SpotLibrary::ToggleSpotLibraryPanel() {
    DeselectCurrentSpotButton();
    spotLibraryPanel->setActive(!spotLibraryPanel->activeSelf());
    cursorMovement::leaveTools();
}
void SpotLibrary::CloseSpotLibraryPanel() {
    DeselectCurrentSpotButton();
    spotLibraryPanel->setActive(false);
}

void SpotLibrary::DeselectCurrentSpotButton() {
    if (!curSelectedSpotButton) return;
    curSelectedSpotButton->SetBackgroundImage(false);
    // Without this the model would keep its flag, and the next refresh of its row would mark the
    // type again.
    spotTypeLibraryGridAdapter->SetIsItemSelected(curSelectedSpotButton->GetItemIndex(), false);
    curSelectedSpotButton = nullptr;
}
void SpotLibrary::SetSelectedSpotButton(const stage::Ref<SpotButton>& button) {
    DeselectCurrentSpotButton();
    button->SetBackgroundImage(true);
    spotTypeLibraryGridAdapter->SetIsItemSelected(button->GetItemIndex(), true);
    curSelectedSpotButton = button;
}

void SpotLibrary::SetDisplayCategory(SpotTypeCategory category) {
    spotTypeLibraryGridAdapter->SetDisplayCategory(category);
    // The order is that of the category's numbers, as the loop compares the index with
    // int(category).
    const stage::Ref<stage::Image>* const images[] = {&terrainCategoryImage, &ornamentCategoryImage,
                                                      &buildingCategoryImage};
    for (int i = 0; i < 3; ++i)
        (*images[i])->setColor(i == int(category) ? CATEGORY_BTN_ACTIVE_COLOR : stage::Color::clear);
}

// ---- A cell

void SpotButton::SetSpotType(const std::string& name) {
    spotType = name;
    spotTypeTxt->setText(name);
}
void SpotButton::SetThumbnail(const stage::Asset<stage::Sprite>& sprite) {
    thumbnail->setSprite(sprite);
    thumbnail->setColor(stage::Color::white);
}
void SpotButton::SetBackgroundImage(bool selected) {
    const auto& library = SpotLibrary::Instance();
    backgroundImg->setSprite(selected ? library->librarySlotSelectedBackgroundSprite
                                      : library->librarySlotDefaultBackgroundSprite);
}
void SpotButton::OnSpotButtonClicked() {
    SpotLibrary::Instance()->SetSelectedSpotButton(this);
    cursorMovement::leaveTools();
}

void LibrarySlotItemModel::Refresh(int index, const SpotDefinition& definition) {
    itemIndex = index;
    typeName = definition.GetName();
    const auto& library = SpotLibrary::instance();
    // Compared by name, so the mark comes back when the models are rebuilt with the picked type
    // among them. Without a library nothing is marked.
    isSelected = library && library->curSelectedSpotButton && library->curSelectedSpotButton->spotType == typeName;
    thumbnail = Toolbar::Instance()->thumbnailOf(definition);
}

// ---- The grid

void SpotButtonRow::refresh() {
    const auto cells = object()->componentsBelow<SpotButton>(true);
    for (int i = 0; i < int(cells.size()); ++i) {
        // In row 2 with 4 cells these are items 8 to 11; if there are 10 items, the cells for 10
        // and 11 are switched off.
        const std::size_t item = std::size_t(dataIndex) * cells.size() + std::size_t(i);
        cells[std::size_t(i)]->object()->setActive(item < grid->Data.size());
        if (item < grid->Data.size()) grid->UpdateCellViewsHolder(*cells[std::size_t(i)], grid->Data[item]);
    }
}

void SpotTypeLibraryGridAdapter::onStart() {
    spotDefinitions = stage::findObject("VoxelLevel")->component<SpotDefinitions>();
    const auto list = object()->component<stage::RecyclingList>();
    // Rounded up: 10 items at 4 to a row give (10 + 3) / 4 = 3 rows.
    list->setSource({[this] { return (int(Data.size()) + perRow() - 1) / perRow(); },
                     [this](int) { return rowTemplate->root->component<stage::RectTransform>()->sizeDelta().y; },
                     [this, list](int row, int) {
                         const auto cell = list->reuse(rowTemplate->root.get()).as<SpotButtonRow>();
                         // refresh reads both the grid and the row number, so they are set before
                         // it.
                         cell->grid = this;
                         cell->dataIndex = row;
                         cell->refresh();
                         return stage::Ref<stage::RecyclingCell>(cell);
                     }});
    // Last, because it needs the definitions and reloads the list.
    SetDisplayCategory(SpotTypeCategory::Terrain);
}

int SpotTypeLibraryGridAdapter::perRow() const {
    return int(rowTemplate->root->componentsBelow<SpotButton>(true).size());
}

void SpotTypeLibraryGridAdapter::SetDisplayCategory(SpotTypeCategory category) {
    Data.clear();
    // A category without definitions leaves the grid empty. Each model gets its own place in Data
    // as its index, the first one 0.
    if (const auto* const definitions = spotDefinitions->GetSpotDefinitionsBySpotTypeCategory(category))
        for (const auto& definition : *definitions) Data.emplace_back().Refresh(int(Data.size()) - 1, *definition);
    object()->component<stage::RecyclingList>()->reload();
}

void SpotTypeLibraryGridAdapter::SetIsItemSelected(int index, bool selected) {
    if (index >= 0 && index < int(Data.size())) Data[std::size_t(index)].isSelected = selected;
}

void SpotTypeLibraryGridAdapter::UpdateCellViewsHolder(SpotButton& cell, const LibrarySlotItemModel& model) const {
    // It is a type that was picked, not the cell that showed it.
    const auto& library = SpotLibrary::Instance();
    // Comes before SetItemIndex, because deselecting clears the flag at the index the cell still
    // has: if it showed item 3, picked, and now gets item 20, item 3 loses its flag.
    if (model.isSelected)
        library->curSelectedSpotButton = &cell;
    else if (library->curSelectedSpotButton.get() == &cell)
        library->DeselectCurrentSpotButton();
    cell.RemoveOnClickedEvents(); // it may have shown another one
    cell.SetItemIndex(model.itemIndex);
    cell.SetSpotType(model.typeName);
    cell.SetThumbnail(model.thumbnail);
    cell.SetBackgroundImage(model.isSelected);
    // Bound once after each removal, so a click runs the handler a single time however often the
    // cell was reused.
    cell.BindOnClickedEvents();
}

} // namespace voxel
