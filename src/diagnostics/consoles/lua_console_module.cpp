#include "diagnostics/consoles/lua_console_module.h"
#include "app/screens/dialog_stack.h"
#include "app/shell/session.h"
#include "bridge/sandbox_dll.h"
#include "diagnostics/look.h"
#include "settings/setting.h"
#include "stage/core/files.h"
#include "stage/core/log.h"
#include "stage/device/platform.h"

namespace diagnostics {
namespace {

namespace SandboxDLL = engine::SandboxDLL;
using stage::Color;

enum class ConsoleCMD { RegistUser, GetServerLog, LuaCMD, SetReadState, UnregistUser, ClientLuaCMD };
enum ReadState { NullLogger = -2, TotalFinish = -1 }; // in place of a level

constexpr Color colorNormal = look::raised, colorSelected = look::chosen;

void send(ConsoleCMD command, const std::string& text = "") { SandboxDLL::sendConsoleCMD(int(command), text); }

} // namespace

// The window

void LuaConsoleModule::onWake() {
    LogWindow::onWake();
    for (const Terminal terminal : {Terminal::Client, Terminal::Server, Terminal::Editor})
        m_terminalButtons[int(terminal)]->clicked.add([this, terminal] {
            if (terminal != m_activeTerminal) ShowTerminal(terminal);
        });
    m_serverSubmit->clicked.add({this, &LuaConsoleModule::OnServerCMDSubmitClicked});
    m_clientSubmit->clicked.add({this, &LuaConsoleModule::OnClientCMDSubmitClicked});
    onReturn(m_serverCMDInput, [this] { OnServerCMDSubmitClicked(); });
    onReturn(m_clientCMDInput, [this] { OnClientCMDSubmitClicked(); });
    m_historyUp->clicked.add({this, &LuaConsoleModule::OnClientHistoryCMDUpwardClicked});
    m_historyDown->clicked.add({this, &LuaConsoleModule::OnClientHistoryCMDDownwardClicked});
    m_loadButton->clicked.add({this, &LuaConsoleModule::OnLoadClicked});

    const auto& user = app::session().userInfo();
    const stage::OptText id = settings::setting().IsDebugQuickOpen ? settings::setting().localUserId
                              : user                               ? user->userID
                                                                   : std::nullopt;
    m_userID = id.value_or("");
}
void LuaConsoleModule::onStart() { ShowTerminal(Terminal::Client); }

void LuaConsoleModule::onEnable() {
    send(ConsoleCMD::RegistUser, m_userID);
    if (m_activeTerminal == Terminal::Server) SetReadStateCMD(true);
}

void LuaConsoleModule::onDisable() {
    endReading(); // the engine may be gone soon
    stage::log("Console: end log");
    send(ConsoleCMD::UnregistUser, m_userID);
    ClearOneLogger(Terminal::Server);
    m_historyCmd.clear();
    m_historyCmdIndex = 0;
}

void LuaConsoleModule::ShowTerminal(Terminal terminal) {
    m_activeTerminal = terminal;
    SandboxDLL::createInGameLogger(int(terminal));
    for (int i = 0; i < int(m_messagePanels.size()); ++i) {
        m_messagePanels[i]->setActive(i == int(terminal));
        m_terminalButtons[i]->targetGraphic()->setColor(i == int(terminal) ? colorSelected : colorNormal);
    }
    shown().Refresh(filter());
    SetReadStateCMD(terminal == Terminal::Server);
    m_readAgainAt = 0;
}

void LuaConsoleModule::ClearOneLogger(Terminal terminal) {
    endReading(); // or a line could go between its length and its text
    std::erase_if(m_waitForCreateItems, [&](const Batch& batch) { return batch.terminal == terminal; });
    SandboxDLL::clearInGameLogger(int(terminal));
    m_logLists[int(terminal)]->Clear();
}
void LuaConsoleModule::ClearAllLogger() {
    for (const Terminal terminal : {Terminal::Client, Terminal::Server, Terminal::Editor}) ClearOneLogger(terminal);
}

// The lines

void LuaConsoleModule::onUpdate() {
    if (m_reading && m_reading->done()) endReading();
    for (Batch& batch : std::exchange(m_waitForCreateItems, {}))
        m_logLists[int(batch.terminal)]->Add(std::move(batch.items), filter());
    const double now = stage::platform().clock.unscaledTime;
    if (!m_reading && now >= m_readAgainAt) {
        m_readAgainAt = now + 1;
        m_reading = stage::background([terminal = m_activeTerminal] { return readLog(terminal); });
    }
}

void LuaConsoleModule::endReading() {
    if (!m_reading) return;
    auto reading = *std::exchange(m_reading, {});
    stage::guard("reading the scripts' log", [&] { m_waitForCreateItems.push_back(reading.get()); });
}

LuaConsoleModule::Batch LuaConsoleModule::readLog(Terminal terminal) {
    constexpr std::size_t most = 20'000; // or a script that never stops would keep us here
    Batch batch{terminal, {}};
    if (terminal == Terminal::Server) send(ConsoleCMD::GetServerLog);
    while (batch.items.size() < most) {
        const int level = SandboxDLL::readFrontInGameLogItemLevel(int(terminal));
        if (level == TotalFinish || level == NullLogger) break;
        const int length = SandboxDLL::readInGameLogItemLen(int(terminal));
        if (length < 0) break;
        std::string line(std::size_t(length), '\0');
        SandboxDLL::readInGameLogItems(int(terminal), reinterpret_cast<unsigned char*>(line.data()), length);
        const bool known = level >= int(LogLevel::Info) && level <= int(LogLevel::Error);
        batch.items.push_back({known ? LogLevel(level) : LogLevel::Info, std::move(line)});
    }
    return batch;
}

// Commands

void LuaConsoleModule::SetReadStateCMD(bool reads) const {
    send(ConsoleCMD::SetReadState, (reads ? "1" : "0") + m_userID);
}

void LuaConsoleModule::OnServerCMDSubmitClicked() {
    send(ConsoleCMD::LuaCMD, m_serverCMDInput->text());
    m_serverCMDInput->setText("");
}

void LuaConsoleModule::OnClientCMDSubmitClicked() {
    m_historyCmd.push_back(m_clientCMDInput->text());
    m_historyCmdIndex = int(m_historyCmd.size());
    m_clientCMDInput->setText("");
    send(ConsoleCMD::ClientLuaCMD, m_historyCmd.back());
}

void LuaConsoleModule::showFormerCommand(int index) {
    if (index < 0 || index >= int(m_historyCmd.size())) return;
    m_historyCmdIndex = index;
    m_clientCMDInput->setText(m_historyCmd[std::size_t(index)]);
}

void LuaConsoleModule::OnLoadClicked() {
    const std::string file = stage::platform().facts.persistentFolder + "/LuaCmd.txt";
    if (stage::hasFile(file)) send(ConsoleCMD::ClientLuaCMD, stage::readText(file));
}

// How it looks

void addLuaConsole() {
    app::look::addScreen(app::DialogViewConst::LuaConsole.PrefabPath, [](const auto& root) {
        const auto console = root->template add<LuaConsoleModule>();
        buildLogWindow(*console, "Scripts");
        const auto button = [](const char* name, const auto& row, float width) {
            const auto button = look::button(name, row, name);
            look::wish(button->object(), width, look::controlHeight);
            return button;
        };
        for (const char* const terminal : {"Client", "Server", "Editor"}) {
            console->m_terminalButtons.push_back(button(terminal, console->m_titleBar, 100));
            const auto panel = look::part(terminal, console->m_window->object());
            console->m_messagePanels.push_back(panel);
            const auto column = panel->template add<stage::VerticalLayout>();
            column->set(&stage::LineLayoutValues::spacing, 8);
            column->set(&stage::LineLayoutValues::childForceExpandHeight, false);
            panel->template add<stage::LayoutElement>()->set(&stage::LayoutElementValues::flexibleHeight, 1);
            console->m_logLists.push_back(addLogList(panel));
        }
        console->m_closeButton->object()->setSiblingIndex(console->m_titleBar->childCount());

        const auto client = look::row("Command", console->m_messagePanels[0]);
        console->m_clientCMDInput = look::inputField("ClientConsoleCMDInput", client, "Command to the scripts here");
        console->m_historyUp = button("↑", client, 44);
        console->m_historyDown = button("↓", client, 44);
        console->m_clientSubmit = button("Run", client, 66);
        console->m_loadButton = button("Run file", client, 90);
        const auto server = look::row("Command", console->m_messagePanels[1]);
        console->m_serverCMDInput =
            look::inputField("ServerConsoleCMDInput", server, "Command to the server's scripts");
        console->m_serverSubmit = button("Run", server, 66);
    });
}

} // namespace diagnostics
