// The app's own log on the screen, in builds for debugging.
#pragma once
#include "diagnostics/consoles/log_window.h"

namespace diagnostics {

class LogViewer : public LogWindow {
public:
    stage::Ref<LogList> m_logList;

    void onStart() override;
    void onUpdate() override;

protected:
    LogList& shown() const override { return *m_logList; }

private:
    DESCRIBE(LogViewer, base(LogWindow), m_logList)
};

void addLogViewer();

} // namespace diagnostics
