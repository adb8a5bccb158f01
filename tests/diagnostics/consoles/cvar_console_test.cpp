/*
 * Fills the sheet of debug functions with entries of several types, opens the console built from
 * it and works its controls. Tagged methods and entries of the engine end up in the same groups,
 * each with one panel per kind of control. The sheet has to be filled before open() is called,
 * since the console is expected to have its controls by then. What the entries receive is noted as
 * text and compared at the end.
 */
#include "app/screens/screens_test.h"
#include "diagnostics/consoles/cvar_console.h"
#include "stage/ui/input_field.h"
#include "ui/sandbox/ui_runtime.h"

using namespace diagnostics;

namespace {

class CVarConsole : public ScreensTest {
protected:
    CVarConsole() {
        addCVarConsole();
        stage::newObject("runtime")->add<ui::UiRuntime>()->UiRoot = stage::newObject("root");
        step();
    }
    static cVarDebugConsoleManager& open() {
        const auto console = cVarDebugConsoleManager::Instance();
        console->showDebugCanvas();
        return *console;
    }
    // The kind is the index of a panel: 0 holds buttons, 1 toggles and 2 input fields. An unknown
    // group gives an empty reference.
    template <class Control>
    static stage::Ref<Control> control(const cVarDebugConsoleManager& console, const std::string& group, int kind) {
        for (const auto& each : console.groups())
            if (each.name == group) return each.panels[kind]->template componentBelow<Control>(true);
        return {};
    }
};

TEST_F(CVarConsole, IsEmptyWithoutEntries) {
    auto& console = open();
    ASSERT_EQ(console.groups().size(), 1u);
    EXPECT_EQ(console.groups()[0].name, "Common");
    EXPECT_TRUE(console.groups()[0].panels[0]->active());
    // The dropdown's value is the index of the one panel to show, so choosing 2 must also hide
    // panel 0.
    console.onDropdownChanged(2);
    EXPECT_FALSE(console.groups()[0].panels[0]->active());
    EXPECT_TRUE(console.groups()[0].panels[2]->active());
    console.onCloseButtonClicked();
    EXPECT_FALSE(console.canvas()->active());
}

TEST_F(CVarConsole, HasATriggerBesideThoseOfOtherTools) {
    EXPECT_EQ(addTriggerButton("Variables")->object()->parent(), addTriggerButton("Monitor")->object()->parent());
}

TEST_F(CVarConsole, HasAControlOfEachKind) {
    std::vector<std::string> called;
    const auto note = [&](const auto& value) { called.push_back(stage::format("{0}", value)); };
    auto& sheet = cVarDebugFuncSheet::Instance();
    sheet.m_allTaggedMethods = {{{"greet", "Common"}, cVarCall<>([&] { note("hello"); })},
                                {{"fail", "Odd"}, cVarCall<>([] { throw stage::Error("no"); })},
                                {{"title", "Texts"}, cVarCall<std::string>(note)},
                                {{"count", "Numbers"}, cVarCall<std::int32_t>(note)}};
    // An entry of the engine is called in two ways: with asks set it only tells its name,
    // otherwise it takes the value. The part of the name before the slash is the group, so
    // "Physics/gravity" goes to Physics, while "speed" has none and goes to Common.
    sheet.m_allMethodsFromCpp = {entryOfEngine<bool>([&](bool asks, bool on) {
                                     if (!asks) note(on);
                                     return "Physics/gravity";
                                 }),
                                 entryOfEngine<float>([&](bool asks, float value) {
                                     if (!asks) note(value);
                                     return "speed";
                                 }),
                                 entryOfEngine<std::string>([](bool asks, const std::string& name) {
                                     EXPECT_EQ(name, asks ? " " : "new");
                                     return "Names/name";
                                 })};
    auto& console = open();
    control<stage::Button>(console, "Common", 0)->clicked();
    // This entry throws. The error must not leave the click, or the controls after it would never
    // be tried.
    control<stage::Button>(console, "Odd", 0)->clicked();
    control<stage::Toggle>(console, "Physics", 1)->setOn(true);
    for (const char* const group : {"Texts", "Names"}) control<stage::InputField>(console, group, 2)->endEdit("new");
    // "seven" is no whole number, so the entry must not be called; only the "7" after it is noted.
    control<stage::InputField>(console, "Numbers", 2)->endEdit("seven");
    control<stage::InputField>(console, "Numbers", 2)->endEdit("7");
    control<stage::InputField>(console, "Common", 2)->endEdit("1.5");
    EXPECT_THAT(called, testing::ElementsAre("hello", "True", "new", "7", "1.5"));
}

} // namespace
