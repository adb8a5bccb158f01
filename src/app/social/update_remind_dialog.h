// Tells the player in a game that there is a newer version of it.
#pragma once
#include "app/screens/dialog.h"
#include "records/game_records.h"

namespace app {

class UpdateRemindDialog : public BackDialog {
public:
    // The last one that started; none once it is closed.
    static stage::Ref<UpdateRemindDialog> instance();
    void setLatestGameInfo(const records::GameInfo& gameInfo) { latestGameInfo = gameInfo; }

    stage::Ref<stage::Button> m_update, m_cancel;

    void onWake() override;
    void OnUpdateButtonClicked();
    static void OnCancelButtonClicked();
    bool OnBackEvent() override;

private:
    std::optional<records::GameInfo> latestGameInfo;

    DESCRIBE(UpdateRemindDialog, m_update, m_cancel)
};

void addUpdateRemindDialog();

} // namespace app
