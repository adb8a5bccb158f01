// The small services of the app: headers, reports, servers, and the way through the UI.
#include "app/shell/common_headers.h"
#include "app/shell/product_manager.h"
#include "app/shell/reporter_manager.h"
#include "app/shell/server_config.h"
#include "app/shell/ui_track.h"
#include "host/sandbox_test.h"
#include "settings/setting.h"
#include "stage/core/files.h"
#include <set>

namespace {

using namespace testing;
using namespace ::app;

class ShellServices : public SandboxTest {};

TEST_F(ShellServices, HeadersNameAppAndDevice) {
    // On phones the client adds nothing but the virtual server. The desktop case below has to
    // write the whole set itself.
    for (const auto phone : {stage::PlatformKind::iOS, stage::PlatformKind::android}) {
        platform.facts.platform = phone;
        EXPECT_EQ(AppUtil::GetCommonHeaderStr(), R"({"m-a-virtual-server":""})") << "the host shell's business";
    }
    platform.facts.platform = stage::PlatformKind::desktop;
    // The header takes an underscore where the platform has a hyphen: pt-BR becomes pt_BR.
    platform.facts.language = "pt-BR";
    platform.facts.appId = "sandbox";
    EXPECT_EQ(AppUtil::GetCommonHeaderStr(),
              R"({"m-a-pack-name":"sandbox","m-a-channel-id":"self-tamsor-1","m-a-s-t":"android",)"
              R"("m-a-app-v":"0.43.0.254482","m-a-lang":"pt_BR","m-a-virtual-server":""})");
    // Changed after the headers have been asked for once, to show that the pack name is not read
    // again, while the open id still follows the account.
    platform.facts.appId = "another";
    AppUtil::SetOpenID(AppUtil::Account{"7", 42});
    EXPECT_EQ(*AppUtil::GetCommonHeaderMap().find("m-a-open-id"), "7@tamsor-42");
    EXPECT_EQ(*AppUtil::GetCommonHeaderMap().find("m-a-pack-name"), "sandbox") << "kept as it was";
    // An empty account removes the header, so the id of the last player does not stay behind.
    AppUtil::SetOpenID({});
    EXPECT_FALSE(AppUtil::GetCommonHeaderMap().find("m-a-open-id"));
    stage::HttpHeaders headers;
    headers.set("m-a-s-t", "android");
    // CheckHeaders reports and repairs nothing: m-a-s-t is there, the other two it looks for are
    // not, hence the 2 and both names in the log.
    EXPECT_FALSE(AppUtil::CheckHeaders(headers));
    EXPECT_TRUE(said("2 common headers lost header: m-a-app-v m-a-virtual-server."));
}

TEST_F(ShellServices, DeviceIsKnownByWhatTheHostShellSaid) {
    stage::HttpRequest request;
    AppUtil::AddDeviceHeader(request);
    EXPECT_EQ(*request.headers.find("m-a-device"), "android-1");
    DeviceID::setDeviceID("given");
    AppUtil::AddDeviceHeader(request);
    // Both headers in one comparison: m-a-device now says "given", while m-a-android-id still says
    // "android-1". The request is the one used before, so the new value has to win over the old
    // one.
    EXPECT_EQ(*request.headers.find("m-a-device") + *request.headers.find("m-a-android-id"), "givenandroid-1");

    platform.facts.model = "meizu 16s";
    // The comma stays even when nothing follows it.
    EXPECT_EQ(DeviceID::getDeviceInfo(), "meizu 16s,");
}

TEST_F(ShellServices, ReportsGoToTheHostShell) {
    // Builds the expected message from the inside out: the report is written as text, and that
    // text becomes a value in another object, which escapes its quotes once more. Leaving this to
    // the JSON writer spares the test long escaped literals.
    const auto event = [](const char* data) {
        const auto report = stage::Json::object({{"eventKey", "k"}, {"eventData", stage::Json::parse(data)}});
        const auto text = stage::Json::object({{"value", report.write()}});
        return R"(sFlatBufferMessage {"type":"MsgReportJson","param_type":"sText","param":)" + text.write() + "}";
    };
    auto& reports = *ReporterManager::Instance();
    // Lets pass what the start has to tell, so that the list below holds reports alone.
    step();
    shell.told.clear();
    // Five reports go in and three come out. Any JSON will do as data, a bare 5 as well as an
    // object; text that is no JSON and an empty key are dropped.
    reports.ReportJson("k", R"({"a":1})");
    reports.ReportJson("k", "5");
    reports.ReportJson("k", "no json");
    reports.ReportJson("", "5");
    // The second action replaces the first. The time is written as text with three decimals, 1.5
    // as "1.500", while n stays a number; has_avatar is "-1" because nobody has set it.
    reports.Report(ReportBuilder("k").SetAction("x").SetAction("y").SetTimeCost(1.5).Add("n", 2));
    EXPECT_THAT(shell.told, ElementsAre(event(R"({"a":1})"), event("5"),
                                        event(R"({"action":"y","time_cost":"1.500","n":2,"has_avatar":"-1"})")));
    // 0.0004 is lost in three decimals and becomes "0.000". A reason without a value is written as
    // an empty text, not as null.
    EXPECT_EQ(ClientMonitorData("a", 0.0004, {{"reason", std::nullopt}}).toJson(),
              R"({"action":"a","has_avatar":"-1","time_cost":"0.000","reason":""})");

    // What tells of the player waits a moment.
    shell.told.clear();
    reports.ReportRoleCreate();
    reports.ReportPlayIndeed();
    app.step(1);
    EXPECT_THAT(shell.told, IsEmpty());
    app.step(1);
    step();
    // The order is turned round: the role was reported first but goes out as text at a frame's
    // end, whereas the other goes out as a buffer at once.
    EXPECT_THAT(shell.told,
                ElementsAre(R"(sFlatBufferMessage {"type":"MsgReportPlayIndeed"})", "msg_report_role_create "));
}

TEST_F(ShellServices, ServersAreNamedWithPlaceholders) {
    settings::setting().REGION_ENV = "eu";
    // A known name gives way to its value: region is eu and stage is empty here, so
    // "-{region}-{stage}" becomes "-eu-". An unknown name loses its braces but stays. A brace that
    // is never closed and an empty pair are left alone.
    const std::pair<const char*, const char*> cases[] = {
        {"-{region}-{stage}", "-eu-"},
        {"{nosuchname}x", "nosuchnamex"},
        {"plain", "plain"},
        {"{major_version}.{revision_version}", "0.254482"},
        {"a{b", "a{b"},
        {"{}", "{}"},
        {"", ""},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(VirtualServerHelper::generateVirtualServer(text), expected);

    // Holds a block for players and one for editors with different values, so the results show
    // which of them was read.
    const std::string text = R"({"backend": {"apiSvr": "https://a.example/graphql?a=1"}, "loginUrl": "l",
        "playerhub": {"domain": "d", "vs": "-old", "version": "", "s": "7", "param": {"a": "b"}},
        "editor": {"domain": "e", "version": "-{region}", "s": "8", "login_editor": "/login"}})";
    const auto config = ServerConfig::parse(text);
    EXPECT_EQ(config.serverApi, "https%3A%2F%2Fa.example%2Fgraphql%3Fa%3D1");
    EXPECT_EQ(config.playerhub->domainCompatible, "d-old");
    EXPECT_EQ(config.sVersion(), "7");
    EXPECT_EQ(config.playerhub->param["a"], stage::Json("b"));
    EXPECT_EQ(config.loginUrl, "l");

    // Has to be set before parse(), which now takes the editor's block: s is 8 instead of 7, and
    // loginUrl is put together from domain, version and login_editor, "e" + "-eu" + "/login",
    // instead of the plain "l".
    settings::setting().OnlyPlayer = false;
    const auto editors = ServerConfig::parse(text);
    EXPECT_EQ(editors.sVersion(), "8");
    EXPECT_EQ(editors.loginUrl, "e-eu/login");
}

TEST_F(ShellServices, UiTracksLeadFromTheButtonOutwards) {
    // From the outside in: Shop, row, dialog, b. The row carries no track and must not appear in
    // the result.
    const auto page = stage::newObject("Shop"), plain = stage::newObject("row", page);
    page->add<UiPageTrack>();
    const auto dialog = stage::newObject("dialog", plain), button = stage::newObject("b", dialog);
    dialog->add<UiPageTrack>()->name = "Grün";
    // The dialog goes by the name it was given, Shop by that of its object. The ü is escaped,
    // which keeps the text within ASCII.
    EXPECT_EQ(button->add<UiButtonTrack>()->track(), R"([{"button":"b"},{"page":"Gr\u00fcn"},{"page":"Shop"}])");
    // Counted from the row, just Shop lies outwards; the dialog is further in.
    EXPECT_EQ(UiTrack::getAllUiStatcks(plain).size(), 1u);
}

TEST_F(ShellServices, EachProductHasItsLooks) {
    std::set<std::string> pictures;
    for (const std::string name : ProductManager::PRODUCTS) {
        // An assertion, as looks is dereferenced in the lines that follow.
        const auto looks = ProductManager::read(name);
        ASSERT_TRUE(looks) << name;
        EXPECT_EQ(looks->name, name);
        EXPECT_TRUE(stage::hasText(looks->appName)) << name;
        for (const auto& picture : {looks->fullScreenBackground, looks->appIcon}) {
            EXPECT_TRUE(stage::hasFile(stage::format("{0}/{1}.jpg", platform.facts.assetFolder, picture))) << name;
            // insert() says false for a picture already in the set. Backgrounds and icons share
            // the set, so neither two products nor the two places of one product may use the same
            // picture.
            EXPECT_TRUE(pictures.insert(picture.value_or("")).second) << name << " looks like another one";
        }
    }
}

TEST_F(ShellServices, ProductFollowsRegionAndStage) {
    EXPECT_EQ(ProductManager::Instance()->productName, "official");
    EXPECT_TRUE(ProductManager::Instance()->productSetting);
    struct Case {
        const char *region, *stage, *product;
    };
    // Region and stage count together: approval leads to "approval" at home but to "oversea"
    // abroad. Names are compared exactly, so "beta" or a region in small letters falls back to
    // "official".
    for (const Case& c : {Case{"REGION_DOMESTIC", "STAGE_ENV_REL", "official"},
                          {"REGION_DOMESTIC", "STAGE_ENV_APPROVAL", "approval"},
                          {"REGION_OVERSEA", "STAGE_ENV_BETA", "overseaBeta"},
                          {"REGION_OVERSEA", "STAGE_ENV_APPROVAL", "oversea"},
                          {"REGION_OVERSEA", "beta", "official"},
                          {"region_oversea", "STAGE_ENV_BETA", "official"}})
        EXPECT_EQ(ProductManager::generateProductName(c.region, c.stage), c.product) << c.region << c.stage;
}

} // namespace
