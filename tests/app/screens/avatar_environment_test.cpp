/*
 * Checks which glTF imports change the stage's environment. Made-up files go straight to the
 * importer settings' onInstantiated callback, and the test then reads the nodes handed to the
 * instantiator and the fog and ambient light that resulted.
 */
#include "app/screens/avatar_environment.h"
#include "app/screens/start.h"
#include "graphics/presentation/environment_manager.h"
#include "stage/graphics/environment.h"
#include "stage/scene/of_app.h"
#include "stage/scene/scenes.h"
#include "support/app.h"

using namespace app;

TEST_F(AppTest, AnAvatarSceneBringsItsFog) {
    startScreens(app);
    graphics::addEnvironment();
    stage::newObject("Importer")->add<AvatarGltfImporter>();
    // Writes down the nodes it is asked for, which shows how far an import got.
    struct : graphics::IGltfInstantiator {
        void AddEnvironment(int node, const stage::Ref<stage::SceneObject>&) override { nodes.push_back(node); }
        std::vector<int> nodes;
    } instantiator;
    const auto import = [&](std::optional<int> scene, const char* extras) {
        const graphics::GltfImport file{scene, {stage::Json::parse(extras)}};
        stage::ofApp<graphics::GltfImporterSettings>().onInstantiated(&file, &instantiator);
        step(2);
    };
    // The environment is JSON text inside a JSON string, hence the escaped quotes; it has to be
    // parsed a second time.
    constexpr const char* whole =
        R"({"skyNodeIndex": 3, "environmentJson": "{\"fogEnd\": 40, \"envorientLight_ground\": [0.5, 1, 0, 1]}"})";
    import({}, whole);
    import(1, whole);
    import(0, "null");
    import(0, R"({"skyNodeIndex": 0})");
    // None of the four counts: no scene, scene 1, extras that are null, and sky node 0.
    EXPECT_TRUE(instantiator.nodes.empty());
    import(0, R"({"skyNodeIndex": 2})");
    // A sky node without environmentJson is added, yet the fog stays as it was.
    EXPECT_NE(stage::environment().fogEnd, 40);
    import(0, whole);
    EXPECT_EQ(stage::environment().fogEnd, 40);
    EXPECT_EQ(stage::environment().ambientGround, (stage::Color{0.5f, 1, 0, 1}));
    EXPECT_EQ(instantiator.nodes, (std::vector{2, 3}));

    // Counted before the import fails on the number 5 where text is expected, so that any root
    // object left behind would show.
    const std::size_t things = stage::rootObjects().size();
    EXPECT_THROW(import(0, R"({"skyNodeIndex": 2, "environmentJson": 5})"), stage::CastError);
    EXPECT_EQ(stage::rootObjects().size(), things) << "what is damaged leaves nothing";
}
