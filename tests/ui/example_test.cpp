// A page to look at, with every control: page_landscape.png and page_portrait.png beside the test program.
#include "stage/core/files.h"
#include "stage/graphics/image_codec.h"
#include "stage/scene/resources.h"
#include "stage/ui/canvas.h"
#include "stage/ui/canvas_scaler.h"
#include "stage/ui/control_factory.h"
#include "stage/ui/mask.h"
#include "stage/ui/recycling_list.h"
#include "stage/ui/rich_text.h"
#include "stage/ui/soft_mask.h"
#include "stage/ui/start.h"
#include "support/picture.h"
#include "ui/sandbox/bold_outline.h"
#include "ui/sandbox/vertical_text.h"

using namespace stage;

namespace {

constexpr Color ink{0.2f, 0.2f, 0.2f, 1}, blue{0.2f, 0.5f, 0.95f, 1}, orange{0.98f, 0.6f, 0.2f, 1},
    green{0.25f, 0.72f, 0.48f, 1}, red{0.92f, 0.35f, 0.35f, 1};

class ExamplePage : public PictureTest, public testing::WithParamInterface<const char*> {
protected:
    ExamplePage() {
        startUi(app);
        // The parameter is a plain character pointer; wrapping one side in std::string makes this
        // compare the letters and not the addresses.
        platform.screen.resize(GetParam() == std::string("landscape") ? Int2{2000, 1000} : Int2{1000, 2000});
        step();
        camera->clear = CameraClear::color;
        camera->background = {0.86f, 0.89f, 0.94f, 1};
        canvas = newObject("page")->add<Canvas>();
        const auto scaler = canvas->object()->add<CanvasScaler>();
        scaler->set(&CanvasScalerValues::mode, ScaleMode::screenSize);
        scaler->set(&CanvasScalerValues::referenceResolution, {640, 640});
        // With expand, the smaller ratio of screen to reference sets the scale: 2000 x 1000 gives
        // 1000 / 640, hence a canvas of 1280 x 640. Inside the padding that holds four columns (4
        // * 290 + 3 * 15 = 1205) and three rows (600). Upright it is two columns and six rows.
        // Both make twelve places, as many as the page fills, so a further card needs smaller
        // cells.
        scaler->set(&CanvasScalerValues::screenMatch, ScreenMatch::expand);
        const auto grid = canvas->object()->add<GridLayout>();
        grid->setPadding({20, 20, 20, 20});
        grid->setChildAlignment(TextAnchor::middleCenter);
        grid->set(&GridLayoutValues::cellSize, {290, 190});
        grid->set(&GridLayoutValues::spacing, {15, 15});
    }

    // Its content is laid out in a column.
    Ref<SceneObject> card(const char* title) const {
        const auto card = makePanel(canvas->object());
        card->setColor(Color::white);
        const auto label = text(title, 15, card->object());
        label->set(&TextSettings::font, loadAsset<Font>("Font/Poppins-SemiBold"));
        label->rect().setFromEdge(Axis::horizontal, 14, 260);
        label->rect().setFromEdge(Axis::vertical, 8, 24);
        const auto content = newObject("content", card->object());
        // The margins leave 290 - 28 = 262 by 190 - 48 = 142 for the content. Sizes further down
        // are chosen to fit these two numbers. The title ends at 8 + 24 = 32, above the 36 kept
        // free for it.
        content->add<RectTransform>()->stretch();
        content->component<RectTransform>()->setOffsetMin({14, 12});
        content->component<RectTransform>()->setOffsetMax({-14, -36});
        return content;
    }
    // It returns the object that it was given, not the layout, so that it can be wrapped around
    // card(). The layout leaves heights alone, which is why callers set them on their controls.
    static Ref<SceneObject> column(const Ref<SceneObject>& content) {
        const auto column = content->add<VerticalLayout>();
        column->set(&LineLayoutValues::spacing, 8);
        column->set(&LineLayoutValues::childControlHeight, false);
        column->set(&LineLayoutValues::childForceExpandHeight, false);
        return content;
    }
    static Ref<Text> text(const std::string& content, int size, const Ref<SceneObject>& parent) {
        const auto text = makeText(parent);
        text->set(&TextSettings::size, size);
        text->setText(content);
        return text;
    }
    // The control must have a text below it already, as the ones made by the factory here do. The
    // word `template` is needed because the type of the control is a parameter.
    template <class Control> static void label(const Ref<Control>& control, const char* content) {
        control->object()->template componentBelow<Text>()->setText(content);
    }

    void addControls();
    void addTexts() const;
    void addPictures() const;
    void addJoystick() const;
    void addLists();
    void addTiltedCanvas();

    Ref<Canvas> canvas;
    Ref<Dropdown> opened;
    // The source of the long list reaches this through `this` whenever it needs a cell, so the
    // template has to live as long as the list asks for cells.
    std::shared_ptr<SceneObject> cellTemplate = newTemplate("cell");
};

void ExamplePage::addControls() {
    const auto buttons = column(card("Buttons"));
    const char* names[] = {"Play now", "Pressed", "Not yet"};
    for (int i = 0; i < 3; ++i) {
        const auto button = makeButton(buttons);
        button->rect().setSizeDelta({0, 36});
        label(button, names[i]);
        PointerData data;
        // There is no matching onPointerUp, so the button still looks pressed when the picture is
        // taken.
        if (i == 1) button->onPointerDown(data);
        if (i == 2) button->setInteractable(false);
    }

    const auto toggles = column(card("Toggles"));
    const auto group = toggles->add<ToggleGroup>();
    const char* qualities[] = {"Smooth", "Balanced", "Beautiful"};
    for (int i = 0; i < 4; ++i) {
        const auto toggle = makeToggle(toggles);
        toggle->rect().setSizeDelta({0, 24});
        label(toggle, i < 3 ? qualities[i] : "Sound");
        // The first three are one choice, of which just the middle one is on before they join the
        // group. The fourth, "Sound", stays out of the group and keeps the state that it was made
        // with.
        if (i < 3) toggle->setOn(i == 1);
        if (i < 3) toggle->setGroup(group);
    }

    const auto sliders = column(card("Sliders and bars"));
    // Both ends and a value between them, as the handle is most likely to be misplaced at the
    // ends.
    for (const float value : {0.0f, 0.65f, 1.0f}) makeSlider(sliders)->setValue(value);
    const auto bar = makeScrollBar(sliders);
    bar->setValue(0.5f);

    const auto choices = column(card("A choice"));
    // Kept in a member, because the test opens it only after the whole page has been laid out.
    opened = makeDropdown(choices);
    opened->rect().setSizeDelta({0, 34});
    opened->setOptions({{"Europe", {}}, {"Asia 亚洲", {}}, {"America", {}}});
    opened->setValue(1);

    const auto fields = column(card("Text fields"));
    // The empty field shows how it looks without content; the check at the end passes over texts
    // that are empty.
    for (const char* content : {"", "Windmill 风车"}) {
        const auto field = makeInputField(fields);
        field->rect().setSizeDelta({0, 36});
        field->setText(content);
    }
}

void ExamplePage::addTexts() const {
    const auto across = text("The quick <b>brown</b> fox jumps over the <color=#E05050FF>lazy</color> dog. "
                             "<size=20>Sphinx</size> of black quartz, <i>judge my vow</i>.\n"
                             "敏捷的棕色狐狸跳过了懒狗。天地玄黄，宇宙洪荒。",
                             15, card("Text, 文字"));
    across->rect().stretch();

    const auto rich = newObject("rich", across->object()->parent())->add<RichText>();
    rich->rect().setFromEdge(Axis::horizontal, 0, 262);
    // It begins at 100 and is 42 high, so it ends exactly at the 142 that the content has. The
    // text above it is stretched over the same content and has to stay clear of it.
    rich->rect().setFromEdge(Axis::vertical, 100, 42);
    // Designated initialisers must keep the order in which the members are declared. Only the two
    // lower corners get a colour; the upper ones keep their default, which makes the gradient
    // visible.
    rich->setSettings({.font = loadAsset<FieldFont>("TMPFont/Vorko_UI_CN_Regular SDF"),
                       .fontSize = 34,
                       .enableVertexGradient = true,
                       .colorGradientBottomLeft = orange,
                       .colorGradientBottomRight = orange,
                       .alignment = RichAlign::flush | RichAlign::middle});
    rich->setText("<i>Rich</i> <u>text</u>, 华丽");
    // The outline is set on a copy, so that other users of the original material keep their look.
    const auto look = rich->material()->copy();
    look->set("_OutlineColor", ink);
    look->set("_OutlineWidth", 0.5f);
    look->set("_FaceDilate", 0.3f);
    rich->setMaterial(look);

    // Five lines become five columns; the Latin ones show what happens to letters that are not
    // usually written downwards.
    const auto down = text("天地玄黄\n宇宙洪荒\n日月盈昃\nLatin\ntoo", 20, card("Text in columns"));
    down->rect().stretch();
    down->set(&TextSettings::font, loadAsset<Font>("Font/pingfang-regular"));
    down->object()->add<ui::VerticalText>();
}

void ExamplePage::addPictures() const {
    const auto shapes = card("Outlined shapes")->add<GridLayout>();
    shapes->set(&GridLayoutValues::cellSize, {50, 50});
    shapes->set(&GridLayoutValues::spacing, {18, 18});
    shapes->setChildAlignment(TextAnchor::middleCenter);
    const char* names[] = {"Square", "Circle", "EquilateralTriangle", "RightTriangle"};
    const Color colors[] = {blue, orange, green, red};
    // The remainder picks shape, colour and kind of corner together, and the half picks the
    // thickness: i = 5 is an orange circle with the second kind of corner and an outline of 8.
    // Four cells of 50 with gaps of 18 take 254 of the 262, so the thick outlines come to lie
    // below the thin ones.
    for (int i = 0; i < 8; ++i) {
        const auto shape = makeImage(shapes->object());
        shape->setSprite(loadAsset<Sprite>(std::string("Textures/Ui/") + names[i % 4]));
        shape->setColor(colors[i % 4]);
        const auto outline = shape->object()->add<ui::BoldOutline>();
        outline->setSharpType(ui::SharpType(i % 4));
        outline->setColor(ink);
        outline->setDistance(i < 4 ? Vector2{3, 3} : Vector2{8, 8});
    }

    const auto masks = card("Masks and fillings")->add<GridLayout>();
    // Three cells and two gaps are 3 * 80 + 2 * 11 = 262, the full width; anything wider would
    // break the row.
    masks->set(&GridLayoutValues::cellSize, {80, 80});
    masks->set(&GridLayoutValues::spacing, {11, 11});
    masks->setChildAlignment(TextAnchor::middleCenter);
    for (const char* kind : {"mask", "soft mask", "filling"}) {
        const auto circle = makeImage(masks->object());
        circle->setSprite(loadAsset<Sprite>("Textures/Ui/Circle"));
        // The first letter is enough to tell the three kinds apart. A filling has no stripes, so
        // it is done here.
        if (kind[0] == 'f') {
            circle->setColor(green);
            circle->setType(ImageType::filled);
            circle->setFillOrigin(2);
            circle->setFillAmount(0.7f);
            continue;
        }
        if (kind[0] == 'm')
            circle->object()->add<Mask>();
        else
            circle->object()->add<SoftMask>();
        // The stripes lie at heights from -48 to 48 and are 140 long on a circle of 80. They stick
        // out on both sides unless the mask cuts them, and their slant shows how smooth the cut
        // edge is.
        for (int i = 0; i < 7; ++i) {
            const auto stripe = makeImage(circle->object());
            stripe->setColor(colors[i % 4]);
            stripe->rect().setSizeDelta({140, 12});
            stripe->rect().setAnchoredPosition({0, float(i) * 16 - 48});
            stripe->object()->setLocalRotation(Quaternion::euler(0, 0, 20));
        }
    }
}

void ExamplePage::addJoystick() const {
    const auto joystick = card("A joystick");
    // The parts share a parent and a middle line and differ in size, shift and turn. The outline
    // reaches 65 from the middle; the knob ends at 26 + 27 = 53, within it, and the arrow starts
    // at 80 - 13 = 67, just outside.
    const auto part = [&](const char* sprite, float size, float x, float turn) {
        const auto part = makeImage(joystick);
        part->setSprite(loadAsset<Sprite>(std::string("Textures/Ui/Dir_") + sprite));
        part->setColor(blue);
        part->rect().setSizeDelta({size, size});
        part->rect().setAnchoredPosition({x, 0});
        part->object()->setLocalRotation(Quaternion::euler(0, 0, turn));
    };
    part("outline", 130, 0, 0);
    part("mid", 54, 26, 0);
    part("arrow", 26, 80, -90);
}

void ExamplePage::addLists() {
    const auto view = makeScrollView(card("A long list"));
    view->rect().stretch();
    view->object()->component<Image>()->setColor({0.95f, 0.96f, 0.98f, 1});
    const auto cells = view->object()->add<RecyclingList>();
    cells->set(&RecyclingListValues::padding, {6, 6, 6, 6});
    cells->set(&RecyclingListValues::spacing, 4);
    // The panel is made before the name, so that the name is drawn on top of it.
    const auto ground = makePanel(cellTemplate.get());
    ground->setColor(Color::white);
    const auto name = text("", 14, cellTemplate.get());
    name->rect().stretch();
    name->set(&TextSettings::anchor, TextAnchor::middleCenter);
    cellTemplate->add<RecyclingCell>();
    // The list asks for the count, for the length of an entry and for a cell, in this order of
    // functions. The entries come to 1000 * 30 + 999 * 4 + 12 = 34008 with gaps and padding, so
    // cells are reused rather than made a thousand times.
    cells->setSource({[] { return 1000; }, [](int) { return 30; },
                      [this, list = Ref(cells)](int index, int) {
                          // A reused cell may still carry the name of another entry, so the text
                          // is set on each call. Index 0 is "Player 1".
                          const auto cell = list->reuse(cellTemplate.get());
                          cell->object()->componentBelow<Text>(true)->setText("Player " + std::to_string(index + 1));
                          return cell;
                      }});
    step();
    cells->reload();
    // This must follow the reload, as there is nothing to be halfway down of before the entries
    // are known.
    view->setPosition({0, 0.5f});
}

void ExamplePage::addTiltedCanvas() {
    // An empty object takes a place in the grid, and the step lets the grid put it there. Its
    // corners then tell where on the screen the other canvas has to appear.
    const auto hole = newObject("hole", canvas->object())->add<RectTransform>();
    step();
    const auto corners = hole->worldCorners();
    const auto world = newObject("tilted")->add<Canvas>();
    world->setMode(CanvasMode::world);
    const auto scaler = world->object()->add<CanvasScaler>();
    scaler->set(&CanvasScalerValues::dynamicPixelsPerUnit, 2);
    world->rect().setSizeDelta({290, 190});
    constexpr float distance = 10;
    const Vector2 middle = (corners[0].xy() + corners[2].xy()) / 2;
    // The lower edge of the hole, measured in the world at the given distance, is divided by 370
    // and not by the 290 of the board. The board thus takes about 78 percent of the width, which
    // leaves a margin for its tilt.
    const float unit =
        length(camera->screenRay(corners[3].xy()).at(distance) - camera->screenRay(corners[0].xy()).at(distance)) / 370;
    world->object()->setLocalScale({unit, unit, unit});
    // The camera's rotation comes first in the product, so that the tilt is relative to the view
    // and not to the axes of the world.
    world->object()->setPlacement(camera->screenRay(middle).at(distance),
                                  camera->object()->rotation() * Quaternion::euler(15, 35, 0));
    const auto board = makePanel(world->object());
    board->setColor({0.16f, 0.2f, 0.3f, 1});
    const auto words = text("In the world\n在世界里", 30, world->object());
    words->rect().stretch();
    // The lowest 60 of the board stay free for the button, whose middle is 95 - 50 = 45 above the
    // edge.
    words->rect().setOffsetMin({0, 60});
    words->set(&TextSettings::anchor, TextAnchor::middleCenter);
    words->setColor(Color::white);
    const auto button = makeButton(world->object());
    button->rect().setAnchoredPosition({0, -50});
    label(button, "Enter");
}

} // namespace

// The grid centres its content, so a later card would move the earlier ones. The tilted canvas
// therefore comes last: it reads the place of its hole once and does not follow it.
TEST_P(ExamplePage, showsEveryControl) {
    addControls();
    addTexts();
    addPictures();
    addLists();
    addJoystick();
    addTiltedCanvas();
    step(3);
    // Opened on a finished layout; the twenty steps after it give the list time to appear before
    // the picture is taken.
    opened->open();
    step(20);
    const auto picture = captureScreen();
    writeFile(programFolder() + "/page_" + GetParam() + ".png", toPng(*picture));
    // Only texts below the page's canvas are looked at. The tilted canvas has no parent, so its
    // words are not among them. The half unit allows for rounding.
    for (const auto& text : canvas->object()->componentsBelow<Text>()) {
        if (text->text().empty()) continue;
        EXPECT_FALSE(text->layout().pictures.empty()) << text->text();
        EXPECT_LE(text->preferredHeight(), text->rect().size().y + 0.5f) << "cut off: " << text->text();
    }
}
// These words choose the screen size in the constructor and also become part of the file names.
INSTANTIATE_TEST_SUITE_P(Orientations, ExamplePage, testing::Values("landscape", "portrait"));
