/*
 * Checks that avatar items are free and known at first, and locked with a price once STAGE_ENV
 * names the approval stage. The change event and the buyer's callback write into one string, which
 * shows their order.
 */
#include "app/shell/avatar_item_data.h"
#include "foundation/event_bus.h"
#include "settings/setting.h"
#include "support/app.h"

using namespace app;
using namespace foundation;

TEST_F(AppTest, AvatarItemsCostSomethingInTheApprovalStageOnly) {
    AvatarItemDatainfo& items = AvatarItemDatainfo::Instance();
    std::string told;
    EventUtil::Register(EventUtil::EventType::kAvatarItemChange, [&](EventUtil::Arguments arguments) {
        const auto item = arguments[0].as<std::shared_ptr<AvatarItemDatainfo::ItemData>>();
        told += stage::format("{0} {1} {2};", item->Id, item->IsLocked, item->Price);
    });
    const auto know = [&](const char* id) {
        AvatarItemDatainfo::ItemData item;
        const bool known = items.TryGetItemData(id, item);
        return stage::format("{0} {1} {2}", known, item.IsLocked, item.Price);
    };
    const auto bought = [&] { told += "bought;"; };
    // Outside that stage a purchase does nothing: neither the event nor bought is called, and told
    // stays empty.
    items.BuyItem("hat", bought);
    EXPECT_EQ(told + know("hat"), stage::format("{0} {1} 0", true, false));
    EXPECT_FALSE(items.IsRequestData());

    settings::setting().STAGE_ENV = "STAGE_ENV_APPROVAL";
    EXPECT_EQ(know("hat"), stage::format("{0} {1} 100", false, true));
    EXPECT_TRUE(items.IsRequestData());
    // The item is already unlocked when the event arrives, and bought follows the event.
    items.BuyItem("hat", bought);
    EXPECT_EQ(told, stage::format("hat {0} 100;bought;", false));
    EXPECT_EQ(know("hat"), stage::format("{0} {1} 100", true, false));
    // Clearing forgets the purchase: hat is locked again at 100.
    DataInfoMgr::Instance().ClearData();
    EXPECT_EQ(know("hat"), stage::format("{0} {1} 100", false, true));
}
