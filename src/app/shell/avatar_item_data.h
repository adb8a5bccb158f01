// What the avatar's items cost, and which are locked. Only the approval stage sells any: elsewhere all are free.
#pragma once
#include "foundation/data_info.h"

namespace app {

class AvatarItemDatainfo : public foundation::Singleton<AvatarItemDatainfo>, public foundation::iDataInfoInterface {
public:
    struct ItemData {
        std::string Id;
        bool IsLocked;
        std::int32_t Price;
    };

    // False, with what an unknown item costs, as long as nothing was said of it.
    bool TryGetItemData(const std::string& id, ItemData& data);
    // Tells the listeners of `kAvatarItemChange`.
    void RefreshItemData(const std::string& id, bool locked, std::int32_t price);
    void BuyItem(const std::string& id, const std::function<void()>& callback); // nobody is paid
    void ClearData() override;

    // Whether somebody asked for an item of which nothing is known.
    bool IsRequestData() const { return m_IsRequestData; }

protected:
    void OnInitialize() override { foundation::DataInfoMgr::Instance().Register(shared_from_this()); }

private:
    std::map<std::string, ItemData> m_Data;
    bool m_IsRequestData = false;
};

} // namespace app
