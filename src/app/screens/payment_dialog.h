// Offers of the game's currency. Nothing is bought yet: confirming closes the dialog, as its cross does.
#pragma once
#include "app/screens/dialog.h"
#include "stage/ui/toggle.h"
#include "ui/small_scripts.h"

namespace app {

// Needs its toggle and texts set before it wakes, because `onWake` starts listening to the toggle.
class PaymentItem : public stage::Script {
public:
    stage::Ref<stage::Toggle> m_Toggle;
    stage::Ref<stage::Text> m_CountTxt, m_MoneyTxt;

    void onWake() override;
    void SetData(int amount, int price);
    void SetSelectedAction(std::function<void()> action) { m_SelectedAction = std::move(action); }

private:
    void OnToggle(bool on);

    // Runs when the item is turned on, and may be empty. `PaymentDialog::onStart` sets it on each
    // copy.
    std::function<void()> m_SelectedAction;

    DESCRIBE(PaymentItem, m_Toggle, m_CountTxt, m_MoneyTxt)
};

class PaymentDialog : public BackDialog {
public:
    // Both the parent of the copied items and the group that their toggles share.
    stage::Ref<stage::ToggleGroup> m_ItemGrounp;
    // Stays in an inactive object; only its copies are shown.
    stage::Ref<PaymentItem> m_ItemPrefab;
    stage::Ref<stage::Text> m_SelectCountTxt;
    stage::Ref<stage::Button> m_close, m_confirm;
    // Filled by `onStart`, in the order of the offers.
    std::vector<stage::Ref<PaymentItem>> m_Items;

    void onStart() override;
    static void ClickCloseBtn();
    bool OnBackEvent() override;
    void RefreshSelectItem(int price) const;

private:
    DESCRIBE(PaymentDialog, m_ItemGrounp, m_ItemPrefab, m_SelectCountTxt, m_close, m_confirm)
};

void addPaymentDialog();

} // namespace app
