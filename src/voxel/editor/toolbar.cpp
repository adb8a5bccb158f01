/*
 * Builds the bar of slots, lets a click or a digit key fill or select one, and steps through the
 * subtypes of the selected slot. Toolbar::Init makes the slots and restores what toolbarSettings
 * holds; after that, ToolButton::OnToolButtonClicked decides what a click means. The slots call
 * back into the Toolbar instance, which keeps what they share: the selected slot, the subtype
 * index and one subtype panel that moves from slot to slot. That is why the old slot has to be
 * deselected before a new one shows the panel.
 */
#include "voxel/editor/toolbar.h"
#include "stage/device/platform.h"
#include "stage/scene/copy.h"
#include "stage/ui/rect_transform.h"
#include "voxel/editor/cursor_movement.h"
#include "voxel/editor/prefab_library.h"
#include "voxel/editor/spot_library.h"

namespace voxel {

using stage::Key;

void ToolbarSettings::SaveToolButton(const ToolButton& toolButton) {
    // at() throws for an index outside 0 to 8, so a slot needs its index before it is saved.
    std::string& saved = toolButtonTypes.at(std::size_t(toolButton.GetButtonIndex()));
    if (toolButton.toolType == ToolType::SPOT) saved = toolButton.GetSpotType();
    if (toolButton.toolType == ToolType::PREFAB) saved = toolButton.voxelPrefabButton->voxelPrefab->name;
}

void Toolbar::Init() {
    for (int i = 0; i < numOfToolButtons; ++i) {
        const auto slot = stage::copy(toolButtonPrefab->root.get(), object());
        slot->name = stage::format("ToolButton_{0}", i);
        const auto button = slot->component<ToolButton>();
        // A copy without the script leaves a null entry in toolButtons, which later loops over the
        // slots test for.
        if (!button) continue;
        button->spotDefinitions = spotDefinitions;
        button->SetButtonIndex(i);
        toolButtons[std::size_t(i)] = button;
    }
    const auto toggle = stage::copy(toggleSpotTypeLibraryButtonPrefab->root.get(), object());
    if (const auto button = toggle->component<stage::Button>())
        button->clicked.add([] {
            // Looked up at the click and not captured, so the library may appear after the toolbar
            // or be absent.
            if (const auto& library = SpotLibrary::Instance()) library->ToggleSpotLibraryPanel();
        });
    // Restoring reads the spotDefinitions given to the slots above, so it has to follow that loop.
    for (int i = 0; i < numOfToolButtons; ++i)
        if (const auto& button = toolButtons[std::size_t(i)])
            button->RestoreTypeSettings(toolbarSettings->GetToolButtonSpotType(i));
}

void Toolbar::onUpdate() {
    const stage::Input& input = stage::platform().input;
    for (int i = 0; i < numOfToolButtons; ++i)
        if (input.wentDown(Key('1' + i))) {
            // The key takes the same route as a mouse click, so '3' acts on index 2. After the
            // break, at most one slot reacts per frame, the lowest digit winning.
            toolButtons[std::size_t(i)]->OnToolButtonClicked();
            break;
        }
    const auto& editor = cursorMovement::instance();
    // The states are compared by address: the key counts only while the cursor is in its
    // spot-adding state.
    if (input.wentDown(Key('v')) && editor && &editor->CurrentState() == &editor->spotAddingState &&
        curSelectedToolButton)
        showNextSubtype();
}

void Toolbar::showNextSubtype() {
    const auto definition = curSelectedToolButton->definition();
    if (!definition || definition->subtypeThumbnails.empty()) return;
    // One more step than there are subtypes, because 0 is the type itself: with 3 thumbnails the
    // index runs 0, 1, 2, 3, 0, and index 3 shows thumbnail 2.
    subtypeImageIndex = (subtypeImageIndex + 1) % (int(definition->subtypeThumbnails.size()) + 1);
    curSelectedToolButton->thumbnail->setSprite(subtypeImageIndex
                                                    ? definition->subtypeThumbnails[std::size_t(subtypeImageIndex) - 1]
                                                    : thumbnailOf(*definition));
    SetDisplaySubtypeImage(subtypeImageIndex);
}

const stage::Asset<stage::Sprite>& Toolbar::thumbnailOf(const SpotDefinition& definition) const {
    return definition.thumbnail ? definition.thumbnail : defaultVoxelSprite;
}

void Toolbar::SetDisplaySubtypeImage(int index) {
    for (int k = 0; k < int(subtypeImages.size()); ++k)
        subtypeImages[std::size_t(k)]->setSprite(k == index ? selectedSubtypeSprite : defaultSubtypeSprite);
}

// Deselecting comes first because it hides the shared panel and sets the subtype index to 0; done
// later, it would hide the panel just shown. Don't pass curSelectedToolButton itself: the
// reference would be null after the first call.
void Toolbar::OnToolButtonSelected(const stage::Ref<ToolButton>& toolButton) {
    DeselectCurrentToolButton();
    toolButton->SetToolButton(true);
    curSelectedToolButton = toolButton;
}
void Toolbar::DeselectCurrentToolButton() {
    if (curSelectedToolButton) curSelectedToolButton->SetToolButton(false);
    curSelectedToolButton = nullptr;
}

void Toolbar::ShowSubtypePanel(const ToolButton& toolButton) {
    // Moving the panel under the slot makes it follow that slot; its rectangle is then set anew
    // relative to the new parent.
    subtypePanel->setParent(toolButton.object(), stage::Keep::localPlacement);
    if (const auto rect = subtypePanel->component<stage::RectTransform>()) {
        rect->setPivot({0.5f, 0});
        rect->setAnchor({0.5f, 0});
        rect->setAnchoredPosition({0, 6});
    }
    const auto definition = toolButton.definition();
    const int subtypes = definition ? int(definition->subtypeThumbnails.size()) : 0;
    // A type without subtypes leaves the panel inactive, as HideSubtypePanel left it.
    if (!subtypes) return;
    subtypePanel->setActive(true);
    for (int k = 0; k < int(subtypeImages.size()); ++k)
        subtypeImages[std::size_t(k)]->object()->setActive(k <= subtypes);
}
void Toolbar::HideSubtypePanel() {
    for (const auto& image : subtypeImages) image->object()->setActive(false);
    // With the index back at 0, GetSubtypeId gives 0 and the next selected slot starts at the type
    // itself.
    subtypeImageIndex = 0;
    SetDisplaySubtypeImage(0);
    subtypePanel->setActive(false);
}

// Keeps a type in one slot at a time. The button must already hold its new content, since that is
// what the others are compared with.
void Toolbar::ResetToolButtonIfNeeded(const ToolButton& buttonToCompare) {
    for (const auto& other : toolButtons) {
        if (!other || other.get() == &buttonToCompare || other->toolType != buttonToCompare.toolType) continue;
        if (other->toolType == ToolType::PREFAB ? other->voxelPrefabButton == buttonToCompare.voxelPrefabButton
                                                : other->GetSpotType() == buttonToCompare.GetSpotType())
            other->Reset();
    }
}

// ---- A slot

void ToolButton::onStart() {
    // A slot that RestoreTypeSettings filled before its start keeps its picture.
    if (toolType == ToolType::EMPTY && spotType.empty()) thumbnail->object()->setActive(false);
    object()->component<stage::Button>()->clicked.add({this, &ToolButton::OnToolButtonClicked});
}

stage::Asset<SpotDefinition> ToolButton::definition() const {
    return spotType.empty() ? nullptr : spotDefinitions->GetSpotDefinitionByName(spotType);
}

void ToolButton::hold(const std::string& type, const stage::Asset<stage::Sprite>& picture) {
    toolType = ToolType::SPOT;
    spotType = type;
    thumbnail->setSprite(picture);
    thumbnail->object()->setActive(true);
}

void ToolButton::OnToolButtonClicked() {
    const auto& toolbar = Toolbar::instance();
    const auto& library = SpotLibrary::instance();
    // A pending choice in the library takes precedence: the click fills the slot without selecting
    // it. Clearing that choice at the end lets the next click select.
    if (library && library->curSelectedSpotButton) {
        hold(library->curSelectedSpotButton->spotType, library->curSelectedSpotButton->thumbnail->sprite());
        toolbar->ResetToolButtonIfNeeded(*this);
        toolbar->SaveToolbarSettings(*this);
        return library->DeselectCurrentSpotButton();
    }
    if (toolType != ToolType::SPOT || spotType.empty()) return;
    const auto& editor = cursorMovement::instance();
    editor->SetCurrentSpotType(*this);
    // The cursor may keep another type, so the slot is shown as selected only if the cursor really
    // took this one.
    if (editor->currentSpotType == spotType) toolbar->OnToolButtonSelected(this);
}

void ToolButton::SetToolButton(bool selected) {
    const auto& toolbar = Toolbar::instance();
    object()->component<stage::Image>()->setSprite(selected ? toolbar->activeBackgroundSprite
                                                            : toolbar->defaultBackgroundSprite);
    if (selected) return toolbar->ShowSubtypePanel(*this);
    toolbar->HideSubtypePanel();
    // Puts the type's own picture back, as showNextSubtype may have left that of a subtype.
    if (const auto held = definition()) thumbnail->setSprite(toolbar->thumbnailOf(*held));
}

void ToolButton::Reset() {
    // Compared before spotType is cleared below, so that the cursor stops placing a type whose
    // slot is emptied.
    if (const auto& editor = cursorMovement::instance(); editor && editor->currentSpotType == spotType)
        editor->currentSpotType.clear();
    toolType = ToolType::EMPTY;
    spotType.clear();
    voxelPrefabButton = nullptr;
    thumbnail->object()->setActive(false);
    // With spotType empty, definition() is null here and the hidden thumbnail gets no new picture.
    SetToolButton(false);
    Toolbar::instance()->SaveToolbarSettings(*this);
}

void ToolButton::RestoreTypeSettings(const std::string& type) {
    if (type.empty()) return;
    // A saved name that the definitions don't know leaves the slot empty.
    if (const auto known = spotDefinitions->GetSpotDefinitionByName(type))
        hold(type, Toolbar::instance()->thumbnailOf(*known));
}

void ToolButton::SetButtonIndex(int index) {
    buttonIndex = index;
    // Shown from 1 on, to match the digit key: index 0 reads "1".
    buttonIndexText->setText(std::to_string(index + 1));
}

} // namespace voxel
