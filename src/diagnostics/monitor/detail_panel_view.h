// Shows one of several panels: that whose toggle is on.
#pragma once
#include "stage/scene/script.h"
#include "stage/ui/toggle.h"

namespace diagnostics {

class DetailPanelView : public stage::Script {
public:
    struct DetailItem {
        stage::Ref<stage::Toggle> Toggle;
        stage::Ref<stage::SceneObject> Panel;

        DESCRIBE(DetailItem, Toggle, Panel)
    };
    std::vector<DetailItem> DetailItemList; // their toggles are of one group

    void onWake() override;
    // All views show the panel of the same number: the one chosen last. One that has fewer shows its first.
    void onEnable() override;

private:
    DESCRIBE(DetailPanelView, DetailItemList)
};

} // namespace diagnostics
