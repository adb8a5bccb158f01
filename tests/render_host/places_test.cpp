/*
 * Tests places, the root objects that hold what a world shows, and the translation between spaces
 * and layers. Activating and deactivating places decides which one PlaceManager calls current, and
 * objects made from prefabs go into that one. The space tests need no place: they compare the
 * static functions of sMirelRenderApi with masks built from layer names.
 */
#include "render_host/objects/place_manager.h"
#include "render_host_test.h"
#include "stage/scene/layers.h"
#include "stage/scene/resources.h"

namespace {

using namespace render_host;

class Places : public RenderHostTest {
protected:
    static std::string current() {
        const auto place = PlaceManager::Instance().CurrentScene();
        return place ? place->name + (place->active() ? "" : " (hidden)") : "none";
    }
};

TEST_F(Places, OneThatIsShownIsCurrent) {
    EXPECT_EQ(current(), "none");
    call.createPlace(api, 1);
    call.createPlace(api, 2);
    call.deactivePlace(api, 2);
    EXPECT_EQ(current(), "SandBox1");
    call.activePlace(api, 3); // makes it
    EXPECT_EQ(current(), "SandBox3");
    call.deactivePlace(api, 3);
    // Hiding the current place falls back to one that is still shown: 2 is hidden already, so it
    // is 1. When none is left, 1 stays current though hidden.
    EXPECT_EQ(current(), "SandBox1");
    call.deactivePlace(api, 1);
    call.deactivePlace(api, 7); // never made
    EXPECT_EQ(current(), "SandBox1 (hidden)");
    // Places 1, 2 and 3. Deactivating the unknown 7 makes nothing, unlike activating 3.
    EXPECT_EQ(stage::rootObjects().size(), 3u);
}

TEST_F(Places, TakeWithThemWhatHasNoId) {
    stage::addAsset(typeid(stage::Template), "Props/Lamp",
                    [] { return std::make_shared<stage::Template>(stage::newTemplate("Lamp")); });
    // In the first round no place exists, and making the lamp has to bring one about. Either way
    // the lamp is a child of the current place and goes with it, so no root object remains.
    for (const bool hasPlace : {false, true}) {
        if (hasPlace) call.createPlace(api, 1);
        call.createObjectFromPrefab(api, "Props/Lamp", {0, 0, 0}, {0, 0, 0, 1});
        EXPECT_EQ(PlaceManager::Instance().CurrentScene()->children().size(), 1u);
        PlaceManager::Instance().DestroyScenes();
        step();
        EXPECT_TRUE(stage::rootObjects().empty());
    }
}

TEST_F(Places, SpacesAreLayers) {
    using Api = sMirelRenderApi;
    const auto world = stage::layerMask({"Default", "Player", "Voxel", "BlockingSightView", "WorldUI"});
    EXPECT_EQ(Api::cullingMaskFromSpace(eSpace::WorldSpace), world);
    // A space without layers gives an empty mask, and an unknown one gives layer 0.
    EXPECT_EQ(Api::cullingMaskFromSpace(eSpace(4)), 0u);
    EXPECT_EQ(Api::cullingMaskFromSpaceBit(0), 0u);
    // In the bit form several spaces add up: 1 | 2 is the world's layers and the archetype layer
    // together.
    EXPECT_EQ(Api::cullingMaskFromSpaceBit(1 | 2), world | stage::layerMask({"ArchetypeSpace"}));
    EXPECT_EQ(Api::ConvertSpaceToLayer(eSpace::GizmoSpace), stage::layerNumber("GizmoSpace"));
    EXPECT_EQ(Api::ConvertSpaceToLayer(eSpace(-1)), 0);
    // The way back is wider than the way there: "UI" counts as world space, though the world's
    // mask above does not contain it.
    EXPECT_EQ(Api::getSapceFromLayer(stage::layerNumber("UI")), eSpace::WorldSpace);
    EXPECT_EQ(Api::getSapceFromLayer(stage::layerNumber("ArchetypeSpace")), eSpace::ArchetypeSpace);
    EXPECT_EQ(Api::getSapceFromLayer(stage::layerNumber("axis")), eSpace::NullSpace);
}

} // namespace
