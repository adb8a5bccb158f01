// What handles and signs look like. All point or open along z, and have about the size of a unit.
#include "editor/marks/gizmo_parts.h"
#include "editor/marks/orientation_gizmo.h"
#include "foundation/round_line_renderer.h"
#include "stage/graphics/mesh_tools.h"
#include "stage/physics/ray_cast.h"
#include "stage/scene/layers.h"
#include "stage/scene/resources.h"
#include "stage/ui/canvas.h"
#include "stage/ui/control_factory.h"
#include "stage/ui/graphic_raycaster.h"
#include "stage/ui/mesh_effect.h"

namespace editor {

using stage::Asset;
using stage::Color;
using stage::Material;
using stage::Mesh;
using stage::MeshRenderer;
using stage::Quaternion;
using stage::Ref;
using stage::Vector2;
using stage::Vector3;
using Object = Ref<stage::SceneObject>;

namespace {

// Each call makes a new material, so a colour set on one line's material leaves other lines as
// they are.
Asset<Material> lineMaterial() { return stage::makeAsset<Material>(stage::Shader::find("Morwent/IDE/Gizmo/Line")); }
// The flag goes to the shader as a number, 0 or 1. Each call gives a new material, so callers may
// change it further, as sector does with its angle.
Asset<Material> gizmoMaterial(const Color& color = Color::white, bool behind = false) {
    const auto material = stage::makeAsset<Material>(stage::Shader::find("Morwent/IDE/Gizmo/Gizmo"));
    material->set("_Color", color);
    material->set("_Behind", int(behind));
    return material;
}

// A part that gives only its mesh stays at the origin, unturned and in its own size. Size applies
// before the turn and place after it, so the numbers in size follow the mesh's own axes: in stick,
// the 0.8 is along y and ends up along z.
struct Part {
    Asset<Mesh> mesh;
    Vector3 place{};
    Vector3 size = Vector3::one;
    Quaternion turn{};
};
// All as one mesh of the object itself: there the engine looks for what is below a pointer.
Ref<MeshRenderer> show(const Object& object, const std::vector<Part>& parts) {
    // Placing each part here lets the pieces share one object and one mesh. An empty list is
    // allowed and gives an empty mesh, which mirror makes use of.
    std::vector<stage::MeshPart> placed;
    for (const Part& part : parts)
        placed.push_back({part.mesh, 0, stage::Matrix4::trs(part.place, part.turn, part.size)});
    const auto mesh = stage::makeAsset<Mesh>();
    stage::combineMeshes(*mesh, placed, stage::Combine::merged);
    object->add<stage::MeshHolder>()->setSharedMesh(mesh);
    const auto renderer = object->add<MeshRenderer>();
    // Plain white until somebody paints it. The renderer is returned so that a caller can put
    // another material in its place, as portalFigure, sector and orientation do.
    renderer->setSharedMaterial(gizmoMaterial());
    renderer->setShadowCasting(stage::ShadowCasting::off);
    return renderer;
}
// A name such as "Box" becomes "Models/Primitive_Box". The mesh is a loaded asset, not a new one,
// so it must not be changed here; show copies it into a mesh of its own.
Asset<Mesh> shape(const char* name) { return stage::loadAsset<Mesh>(std::string("Models/Primitive_") + name); }

const Quaternion upright = Quaternion::euler(90, 0, 0); // turns up to forward

// A flat band round z, with a rim to be seen from the side. Its texture runs along it, and from its inner to its outer
// edge.
Asset<Mesh> band(float inner, float outer, float from, float to) {
    constexpr float rim = 0.025f;
    // About one step for every 6 degrees, and at least one, since the step count divides below. A
    // full ring gets 60 steps and a quarter 15; the 50 degrees in ringArrow give 8 steps of 6.25
    // degrees.
    const int steps = std::max(1, stage::toInt((to - from) / 6));
    std::vector<Vector3> positions;
    std::vector<Vector2> uvs;
    std::vector<std::uint32_t> triangles;
    // One row of points more than there are steps. On a full ring the last row lies where the
    // first does, but has 1 instead of 0 along the texture; sharing the first row would squeeze
    // the whole texture backwards into the last step.
    for (int i = 0; i <= steps; ++i) {
        const float part = float(i) / float(steps), angle = (from + (to - from) * part) * stage::degree;
        // Four points in each row: inner and outer edge of the flat band, then the lower and upper
        // edge of the rim. The rim needs points of its own on the outer radius because they differ
        // in z and in texture position.
        for (const auto& [radius, z, across] :
             {Vector3{inner, 0, 0}, {outer, 0, 1}, {outer, -rim, 0}, {outer, rim, 1}}) {
            positions.push_back({std::cos(angle) * radius, std::sin(angle) * radius, z});
            uvs.push_back({part, across});
        }
        // The last row has no next row to be joined to, so it adds points but no triangles.
        if (i == steps) break;
        // Two quads join this row to the next, whose points are numbered 4 higher: the flat band
        // starts at 4i, the rim at 4i + 2. For i = 1 the band's triangles are 4, 5, 9 and 4, 9, 8.
        for (const auto at : {std::uint32_t(4 * i), std::uint32_t(4 * i + 2)})
            triangles.insert(triangles.end(), {at, at + 1, at + 5, at, at + 5, at + 4});
    }
    const auto mesh = stage::makeAsset<Mesh>();
    mesh->setPositions(positions);
    mesh->setUv(0, uvs);
    mesh->setTriangles(triangles);
    return mesh;
}
// Takes half the side, so square(1) reaches from -1 to 1. The texture covers it once, from the
// corner at the lowest x and y to the opposite one.
Asset<Mesh> square(float half) {
    const auto mesh = stage::makeAsset<Mesh>();
    mesh->setPositions(std::vector<Vector3>{{-half, -half, 0}, {-half, half, 0}, {half, half, 0}, {half, -half, 0}});
    mesh->setUv(0, std::vector<Vector2>{{0, 0}, {0, 1}, {1, 1}, {1, 0}});
    mesh->setTriangles(std::vector<std::uint32_t>{0, 1, 2, 0, 2, 3});
    return mesh;
}

// With meshes one unit high and centred on their origin, the shaft runs from 0 to 0.8 along z and
// the end from 0.76 to 1. The small overlap leaves no gap between them.
std::vector<Part> stick(const char* end) {
    return {{shape("Cylinder"), {0, 0, 0.4f}, {0.05f, 0.8f, 0.05f}, upright},
            {shape(end), {0, 0, 0.88f}, {0.18f, 0.24f, 0.18f}, upright}};
}

// Each line sits on a child object with the given name. Points are in that child's own space, so
// the line moves and turns with its parent. Names matter: UpdateGizmoLine looks for LineX, LineY
// and LineZ.
Ref<stage::LineRenderer> line(const char* name, const Object& parent) {
    const auto line = stage::newObject(name, parent)->add<stage::LineRenderer>();
    line->useWorldSpace = false;
    line->widthMultiplier = 0.01f;
    line->setSharedMaterial(lineMaterial());
    return line;
}

// Three-dimensional things

void arrow(const Object& root) { show(root, stick("Cone")); }
// From radius 0.9 to 1, all the way round z, so it faces along z as the other handles do.
void ring(const Object& root) { show(root, {{band(0.9f, 1, 0, 360)}}); }
void resize(const Object& root) { show(root, stick("Box")); }
void center(const Object& root) { show(root, {{shape("Sphere"), {}, Vector3::one * 0.2f}}); }
void cube(const Object& root) { show(root, {{shape("Box")}}); }

// Stands where players will.
void portalFigure(const Object& root) {
    // Unlike the handles it stands along y. The band is turned to lie flat and raised by 0.02, so
    // that it does not coincide with a floor at the figure's feet. CreateGizmo leaves this type
    // unpainted, so the blue set here stays.
    show(root, {{shape("Cone"), {0, 0.65f, 0}, {0.7f, 1.3f, 0.5f}},
                {shape("Sphere"), {0, 1.4f, 0}, Vector3::one * 0.5f},
                {band(0.6f, 0.75f, 0, 360), {0, 0.02f, 0}, Vector3::one, upright}})
        ->setSharedMaterial(gizmoMaterial({0.35f, 0.75f, 1}, true));
}

// The lines get neither points nor colours here. RoundLineRenderer holds them, and
// UpdateAudioSourceGizmoColor later reaches them through it.
void round(const Object& root) {
    const auto rings = root->add<foundation::RoundLineRenderer>();
    rings->m_LineX = line("LineX", root);
    rings->m_LineY = line("LineY", root);
    rings->m_LineZ = line("LineZ", root);
    rings->m_Material = lineMaterial();
}

// The square has one corner at the origin and fills 0 to 0.5 on x and y. The two lines lie along
// its far edges, at y = 0.5 and at x = 0.5.
void translatePlane(const Object& root) {
    const auto plane = root->add<GizmoTranslatePlane>();
    // Hides the function of the same name: these lines are thin boxes on child objects. Being mesh
    // renderers, they are painted together with the square when UpdateGizmoColor goes through
    // everything below the root.
    const auto line = [&](Vector3 middle, Vector3 size) {
        return show(stage::newObject("Line", root), {{shape("Box"), middle, size}});
    };
    plane->m_PlaneRenderer = show(root, {{square(0.25f), {0.25f, 0.25f, 0}}});
    plane->m_Line1Renderer = line({0.25f, 0.5f, 0}, {0.5f, 0.03f, 0.03f});
    plane->m_Line2Renderer = line({0.5f, 0.25f, 0}, {0.03f, 0.5f, 0.03f});
}

// Starts on the x axis and ends on the y axis, in the quadrant where both are positive.
void quarterRing(const Object& root) { show(root, {{band(0.75f, 1, 0, 90)}}); }
void sector(const Object& root) {
    // A fresh material, as its angle belongs to this template and must not reach other gizmos.
    const auto material = gizmoMaterial({1, 0.75f, 0.1f, 0.4f});
    material->set("_RadiansTo", 0.f); // nothing has turned yet
    show(root, {{square(1)}})->setSharedMaterial(material);
}
void ringArrow(const Object& root) {
    // The cones sit at about 13 and 77 degrees, just beyond the band's ends at 20 and 70. Turned
    // by 190 degrees, the first points towards smaller angles; turned by 80, the second points
    // towards larger ones. Their z size of 0.1 keeps them flat like the band.
    constexpr Vector3 tip{0.3f, 0.3f, 0.1f};
    show(root, {{band(0.85f, 1, 20, 70)},
                {shape("Cone"), {0.92f, 0.22f, 0}, tip, Quaternion::euler(0, 0, 190)},
                {shape("Cone"), {0.22f, 0.92f, 0}, tip, Quaternion::euler(0, 0, 80)}});
}

void lineBetween(const Object& root) {
    const auto line = root->add<stage::LineRenderer>();
    line->setSharedMaterial(lineMaterial());
    // Two equal points give the line no length until its ends are set.
    line->points = {{}, {}};
}

// An empty mesh, but with its renderer, which the script keeps as mirrorPlane. Nothing can be seen
// before the object gets a mesh with content.
void mirror(const Object& root) { root->add<GizmoMirror>()->mirrorPlane = show(root, {}); }

// Only makes the five lines and hands them to the script; no points are set here. The script's
// m_Material is separate from the materials that the lines start with.
void wireCone(const Object& root) {
    const auto cone = root->add<WireConeGenerator>();
    cone->m_lineLeft = line("Left", root);
    cone->m_lineRight = line("Right", root);
    cone->m_lineUp = line("Up", root);
    cone->m_lineDown = line("Down", root);
    cone->m_lineRing = line("Ring", root);
    cone->m_Material = lineMaterial();
}

// No script holds these lines. UpdateGizmoLine finds them by these names and skips a name that it
// can't find, so a change here must be made there too.
void rotateLine(const Object& root) {
    for (const char* name : {"LineX", "LineY", "LineZ"}) line(name, root);
}

// On the screen

void letters(const Ref<stage::Text>& text, int size) {
    text->set(&stage::TextSettings::size, size);
    text->set(&stage::TextSettings::anchor, stage::TextAnchor::middleCenter);
    text->setColor(Color::white);
    // Keeps the letters from catching pointer events meant for what lies beneath them.
    text->setRaycastTarget(false);
    text->object()->add<stage::Outline>()->setColor(Color::black);
}

void textOnScreen(const Object& root) {
    // The text stretches over this area, so the root's size alone decides how much room the
    // letters have.
    root->add<stage::RectTransform>()->setSizeDelta({160, 30});
    const auto text = stage::makeText(root);
    text->rect().stretch();
    letters(text, 20);
    root->add<GizmoUIText>()->m_Text = text;
}

// Two thin frames, a bright one in a dark one.
void frameOnScreen(const Object& root) {
    const auto glass = root->add<stage::Image>();
    glass->setColor({0.35f, 0.65f, 1, 0.2f});
    // Neither the fill nor the edges catch the pointer, so things inside the frame can still be
    // clicked.
    glass->setRaycastTarget(false);
    const auto edges = [](const Object& parent, const Color& color, float inset) {
        for (int side = 0; side < 4; ++side) {
            const auto edge = stage::makeImage(parent);
            edge->setColor(color);
            edge->setRaycastTarget(false);
            // Sides 0 and 1 are left and right, 2 and 3 bottom and top; odd ones lie at the far
            // end. Here upright is a flag and hides the quaternion of the same name.
            const bool upright = side < 2, far = side % 2 == 1;
            stage::RectTransform& rect = edge->rect();
            // Both anchors lie on one edge and span its whole length, so the frame follows when
            // the root is resized.
            rect.setAnchorMin(upright ? Vector2{float(far), 0} : Vector2{0, float(far)});
            rect.setAnchorMax(upright ? Vector2{float(far), 1} : Vector2{1, float(far)});
            // Edges are 2 thick and measured from their own side. With an inset of 2, a near edge
            // covers 2 to 4 and a far one -4 to -2, which keeps both inside the root.
            const float at = far ? -inset - 2 : inset;
            rect.setOffsetMin(upright ? Vector2{at, inset} : Vector2{inset, at});
            rect.setOffsetMax(upright ? Vector2{at + 2, -inset} : Vector2{-inset, at + 2});
        }
    };
    edges(root, {0.1f, 0.1f, 0.1f}, 0);
    // The inset equals the thickness of the dark frame, so the bright one begins exactly where the
    // dark one ends.
    edges(root, {0.3f, 0.8f, 1}, 2);
}

// In the world, a unit wide.
void progressBar(const Object& root) {
    // Must come before the next line, which expects the object to have a RectTransform already.
    root->add<stage::Canvas>()->setMode(stage::CanvasMode::world);
    root->component<stage::RectTransform>()->setSizeDelta({1, 1});
    const auto disc = [](const char* name, const Object& parent, const Color& color, float size) {
        const auto image = stage::makeImage(parent);
        image->object()->name = name;
        image->setSprite(stage::loadAsset<stage::Sprite>("Textures/Ui/Circle"));
        image->setColor(color);
        image->setRaycastTarget(false);
        image->rect().setSizeDelta({size, size});
        return image;
    };
    // Ring and middle are children of the dark disc. The middle has the same dark colour and
    // covers the ring's inside, which leaves a green band between the radii 0.3 and 0.45. It has
    // to be made after the ring to lie over it.
    const Object bar = disc("ProgressBar", root, {0.1f, 0.12f, 0.15f}, 1)->object();
    const auto ring = disc("Ring", bar, {0.3f, 0.9f, 0.5f}, 0.9f);
    ring->setType(stage::ImageType::filled);
    ring->setFillOrigin(2); // from above
    disc("Middle", bar, {0.1f, 0.12f, 0.15f}, 0.6f);
}

void canvas(const Object& root) { root->add<stage::Canvas>(); }

void orientation(const Object& root) {
    constexpr int width = OrientationGizmo::ViewportWidth, height = OrientationGizmo::ViewportHeight;
    // A layer of their own lets axisCamera pick out axes and cube, and nothing else.
    const int layer = stage::layerNumber("axis");
    const auto gizmo = root->add<OrientationGizmo>();

    const Object axes = gizmo->gizmoRootTransform = stage::newObject("Axes", root);
    const std::pair<Vector3, Color> directions[] = {
        {Vector3::right, {0.9f, 0.2f, 0.2f}}, {Vector3::up, {0.3f, 0.8f, 0.2f}}, {Vector3::forward, {0.2f, 0.45f, 1}}};
    for (const auto& [direction, color] : directions) {
        const Object axis = stage::newObject("Axis", axes);
        // Turns the stick's z to the axis. A second direction parallel to the first would leave
        // the turn round it undecided, so the upward axis takes forward instead of up.
        axis->setLocalRotation(Quaternion::look(direction, direction.y > 0 ? Vector3::forward : Vector3::up));
        // Set on the object that carries the mesh: show adds its mesh right there and makes no
        // children.
        axis->layer = layer;
        show(axis, stick("Cone"))->setSharedMaterial(gizmoMaterial(color, true));
    }
    const Object cube = gizmo->cube = stage::newObject("Cube", axes);
    cube->layer = layer;
    // sideBelowPointer casts its ray at this collider to learn which side the pointer is on.
    cube->add<stage::BoxCollider>();
    show(cube, {{shape("Box")}})
        ->setSharedMaterial(stage::makeAsset<Material>(stage::Shader::find("Morwent/IDE/Gizmo/OrientationCube")));

    // A child of the root and not of the axes: it must stay still while the axes turn in front of
    // it.
    const auto camera = gizmo->axisCamera = stage::newObject("Camera", root)->add<stage::Camera>();
    camera->object()->setLocalPosition({0, 0, -5});
    // A mask has one bit for each layer, so the number has to be shifted: layer 9 would give 512.
    camera->cullingMask = 1u << layer;
    camera->clear = stage::CameraClear::color;
    // Clearing to a transparent colour leaves the world visible around the axes in the picture.
    camera->background = Color::clear;
    camera->orthographic = true;
    // Sticks reach 1 from the middle, so this leaves a little room above and below however they
    // are turned.
    camera->orthographicSize = 1.1f;
    camera->target = stage::makeAsset<stage::RenderTarget>(
        stage::RenderTargetDescription{.width = width, .height = height, .depthBits = 24, .samples = 4});

    const Object screen = stage::newObject("Canvas", root);
    screen->add<stage::Canvas>();
    // Lets the buttons on this canvas receive clicks. The picture itself opts out below, so only
    // the buttons catch the pointer.
    screen->add<stage::GraphicRaycaster>();
    const auto picture = stage::makeRawImage(screen);
    picture->setTexture(camera->target);
    picture->setRaycastTarget(false);
    stage::RectTransform& rect = picture->rect();
    rect.setAnchor({1, 1});
    rect.setPivot({0, 0}); // so that its own points are those of the picture
    rect.setSizeDelta({width, height});
    // Measured from the screen's top right corner to the picture's lower left one: 190 to the left
    // and 145 down, so the picture just fills the corner.
    rect.setAnchoredPosition({-width, -height});
    // One rectangle in two roles: hiding it also hides the buttons, which are its children, and it
    // turns pointer positions into pixels for the camera's ray.
    gizmo->buttonCanvas = gizmo->renderTextureRectTransform = &rect;

    // The order is that of the columns in buttonCaptions. From the middle of the picture, buttons
    // reach 58 + 11 = 69 of 72.5 upwards and 68 + 25 = 93 of 95 sideways, so a pointer on a button
    // still counts as inside the viewport.
    constexpr Vector2 places[] = {{0, 58}, {68, 0}, {0, -58}, {-68, 0}};
    for (const Vector2 place : places) {
        const auto button = stage::makeButton(picture->object());
        button->object()->component<stage::RectTransform>()->setSizeDelta({50, 22});
        button->object()->component<stage::RectTransform>()->setAnchoredPosition(place);
        button->object()->componentBelow<stage::Text>(true)->set(&stage::TextSettings::size, 13);
        gizmo->buttons.push_back(button);
    }
}

void image(const Object& root) { root->add<stage::Image>(); }

using enum engine::eGizmoType;

// One row for each path. Rows without a type can be loaded by path only, as gizmoTemplate never
// returns them. A builder may serve several rows: arrow makes both Translate and TranslateArrow.
constexpr struct {
    const char* name;
    void (*build)(const Object& root);
    engine::eGizmoType type = kNone; // that it shows
} templates[] = {
    {"Gizmo/Translate", arrow, kTranslate},
    {"Gizmo/Rotate", ring, kRotate},
    {"Gizmo/Resize", resize, kResize},
    {"Gizmo/Center", center, kGroupCenter},
    {"Gizmo/PortalFigure", portalFigure, kStartPortal},
    {"Gizmo/Round", round, kRound},
    {"Gizmo/TranslateArrow", arrow, kTranslateArrow},
    {"Gizmo/TranslatePlane", translatePlane, kTranslatePlane},
    {"Gizmo/RotatePlaneQuarter", quarterRing, kRotateQuarterRing},
    {"Gizmo/RotateRing", sector, kRotateRing},
    {"Gizmo/RotateRingArrow", ringArrow, kRotateRingArrow},
    {"Gizmo/RotateLine", rotateLine},
    {"Gizmo/Line", lineBetween, kLine},
    {"Gizmo/Cube", cube, kCube},
    {"Gizmo/Mirror", mirror, kMirror},
    {"Gizmo/WireCone", wireCone},
    {"Gizmo/UIText", textOnScreen, kRotateRingText},
    {"Gizmo/UIFrame", frameOnScreen, kSelectFrame},
    {"Gizmo/ProgressBar_Canvas", progressBar, kProgressBar},
    {"Gizmo/OrientationGizmo", orientation},
    {"GizmoUICanvas", canvas},
    {"Primitive/template", cube},
    {"Ui/Image", image},
};

// Used for registering and for looking up, so that both agree on the prefix.
std::string pathOf(const char* name) { return std::string("Prefabs/") + name; }

} // namespace

void addGizmoTemplates() {
    // The functions keep a reference to their row. That holds because the table has static storage
    // and outlives them.
    for (const auto& made : templates)
        stage::addAsset(typeid(stage::Template), pathOf(made.name), [&made] {
            const std::string name = made.name;
            // The root is named after the last slash: "Gizmo/Translate" gives "Translate". Without
            // a slash rfind returns npos, and adding 1 wraps to 0, so "GizmoUICanvas" keeps its
            // whole name.
            const auto root = stage::newTemplate(name.substr(name.rfind('/') + 1));
            made.build(root.get());
            return std::make_shared<stage::Template>(root);
        });
}

std::string gizmoTemplate(engine::eGizmoType type) {
    const auto* const found = std::ranges::find(templates, type, [](const auto& made) { return made.type; });
    // kNone needs its own test: rows without a type hold that value too, so the search would stop
    // at the first of them, "Gizmo/RotateLine". For kRound the result is "Prefabs/Gizmo/Round".
    return type == kNone || found == std::end(templates) ? "" : pathOf(found->name);
}

} // namespace editor
