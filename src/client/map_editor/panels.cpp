/*
 * Builds the panels of the map editor and draws the plates and dashes they need pixel by pixel.
 * The toolbar and the library are run by voxel scripts, which get sprites, templates and
 * references here. A template is filled once, at the time it is made, with the buttons and texts
 * that its scripts refer to. Sizes are in units of the canvas, and the erase button finds its
 * place beside the toolbar by the same constants that give the toolbar its width.
 */
#include "client/map_editor/panels.h"
#include "app/screens/look.h"
#include "client/demo/words.h"
#include "stage/scene/layers.h"
#include "stage/ui/fitters.h"
#include "stage/ui/mask.h"
#include "voxel/editor/cursor_movement.h"
#include "voxel/editor/spot_library.h"
#include "voxel/editor/toolbar.h"

namespace client {

using namespace stage;
namespace look = app::look;
using voxel::SpotLibrary;

namespace {

constexpr Color ground{0.1f, 0.12f, 0.16f, 0.82f}, highlight{1, 0.79f, 0.36f, 1};
constexpr float slotSide = 62, gap = 6, margin = 10;

// Calls look once for each pixel, with the pixel's centre, row by row from y = 0. The border, in
// pixels and equal on all four sides, marks what keeps its shape when the sprite is sliced or
// tiled.
template <class Look> Asset<Sprite> drawn(int side, float border, Look look) {
    const auto texture = makeAsset<Texture>(side, side);
    std::vector<Color> pixels;
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) pixels.push_back(look(Vector2{float(x) + 0.5f, float(y) + 0.5f}));
    texture->setPixels(pixels);
    texture->apply();
    // Otherwise filtering at one edge could mix in pixels from the opposite one.
    texture->wrap = Wrap::clamp;
    return makeAsset<Sprite>(texture, SpriteValues{.border = {border, border, border, border}});
}

// A rounded square with a rim 3 pixels thick. The border of 16 holds the corners of radius 14
// whole, so only the straight middle is stretched.
Asset<Sprite> plate(const Color& fill, const Color& rim) {
    constexpr float side = 48, radius = 14, thick = 3;
    return drawn(int(side), radius + 2, [&](Vector2 at) {
        // How far the point lies outside an inner square that reaches 10 from the centre; zero
        // within it. At (0.5, 24.5) this is (13.5, 0), so inside is 0.5 and the pixel belongs to
        // the rim. At (0.5, 0.5) the length is about 19.1, so inside is negative and the pixel
        // stays clear.
        const Vector2 out = max(Vector2{std::abs(at.x - side / 2), std::abs(at.y - side / 2)} -
                                    Vector2{side / 2 - radius, side / 2 - radius},
                                Vector2());
        const float inside = radius - length(out);
        // The half pixel added here and for the alpha makes each change run over one pixel instead
        // of in steps.
        Color color = lerp(rim, fill, clamp(inside - thick + 0.5f, 0, 1));
        color.a *= clamp(inside + 0.5f, 0, 1);
        return color;
    });
}

Ref<Image> addPlate(const char* name, const UiParent& parent, const Asset<Sprite>& sprite) {
    const auto image = look::part(name, parent)->add<Image>();
    image->setType(ImageType::sliced);
    image->setSprite(sprite);
    return image;
}

// Anchor and pivot are the same corner, so the position is the distance between that corner of the
// part and that of its parent. Up is positive: a part at the top needs a negative y to come down
// into view.
void at(RectTransform& rect, Vector2 corner, Vector2 position, Vector2 size) {
    rect.setAnchor(corner);
    rect.setPivot(corner);
    rect.setAnchoredPosition(position);
    rect.setSizeDelta(size);
}

// Runs fill before it returns, so fill may refer to the caller's locals.
Asset<Template> templateOf(const char* name, const std::function<void(const UiParent&)>& fill) {
    const auto root = newTemplate(name);
    root->layer = layerNumber("UI");
    root->add<RectTransform>();
    fill(root.get());
    return makeAsset<Template>(root);
}

Ref<Image> addThumbnail(const UiParent& parent, float side, Vector2 position) {
    const auto image = look::picture("Thumbnail", parent, side);
    // The slot or cell beneath is what takes the click.
    image->setRaycastTarget(false);
    image->rect().setAnchoredPosition(position);
    return image;
}

Ref<Text> addWords(const UiParent& parent, int size, const std::string& text = {},
                   TextAnchor anchor = TextAnchor::middleCenter) {
    const auto label = look::label("Text", parent, size, look::Weight::regular, look::softPaper, anchor);
    label->setText(text);
    return label;
}

} // namespace

const Asset<Sprite>& plainPlate() {
    struct Plate {
        // Fill and rim have the same colour, so no rim is seen.
        Asset<Sprite> sprite = plate({0.24f, 0.28f, 0.36f, 0.9f}, {0.24f, 0.28f, 0.36f, 0.9f});
    };
    return ofApp<Plate>().sprite;
}
const Asset<Sprite>& chosenPlate() {
    // A type local to its function is distinct from the one of the same name in plainPlate, so
    // ofApp is asked for two different things.
    struct Plate {
        Asset<Sprite> sprite = plate({0.37f, 0.42f, 0.52f, 1}, highlight);
    };
    return ofApp<Plate>().sprite;
}

void addToolbar(const UiParent& canvas, const Ref<voxel::SpotDefinitions>& kinds) {
    const auto bar = look::plate("Toolbar", canvas, ground, 16);
    // Room for ten slots, which are the nine kinds below and the button for the library: 10 * 68 -
    // 6 + 20 makes 694 units, and the height is 82.
    at(bar->rect(), {0.5f, 0}, {0, margin}, {10 * (slotSide + gap) - gap + 2 * margin, slotSide + 2 * margin});
    const auto layout = bar->object()->add<GridLayout>();
    layout->set(&GridLayoutValues::cellSize, {slotSide, slotSide});
    layout->set(&GridLayoutValues::spacing, {gap, gap});
    layout->setChildAlignment(TextAnchor::middleCenter);

    const auto toolbar = bar->object()->add<voxel::Toolbar>();
    toolbar->spotDefinitions = kinds;
    toolbar->defaultBackgroundSprite = plainPlate();
    toolbar->activeBackgroundSprite = chosenPlate();
    toolbar->defaultVoxelSprite = toolbar->defaultSubtypeSprite = loadAsset<Sprite>("Textures/Ui/Ring");
    toolbar->selectedSubtypeSprite = loadAsset<Sprite>("Textures/Ui/Circle");
    toolbar->toolbarSettings = makeAsset<voxel::ToolbarSettings>();
    toolbar->toolbarSettings->toolButtonTypes = {"Grass1", "Rock1",   "Brick1",  "Fence1", "Roof1",
                                                 "Door1",  "Window1", "Stairs1", "Tree1"};

    const auto button = [](const UiParent& root) {
        const auto image = root->add<Image>();
        image->setType(ImageType::sliced);
        image->setSprite(plainPlate());
        look::pressable(root);
    };
    // The references are set on the template's own parts: the thumbnail a little above the middle,
    // the number in the upper left corner.
    toolbar->toolButtonPrefab = templateOf("Slot", [&](const UiParent& root) {
        button(root);
        const auto slot = root->add<voxel::ToolButton>();
        slot->thumbnail = addThumbnail(root, 46, {0, 2});
        slot->buttonIndexText = addWords(root, 14);
        at(slot->buttonIndexText->rect(), {0, 1}, {3, -2}, {16, 18});
    });
    toolbar->toggleSpotTypeLibraryButtonPrefab = templateOf("Library", [&](const UiParent& root) {
        button(root);
        addWords(root, 15, say("Panels"))->rect().stretch();
    });

    // How many looks a kind has, and which of them it is.
    constexpr int most = 4;
    constexpr float dot = 9;
    const auto looks = look::part("Looks", canvas);
    looks->component<RectTransform>()->setSizeDelta({slotSide, dot});
    looks->add<LayoutElement>();
    const auto row = looks->add<HorizontalLayout>();
    row->setChildAlignment(TextAnchor::middleCenter);
    row->set(&LineLayoutValues::spacing, 2);
    row->set(&LineLayoutValues::childForceExpandWidth, false);
    // Four dots of 9 with gaps of 2 take 42 units, which fits into the 62 of a slot.
    for (int i = 0; i < most; ++i) {
        toolbar->subtypeImages.push_back(look::picture("Look", looks, dot));
        toolbar->subtypeImages.back()->setRaycastTarget(false);
    }
    looks->setActive(false);
    toolbar->subtypePanel = looks;
}

UiParent addLibrary(const UiParent& canvas) {
    constexpr Vector2 cell{86, 96};
    constexpr float width = 3 * cell.x + 2 * gap + 2 * margin, head = 34;
    const auto panels = look::filling("Panels", canvas);
    const auto panel = look::plate("Library", panels, ground, 16);
    // The width is 290 and the height 506. After the tabs, the line of advice and the margins, 270
    // by 408 remain for the view: exactly three cells with their gaps, and four rows of 102. A
    // change to one of these sums needs the same change in the offsets of the view below.
    at(panel->rect(), {0, 1}, {margin, -margin}, {width, 4 * (cell.y + gap) + 2 * head + 3 * margin});
    // Has no parent, so it does not go inactive with the panels that it refers to.
    const auto library = newObject("SpotLibrary")->add<SpotLibrary>();
    library->spotLibraryPanel = panels;
    library->librarySlotDefaultBackgroundSprite = plainPlate();
    library->librarySlotSelectedBackgroundSprite = chosenPlate();

    const auto tabs = look::part("Categories", panel->object());
    look::place(*tabs->component<RectTransform>(), {0, 1}, {margin, -margin - head}, {1, 1}, {-margin, -margin});
    tabs->add<HorizontalLayout>();
    // The name serves both as the name of the object and as the words to be shown, by way of say.
    const auto category = [&](const char* name, void (SpotLibrary::*show)()) {
        const auto tab = look::plate(name, tabs, Color::clear, 8);
        // Library and method are captured by value, because the click comes after this function
        // has returned.
        look::pressable(tab->object())->clicked.add([library, show] { (*library.*show)(); });
        const auto label = look::label("Text", tab->object(), 17, look::Weight::semiBold, look::paper);
        label->setText(say(name));
        label->rect().stretch();
        return tab;
    };
    library->terrainCategoryImage = category("Ground", &SpotLibrary::OnTerrainCategoryButtonClicked);
    library->terrainCategoryImage->setColor(SpotLibrary::CATEGORY_BTN_ACTIVE_COLOR); // which shows first
    library->buildingCategoryImage = category("House", &SpotLibrary::OnBuildingCategoryButtonClicked);
    library->ornamentCategoryImage = category("Garden", &SpotLibrary::OnOrnamentCategoryButtonClicked);

    const auto use = addWords(panel->object(), 15, say("Click one, then a slot below"));
    look::place(use->rect(), {0, 0}, {margin, margin}, {1, 0}, {-margin, margin + head});

    const auto view = look::part("View", panel->object())->add<ScrollView>();
    look::place(view->rect(), {0, 0}, {margin, margin + head}, {1, 1}, {-margin, -2 * margin - head});
    view->horizontal = false;
    view->object()->add<RectMask>();
    view->object()->add<Image>()->setColor({1, 1, 1, 0}); // feels finger and wheel between the rows
    const auto content = look::part("Content", view->object())->component<RectTransform>();
    look::place(*content, {0, 1}, {}, {1, 1}, {});
    // With its pivot at the top, the content grows downwards when its height changes, and the
    // first row stays where it is.
    content->setPivot({0, 1});
    view->content = content;
    view->object()->add<RecyclingList>();
    const auto grid = view->object()->add<voxel::SpotTypeLibraryGridAdapter>();
    library->spotTypeLibraryGridAdapter = grid;
    grid->rowTemplate = templateOf("Row", [&](const UiParent& root) {
        // A row is taller than its cells by one gap, which keeps it apart from the next row.
        root->component<RectTransform>()->setSizeDelta({3 * cell.x + 2 * gap, cell.y + gap});
        root->add<voxel::SpotButtonRow>();
        for (int i = 0; i < 3; ++i) {
            const auto place = addPlate("Cell", root, plainPlate());
            // The cells start at 0, 92 and 184, and the last one ends at 270, the width of the
            // row.
            at(place->rect(), {0, 1}, {float(i) * (cell.x + gap), 0}, cell);
            const auto button = place->object()->add<voxel::SpotButton>();
            button->backgroundImg = place;
            button->button = look::pressable(place->object());
            button->thumbnail = addThumbnail(place->object(), 62, {0, 10});
            button->spotTypeTxt = addWords(place->object(), 15);
            // The name has the strip from 2 to 24 units above the lower edge; the thumbnail is
            // moved up by 10 to leave it room.
            look::place(button->spotTypeTxt->rect(), {0, 0}, {2, 2}, {1, 0}, {-2, 24});
        }
    });
    return panels;
}

EraseMode addEraseMode(const UiParent& canvas) {
    constexpr float dash = 12, thick = 4;
    EraseMode mode;
    mode.frame = look::filling("Erasing", canvas)->add<Image>();
    // A square of 48 pixels with dashes of 12 and gaps of 12 along its edges. The coordinate that
    // runs along the edge decides: on the left edge a height of 5.5 is painted, 15.5 is not, and
    // 24.5 is again. Between the borders of 12 lie 24 pixels, one gap and one dash, so the pattern
    // goes on unbroken when that part is repeated.
    mode.frame->setSprite(drawn(int(4 * dash), dash, [](Vector2 at) {
        const bool isEdge = std::min(at.x, at.y) < thick || std::max(at.x, at.y) > 4 * dash - thick;
        const bool isDash =
            std::fmod(std::min(at.x, at.y) < thick ? std::max(at.x, at.y) : std::min(at.x, at.y), 2 * dash) < dash;
        return Color{1, 1, 1, isEdge && isDash ? 1.f : 0.f};
    }));
    mode.frame->setType(ImageType::tiled);
    // It covers the whole canvas and would take the clicks meant for the map.
    mode.frame->setRaycastTarget(false);
    mode.frame->object()->setActive(false);

    mode.button = addPlate("Erase", canvas, plainPlate());
    // This is 360, while the toolbar ends 347 to the right of the middle, so 13 units stay free
    // between them. Half a slot is added because the pivot is in the middle of the button's width.
    // Two margins from below put it level with the slots, which lie one margin inside a bar that
    // is itself one margin up.
    constexpr float besideToolbar = 5 * (slotSide + gap) + 2 * margin;
    at(mode.button->rect(), {0.5f, 0}, {besideToolbar + slotSide / 2, 2 * margin}, {slotSide, slotSide});
    // The instance is looked up at the click, since addMapEditor makes the cursor only after this
    // button.
    look::pressable(mode.button->object())->clicked.add([] { voxel::cursorMovement::instance()->ToggleEraseMode(); });
    addWords(mode.button->object(), 15, say("Erase"))->rect().stretch();
    return mode;
}

// Shows keys and meanings as two texts side by side, not as a table. Their lines match only
// because both have the same size and one line for each hint, so words that contain a line break
// would shift all that follows in one column.
void addHints(const UiParent& panels) {
    constexpr std::pair<const char*, const char*> hints[] = {
        {"Click", "Build"},
        {"Hold and drag", "Build a whole box"},
        {"Space", "Give the box a height"},
        {"1 to 9", "Choose what to build"},
        {"V", "Change its look"},
        {"Backquote (`)", "Erase"},
        {"Z, Y", "Undo, redo"},
        {"Wheel", "Come nearer"},
        {"Shift and drag", "Look at it from all sides"},
        {"Middle button", "Move along"},
        {"Right button", "Look round; W A S D Q E fly"},
        {"Tab", "Hide all this, and show it"},
    };
    const auto panel = look::plate("Hints", panels, ground, 16);
    panel->setRaycastTarget(false); // one builds behind it, too
    at(panel->rect(), {1, 1}, {-margin, -margin}, {});
    look::arrange<HorizontalLayout>(panel->object(), int(margin), 16);
    // The panel starts without a size of its own and takes its width from the texts, whatever
    // their language.
    panel->object()->component<SizeFitter>()->setHorizontal(FitMode::preferred);
    // The pointer to a member picks which half of each pair goes into the column.
    const auto column = [&](const char* std::pair<const char*, const char*>::* part, const Color& color) {
        std::string lines;
        for (const auto& hint : hints) lines += (lines.empty() ? "" : "\n") + say(hint.*part);
        addWords(panel->object(), 15, lines, TextAnchor::upperLeft)->setColor(color);
    };
    column(&std::pair<const char*, const char*>::first, highlight);
    column(&std::pair<const char*, const char*>::second, look::softPaper);
}

} // namespace client
