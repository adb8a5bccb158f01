/*
 * Keeps lock and price of items by id while IsApproval holds, and otherwise reports any item as
 * unlocked at price 0. RefreshItemData fills the map that TryGetItemData reads; a miss there sets
 * a flag that stays until ClearData.
 */
#include "app/shell/avatar_item_data.h"
#include "foundation/event_bus.h"
#include "settings/setting.h"

namespace app {

bool AvatarItemDatainfo::TryGetItemData(const std::string& id, ItemData& data) {
    if (!settings::setting().IsApproval()) {
        data = {id, false, 0};
        return true;
    }
    if (const auto known = m_Data.find(id); known != m_Data.end()) {
        data = known->second;
        return true;
    }
    data = {id, true, 100};
    m_IsRequestData = true;
    return false;
}

void AvatarItemDatainfo::RefreshItemData(const std::string& id, bool locked, std::int32_t price) {
    if (!settings::setting().IsApproval()) return;
    const ItemData& item = m_Data.insert_or_assign(id, ItemData{id, locked, price}).first->second;
    // Listeners get a copy, so later changes to the map do not alter what they hold.
    foundation::EventUtil::Broadcast(foundation::EventUtil::EventType::kAvatarItemChange,
                                     {std::make_shared<ItemData>(item)});
}

void AvatarItemDatainfo::BuyItem(const std::string& id, const std::function<void()>& callback) {
    if (!settings::setting().IsApproval()) return;
    // The change is stored and broadcast before the callback runs.
    RefreshItemData(id, false, 100);
    if (callback) callback();
}

void AvatarItemDatainfo::ClearData() {
    m_Data.clear();
    m_IsRequestData = false;
}

} // namespace app
