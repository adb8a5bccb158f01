/*
 * Follows one currency from unknown to known and back to cleared. Refreshing stores a balance and
 * broadcasts it, and clearing through the manager reaches the same single instance that the test
 * holds.
 */
#include "foundation/data_info.h"
#include "foundation/event_bus.h"
#include "support/app.h"
#include <gmock/gmock.h>

namespace {

using foundation::CurrencyDataInfo;
using foundation::DataInfoMgr;
using enum foundation::ECurrencyType;
namespace EventUtil = foundation::EventUtil;

class DataInfo : public AppTest {};

TEST_F(DataInfo, KeepsBalancesUntilAllCachesAreCleared) {
    std::vector<std::string> changes;
    EventUtil::Register(EventUtil::EventType::kCurrencyChange, [&](EventUtil::Arguments arguments) {
        changes.push_back(arguments[0].toText() + ":" + arguments[1].toText());
    });
    CurrencyDataInfo& currency = CurrencyDataInfo::Instance();
    CurrencyDataInfo::CurrencyData data;
    EXPECT_FALSE(currency.TryGetCurrencyData(Glod, data));
    // A failed lookup still writes to data: the caller gets this count and not the old one.
    EXPECT_EQ(data.Count, 999999999);
    EXPECT_TRUE(currency.IsRequestData());

    currency.RefreshCurrencyData(Glod, 5);
    currency.RefreshCurrencyData(Glod, 5);
    // An unchanged balance is announced again.
    EXPECT_THAT(changes, testing::ElementsAre("1:5", "1:5"));
    EXPECT_TRUE(currency.TryGetCurrencyData(Glod, data));
    EXPECT_EQ(data.Count, 5);

    DataInfoMgr::Instance().ClearData();
    EXPECT_FALSE(currency.IsRequestData());
    EXPECT_FALSE(currency.TryGetCurrencyData(Glod, data));
    // The handler refers to the local changes and must not outlive it.
    EventUtil::Clear();
    foundation::SignletonManager::Dispose();
}

} // namespace
