/*
 * Runs the script console against a test engine that hands out log lines and records the commands
 * sent to it. Lines go from the engine to one list per terminal, are read over several frames and
 * are then hidden or shown by level and search pattern. Commands go the other way, as a number
 * followed by text. The tests share one console, opened by the fixture, and must call read() after
 * printing before they look at the lists. OnCloseClicked leaves the module alive for the next
 * opening, while CloseLuaConsole destroys it and makes older references empty.
 */
#include "app/screens/dialog_stack.h"
#include "app/screens/global_gameobject.h"
#include "app/screens/screens_test.h"
#include "app/screens/setting_dialog.h"
#include "diagnostics/consoles/lua_console_manager.h"
#include "diagnostics/consoles/lua_console_module.h"
#include "settings/setting.h"
#include "stage/core/files.h"
#include "support/random_play.h"
#include "support/test_engine.h"

using namespace diagnostics;
using Terminal = LuaConsoleModule::Terminal;

namespace {

class LuaConsole : public ScreensTest {
protected:
    // The user id has to be set before the console opens, because opening already sends it to the
    // engine.
    LuaConsole() {
        startLuaConsole();
        settings::setting().IsDebugQuickOpen = true;
        settings::setting().localUserId = "7";
        console = open();
    }
    stage::Ref<LuaConsoleModule> open() {
        LuaConsoleManager::Instance()->ShowLuaConsole();
        step();
        return app::GlobalGameobject::DialogCanvas()->object()->componentBelow<LuaConsoleModule>();
    }
    // For the next lines.
    void read() {
        // A reading starts only after some time and then takes several frames. Waiting first
        // matters: isReading() would still be false and the loop would end before it began.
        wait(1);
        while (console->isReading()) step();
        step();
    }
    void print(int count, int level = 2, Terminal terminal = Terminal::Client) {
        // The number goes on counting across calls, so each printed line can be told from the
        // others in a test.
        for (int i = 0; i < count; ++i) engine->logScript(int(terminal), level, stage::format("line {0}", ++printed));
    }
    // Gives the texts in list order, with their colour tags. Lines hidden by the filter stay among
    // the items and are skipped here.
    std::vector<std::string> shown(Terminal terminal = Terminal::Client) const {
        std::vector<std::string> lines;
        for (const LogItem& item : console->m_logLists[int(terminal)]->items())
            if (item.view->object()->activeSelf()) lines.push_back(item.view->text());
        return lines;
    }
    // Gives the commands sent since the last call and then forgets the recorded calls, so each
    // check sees new ones alone. The first 15 characters, "sendConsoleCMD ", are cut off:
    // "sendConsoleCMD 0 7" becomes "0 7". Calls with a bare 1 are left out, as they would turn up
    // between the others.
    std::vector<std::string> commands() {
        std::vector<std::string> all;
        for (const auto& call : engine->calls())
            if (call.name == "sendConsoleCMD" && call.text != "sendConsoleCMD 1 ") all.push_back(call.text.substr(15));
        engine->forgetCalls();
        return all;
    }

    TestEngine engine;
    stage::Ref<LuaConsoleModule> console;
    int printed = 0;
};

// Of 600 lines the first 100 are dropped, which leaves 101 to 600. With 10,000 more there are
// 10,600, so the list then starts at 10,101. These are printed while the console is closed and
// must still be there when it opens.
TEST_F(LuaConsole, KeepsTheNewest500Lines) {
    print(600);
    read();
    EXPECT_EQ(shown().size(), 500u);
    EXPECT_EQ(shown().front(), "<color=#FFFFFF>line 101</color>");

    console->OnCloseClicked();
    print(10'000);
    open();
    read();
    EXPECT_EQ(shown().size(), 500u);
    EXPECT_EQ(shown().front(), "<color=#FFFFFF>line 10101</color>");

    click(console->m_clearButton);
    EXPECT_TRUE(shown().empty());
}

TEST_F(LuaConsole, ShowsTheChosenLevelsAndWhatIsSought) {
    // Levels 2, 3 and 4 have a colour each, and the unknown 7 is shown like 2. The zero byte that
    // ends each text must not reach the view.
    for (const auto& [level, line] : {std::pair{2, "plain"}, {3, "careful"}, {4, "wrong (1)"}, {7, "odd"}})
        engine->logScript(0, level, line + std::string("\0", 1));
    read();
    EXPECT_THAT(shown(), testing::ElementsAre("<color=#FFFFFF>plain</color>", "<color=#FFAD00>careful</color>",
                                              "<color=#FD2954>wrong (1)</color>", "<color=#FFFFFF>odd</color>"));
    // Each button toggles one level: the first hides plain lines, the second warnings. The warning
    // printed afterwards must be hidden as it arrives. Showing warnings again gives three lines:
    // the two warnings and the error.
    click(console->m_levelButtons[0]);
    click(console->m_levelButtons[1]);
    print(1, 3);
    read();
    EXPECT_THAT(shown(), testing::ElementsAre("<color=#FD2954>wrong (1)</color>"));
    click(console->m_levelButtons[1]);
    EXPECT_EQ(shown().size(), 3u);
    click(console->m_levelButtons[0]);

    // The pattern is matched against the bare text, without colour tags. "^.{3,5}$" finds "plain"
    // and "odd"; "(1" is no valid expression and is sought as it stands, in "wrong (1)"; "Plain"
    // finds nothing because case counts; an empty pattern shows all five lines.
    for (const auto& [pattern, count] : {std::pair{"^.{3,5}$", 2}, {"(1", 1}, {"Plain", 0}, {"", 5}}) {
        console->m_searchInput->setText(pattern);
        console->OnSearchClicked();
        EXPECT_EQ(int(shown().size()), count) << pattern;
    }
}

TEST_F(LuaConsole, TalksToTheScripts) {
    // Opening sends the user id with 0, then the chosen terminal and the user id with 3: "07" is
    // terminal 0 and user 7, and "17" below is terminal 1.
    EXPECT_THAT(commands(), testing::ElementsAre("0 7", "3 07"));
    const auto run = [&](const auto& field, const std::string& command) {
        field->setText(command);
        field->beginEdit();
        platform.input.type("\n");
        step();
    };
    console->m_clientCMDInput->beginEdit();
    // Both line breaks arrive before the field is looked at, yet each line must be sent as a
    // command of its own and the field left empty.
    platform.input.type("one()\ntwo()\n"); // in a long frame
    step(2);
    EXPECT_THAT(commands(), testing::ElementsAre("5 one()", "5 two()"));
    EXPECT_EQ(console->m_clientCMDInput->text(), "");
    // The history starts behind the newest command and stops at both ends: a further step up stays
    // at "one()", a further step down at "two()".
    for (const auto& [button, command] : {std::pair{console->m_historyUp, "two()"},
                                          {console->m_historyUp, "one()"},
                                          {console->m_historyUp, "one()"},
                                          {console->m_historyDown, "two()"},
                                          {console->m_historyDown, "two()"}}) {
        click(button);
        EXPECT_EQ(console->m_clientCMDInput->text(), command);
    }

    // Commands for the server are sent with 2, those for the client with 5. Choosing a terminal is
    // itself told to the engine.
    click(console->m_terminalButtons[1]);
    run(console->m_serverCMDInput, "three()");
    print(1, 4, Terminal::Server);
    EXPECT_THAT(commands(), testing::ElementsAre("3 17", "2 three()"));
    read();
    EXPECT_EQ(shown(Terminal::Server).size(), 2u);
    click(console->m_terminalButtons[0]);
    EXPECT_THAT(commands(), testing::ElementsAre("3 07"));

    // There is no command file yet, so the button must send nothing. Once written, the file is
    // sent whole as one command with its line break, unlike lines that are typed.
    click(console->m_loadButton);
    EXPECT_TRUE(commands().empty());
    stage::writeText(platform.facts.persistentFolder + "/LuaCmd.txt", "four()\nfive()");
    click(console->m_loadButton);
    EXPECT_THAT(commands(), testing::ElementsAre("5 four()\nfive()"));

    // Closing tells the engine with 4 and empties the lists of the other terminals as well.
    click(console->m_closeButton);
    EXPECT_THAT(commands(), testing::ElementsAre("4 7"));
    EXPECT_TRUE(shown(Terminal::Server).empty());
}

TEST_F(LuaConsole, IsOpenedByTheEngineAndInTheSettings) {
    const auto isOpen = [&] {
        step();
        const auto shown = app::GlobalGameobject::DialogCanvas()->object()->componentBelow<LuaConsoleModule>();
        return shown && shown->object()->active();
    };
    // The engine's callbacks take the object they belong to as their first argument, so it is
    // fetched from the engine as the real caller would pass it.
    void* const api = engine->get(nullptr, "ssMirelApi._instance").as<void*>();
    const auto& calls = engine->callbacks().ssMirelApi;
    calls.uiMonitorLuaConsole(api, false);
    EXPECT_FALSE(isOpen());
    calls.uiMonitorLuaConsole(api, true);
    EXPECT_TRUE(isOpen());
    LuaConsoleManager::Instance()->CloseLuaConsole();

    const auto settings = app::DialogStack::Instance().Push<app::SettingDialog>(app::DialogViewConst::SettingDialog);
    // Five clicks in quick succession open the console. The first four are followed by a pause of
    // 1.2 seconds, which starts the count anew; without that, the fifth click would open it too
    // early. The next four, half a second apart, complete the second row.
    for (const double pause : {0., 0.5, 0.5, 0.5, 1.2, 0.5, 0.5, 0.5, 0.5}) {
        EXPECT_FALSE(isOpen());
        platform.clock.setRealTime(platform.clock.realTime() + pause);
        click(settings->m_consoleButton);
    }
    EXPECT_TRUE(isOpen());

    // It is closed, and opened again from settings that came later.
    console = open();
    console->OnCloseClicked();
    app::DialogStack::Instance().PopAll();
    const auto later = app::DialogStack::Instance().Push(app::DialogViewConst::SettingDialog);
    open();
    // The module is reused, so it has to be moved in front of a dialog that was added after it.
    EXPECT_GT(console->object()->siblingIndex(), later->siblingIndex());
}

TEST_F(LuaConsole, StaysInOrderWhateverIsDone) {
    // The seeds are fixed, so a failure can be repeated from the seed and step in the trace.
    for (unsigned seed = 1; seed <= 3; ++seed) {
        RandomPlay random(seed);
        for (int i = 0; i < 80; ++i) {
            SCOPED_TRACE(stage::format("seed {0}, step {1}", seed, i));
            switch (random.below(9)) {
            case 0:
                print(random.below(300), 2 + random.below(3), Terminal(random.below(3)));
                break;
            case 1:
                click(console->m_terminalButtons[random.below(3)]);
                break;
            case 2:
                click(console->m_levelButtons[random.below(3)]);
                break;
            case 3:
                console->m_searchInput->setText(random.below(2) ? stage::format("{0}", random.below(10)) : "");
                click(console->m_searchButton);
                break;
            case 4:
                click(random.below(2) ? console->m_clearButton : console->m_clientSubmit);
                break;
            case 5:
                click(console->m_closeButton);
                break;
            case 6:
                LuaConsoleManager::Instance()->CloseLuaConsole();
                break;
            case 7:
                LuaConsoleManager::Instance()->ClearAllLogger();
                break;
            default:
                wait(random.below(2));
            }
            // Some of the actions close or destroy the console, so the reference is fetched anew
            // before it is used.
            console = open();
            const int active = console->m_messagePanels[1]->active()   ? 1
                               : console->m_messagePanels[2]->active() ? 2
                                                                       : 0;
            // Two rules must hold after each action: the list stays within its limit, and a line's
            // view is active exactly if the filter shows that line, no matter whether the line or
            // the filter came first.
            const auto& items = console->m_logLists[std::size_t(active)]->items();
            EXPECT_LE(items.size(), LogList::logItemMaxSize);
            for (const LogItem& item : items) {
                ASSERT_TRUE(item.view);
                ASSERT_EQ(item.view->object()->activeSelf(), console->filter().shows(item));
            }
        }
    }
}

// Whatever is written meanwhile.
TEST_F(LuaConsole, StaysWhereItIsReadUntilItIsBackAtTheNewestLine) {
    print(500);
    read();
    const auto view = console->m_logLists[0]->object()->component<stage::ScrollView>();
    const auto& lines = console->m_logLists[0]->items();
    // Moves the finger in three equal parts with a frame of the given length after each; a
    // negative distance pulls it down, towards older lines. The frame length sets the speed: 60
    // units in 0.045 seconds are a fling, in 1.5 seconds a slow drag. The wait at the end lets the
    // list come to rest.
    const auto drag = [&](float up, double seconds, int printedBeforeItEnds = 0) {
        stage::PointerData data;
        data.position = view->rect().worldCorners()[0].xy() + stage::Vector2(50, 50);
        view->onBeforeDrag(data);
        view->onBeginDrag(data);
        for (int i = 0; i < 3; ++i) {
            data.position.y += up / 3;
            view->onDrag(data);
            app.step(seconds);
        }
        // The comma puts both calls under the condition, so the lines are printed and read while
        // the finger is still down.
        if (printedBeforeItEnds) print(printedBeforeItEnds), read();
        view->onEndDrag(data);
        wait(5);
    };
    stage::PointerData mouse;
    // Position 0 is the newest line and 1 the oldest. Turning by 0 stays at the bottom, 1 goes up,
    // and -2 comes back and stops at 0.
    for (const float notches : {0.f, 1.f, -2.f}) {
        mouse.scroll.y = notches;
        view->onScroll(mouse);
        wait(1);
        EXPECT_EQ(view->position().y > 0, notches > 0) << notches;
    }
    // A short way, flung and slowly, then far up.
    for (const auto& [up, seconds] : {std::pair{-60.f, 0.015}, {-60.f, 0.5}, {-4000.f, 0.5}}) {
        SCOPED_TRACE(up);
        drag(up, seconds);
        // The list is full, so 40 new lines push out the 40 oldest. The line at 250 survives that,
        // at index 210, and must not move on the screen although the content above it has gone.
        const auto line = lines[250].view;
        const float place = line->object()->position().y;
        print(40);
        read();
        EXPECT_NEAR(line->object()->position().y, place, 0.1f);
    }
    drag(-1e6, 0.02);
    print(40);
    read();
    EXPECT_NEAR(view->position().y, 1, 1e-4f) << "what was read there is gone";
    // Lines that arrive during the drag must not keep it from reaching the end. From then on the
    // list follows new lines again.
    drag(1e6, 0.02, 3);
    print(40);
    print(1, 4);
    read();
    EXPECT_NEAR(view->position().y, 0, 1e-4f);
    // This switches plain lines off, which leaves the single error printed just before. The
    // content is now shorter than the view and must not stay scrolled away.
    console->SwitchLogLevelFilter(LogLevel::Info);
    step();
    EXPECT_EQ(view->content->anchoredPosition().y, 0) << "the only line is in sight";
}

TEST_F(LuaConsole, ShowsNothingOlderThanItsClearing) {
    read();
    print(500);
    while (!console->isReading()) step();
    // The click falls into a running reading. What that reading still brings was printed before
    // the clearing and must not show up after it.
    click(console->m_clearButton);
    step(3);
    EXPECT_TRUE(shown().empty());
}

// Whoever closes it may end the engine next.
TEST_F(LuaConsole, ReadsNoMoreOnceItIsClosed) {
    // So many lines keep the reading busy when the console is closed. The engine is restarted at
    // once, so a call recorded in the 100 frames after that could only come from a reading that
    // had not stopped.
    print(10'000);
    wait(1);
    LuaConsoleManager::Instance()->CloseLuaConsole();
    engine->restart();
    step(100);
    EXPECT_FALSE(console);
    EXPECT_TRUE(engine->calls().empty());
    EXPECT_TRUE(open());
}

} // namespace
