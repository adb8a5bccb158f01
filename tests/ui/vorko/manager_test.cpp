#include "stage/ui/image.h"
#include "stage/ui/layout_group.h"
#include "vorko_test.h"

using namespace stage;
using namespace native;
using testing::ElementsAre;
using ui::VorkoUIManager;

TEST_F(VorkoTest, ElementsTakeTheEnginesValuesAndFollowTheirChanges) {
    auto& plate = world.vorkoWidget("plate", {30, 20}, {100, 50}).on(page());
    plate.with(
        kType_sVorkoUIImageComponent,
        {{"__color", sColor{1, 0, 0, 1}}, {"__fillMethod", eUIImageFillMethod::kVertical}, {"__sprite", noSprite}});
    world.show();
    const auto image = shown<Image>(plate);
    ASSERT_TRUE(image);
    EXPECT_EQ(image->object()->name, "plate");
    EXPECT_EQ(image->object()->parent()->name, "page");
    EXPECT_EQ(image->rect().rect(), Rect(-50, -25, 100, 50));
    EXPECT_EQ(image->color(), Color(1, 0, 0, 1));
    EXPECT_EQ(image->fillMethod(), FillMethod::vertical);

    call.sVorkoUIImageComponent.mirel_set_color(caller, plate.id(), {0, 1, 0, 1});
    EXPECT_EQ(image->color(), Color(0, 1, 0, 1)) << "at once on the main thread";
    elsewhere([&] {
        call.sVorkoUIImageComponent.mirel_set_fillAmount(caller, plate.id(), 0.25f);
        call.sVorkoUIImageComponent.mirel_set_fillAmount(caller, plate.id(), 0.5f);
    });
    EXPECT_EQ(image->fillAmount(), 0);
    lateUpdate();
    EXPECT_EQ(image->fillAmount(), 0.5f) << "in the order of posting";
}
