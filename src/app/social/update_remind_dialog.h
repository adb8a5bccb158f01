// Tells the player in a game that there is a newer version of it.
#pragma once
#include "records/game_records.h"
#include "stage/core/describe.h"
#include "stage/scene/script.h"
#include "stage/ui/button.h"

namespace app {

class UpdateRemindDialog : public stage::Script {
public:
    // The last one that started; none once it is closed.
    static stage::Ref<UpdateRemindDialog> instance();
    void setLatestGameInfo(const records::GameInfo& gameInfo) { latestGameInfo = gameInfo; }

    stage::Ref<stage::Button> m_update, m_cancel;

    void onWake() override;
    void OnUpdateButtonClicked();
    static void OnCancelButtonClicked();

private:
    std::optional<records::GameInfo> latestGameInfo;

    DESCRIBE(UpdateRemindDialog, m_update, m_cancel)
};

void addUpdateRemindDialog();

} // namespace app
