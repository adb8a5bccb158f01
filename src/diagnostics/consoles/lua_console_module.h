// The console of a game's scripts: what they log here, on the server and in the editor, and commands to them.
#pragma once
#include "diagnostics/consoles/log_window.h"
#include "stage/core/background.h"

namespace diagnostics {

class LuaConsoleModule : public LogWindow {
public:
    enum class Terminal : std::int32_t { Client, Server, Editor };

    std::vector<stage::Ref<stage::Button>> m_terminalButtons; // of each terminal, like the next two
    std::vector<stage::Ref<stage::SceneObject>> m_messagePanels;
    std::vector<stage::Ref<LogList>> m_logLists;
    stage::Ref<stage::InputField> m_serverCMDInput, m_clientCMDInput;
    stage::Ref<stage::Button> m_serverSubmit, m_clientSubmit, m_historyUp, m_historyDown, m_loadButton;

    void onWake() override;
    void onStart() override;
    void onEnable() override;
    void onUpdate() override;
    void onDisable() override;

    void ShowTerminal(Terminal terminal);
    void ClearOneLogger(Terminal terminal);
    void ClearAllLogger();
    bool isReading() const { return m_reading.has_value(); } // from the engine, right now

    void OnServerCMDSubmitClicked();
    void OnClientCMDSubmitClicked();
    void OnClientHistoryCMDUpwardClicked() { showFormerCommand(m_historyCmdIndex - 1); }
    void OnClientHistoryCMDDownwardClicked() { showFormerCommand(m_historyCmdIndex + 1); }
    void OnLoadClicked(); // runs the commands of a file

protected:
    LogList& shown() const override { return *m_logLists[int(m_activeTerminal)]; }
    void Clear() override { ClearOneLogger(m_activeTerminal); }

private:
    struct Batch {
        Terminal terminal;
        std::vector<LogItem> items;
    };
    static Batch readLog(Terminal terminal);
    void endReading();
    void SetReadStateCMD(bool reads) const;
    void showFormerCommand(int index);

    Terminal m_activeTerminal = Terminal::Client;
    std::string m_userID;
    std::vector<std::string> m_historyCmd;
    int m_historyCmdIndex = 0;

    std::optional<stage::Task<Batch>> m_reading; // on another thread, while it lasts
    double m_readAgainAt = 0;
    std::vector<Batch> m_waitForCreateItems; // have no rows yet

    DESCRIBE(LuaConsoleModule, base(LogWindow), m_terminalButtons, m_messagePanels, m_logLists, m_serverCMDInput,
             m_clientCMDInput, m_serverSubmit, m_clientSubmit, m_historyUp, m_historyDown, m_loadButton)
};

void addLuaConsole();

} // namespace diagnostics
