/*
 * Builds the payment screen and runs it. The template holds a single hidden offer; on start the
 * dialog copies it for each entry of the table, fills the copies and turns the first one on. A
 * change of a toggle goes to `PaymentItem::OnToggle`, which recolours the texts and, when turned
 * on, calls the stored action; that leads to `RefreshSelectItem`, which writes the price beside
 * the confirm button.
 */
#include "app/screens/payment_dialog.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/look.h"
#include "app/screens/text_localization.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"

namespace app {
namespace {

constexpr struct {
    int amount, price;
} offers[] = {{600, 6}, {3000, 30}, {6800, 68}, {12800, 128}, {32800, 328}, {64800, 648}};

// The currency sign is a localized text, looked up at each call and put before the number.
std::string priceText(int price) { return localized("key_monetary_unit") + stage::format("{0}", price); }

} // namespace

void PaymentItem::onWake() { m_Toggle->valueChanged.add({this, &PaymentItem::OnToggle}); }

void PaymentItem::SetData(int amount, int price) {
    m_CountTxt->setText(stage::format("{0}", amount));
    m_MoneyTxt->setText(priceText(price));
    // A new number changes the width of the text, so the row of coin and count is laid out again.
    stage::rebuildLayout(m_CountTxt->object()->parent()->component<stage::RectTransform>());
}
void PaymentItem::OnToggle(bool on) {
    // The bool serves as the index of the colour: 0 for off, 1 for on.
    for (const auto& text : {m_CountTxt, m_MoneyTxt}) text->object()->component<ui::TextColorEnum>()->setIdx(on);
    // The item that is turned off only changes its colours, so the price shown is set by the one
    // turned on.
    if (on && m_SelectedAction) m_SelectedAction();
}

void PaymentDialog::onStart() {
    for (const auto& button : {m_close, m_confirm}) button->clicked.add([] { ClickCloseBtn(); });
    for (const auto& offer : offers) {
        m_Items.push_back(stage::copy(m_ItemPrefab->object(), m_ItemGrounp->object())->component<PaymentItem>());
        m_Items.back()->SetData(offer.amount, offer.price);
        m_Items.back()->SetSelectedAction([this, price = offer.price] { RefreshSelectItem(price); });
    }
    // Has to come after the loop: turning the first item on runs its action, which fills in the
    // price at the bottom, 6 at first.
    m_ItemGrounp->turnOn(m_Items.front()->m_Toggle);
}
bool PaymentDialog::OnBackEvent() {
    ClickCloseBtn();
    return true;
}
// Takes the top dialog off the stack without naming this one, so it is meant for the time while
// this one is on top.
void PaymentDialog::ClickCloseBtn() { DialogStack::Instance().Pop(); }
void PaymentDialog::RefreshSelectItem(int price) const { m_SelectCountTxt->setText(priceText(price)); }

namespace {

// A coin with the amount, above its price.
stage::Ref<PaymentItem> addOffer(const stage::Ref<stage::SceneObject>& parent, stage::Vector2 size,
                                 const stage::Ref<stage::ToggleGroup>& group) {
    const auto ground = look::plate("Offer", parent, look::quiet, 22);
    const auto& object = ground->object();
    ground->rect().setSizeDelta(size);
    const auto chosen = look::plate("Chosen", object, look::accent, 22);
    chosen->rect().stretch();
    chosen->setRaycastTarget(false);
    const auto item = object->add<PaymentItem>();
    item->m_Toggle = object->add<stage::Toggle>();
    item->m_Toggle->setGraphic(chosen);
    item->m_Toggle->setGroup(group);

    const auto text = [](const char* name, const auto& parent, int size, look::Weight weight) {
        const auto text = look::label(name, parent, size, weight);
        // The order matters to `OnToggle`: ink on the quiet ground comes first, paper on the
        // accent colour second.
        text->object()->template add<ui::TextColorEnum>()->m_Colors = {look::ink, look::paper};
        return text;
    };
    const auto amount = look::row("Amount", object);
    amount->component<stage::HorizontalLayout>()->set(&stage::LineLayoutValues::spacing, 8);
    amount->component<stage::RectTransform>()->setSizeDelta({size.x, 48});
    // The amount lies above the middle, from 0 to 48, and the price below it, from -46 to -6, so
    // they do not overlap.
    amount->component<stage::RectTransform>()->setAnchoredPosition({0, 24});
    look::coin(amount, 30);
    item->m_CountTxt = text("Count", amount, 32, look::Weight::semiBold);
    item->m_MoneyTxt = text("Price", object, 26, look::Weight::regular);
    item->m_MoneyTxt->rect().setSizeDelta({size.x, 40});
    item->m_MoneyTxt->rect().setAnchoredPosition({0, -26});
    return item;
}

} // namespace

void addPaymentDialog() {
    look::addScreen(DialogViewConst::PaymentDialog.PrefabPath, [](const auto& root) {
        constexpr float width = 600, gap = 16;
        // Three cells and two gaps fill the width: (600 - 32) / 3 is about 189.3. The six offers
        // thus take two rows.
        constexpr stage::Vector2 cell{(width - 2 * gap) / 3, 136};
        const auto card = look::dialogCard(root, width + 80);
        const auto dialog = root->template add<PaymentDialog>();
        const auto header = look::header(card);
        localize(header.title, "key_payment");
        dialog->m_close = header.close;

        const auto offers = look::part("Offers", card);
        const auto grid = offers->template add<stage::GridLayout>();
        grid->set(&stage::GridLayoutValues::cellSize, cell);
        grid->set(&stage::GridLayoutValues::spacing, {gap, gap});
        dialog->m_ItemGrounp = offers->template add<stage::ToggleGroup>();
        const auto depot = look::part("Depot", root);
        // Hides the pattern, which is only there to be copied. It is switched off before
        // `addOffer` puts a `PaymentItem` into it, since `onWake` needs the toggle that is set
        // only afterwards.
        depot->setActive(false);
        dialog->m_ItemPrefab = addOffer(depot, cell, dialog->m_ItemGrounp);

        const auto footer = look::buttonRow(card);
        dialog->m_SelectCountTxt = look::label("Price", footer, 40, look::Weight::semiBold);
        dialog->m_confirm = look::button("Confirm", footer, look::Emphasis::high);
        localize(look::labelOf(dialog->m_confirm), "key_payment_confirm");
    });
}

} // namespace app
