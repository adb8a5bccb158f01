/*
 * Gathers the headers that describe app, device and player, and gives them out as a map, as JSON
 * text or one by one on a request. On desktop the first call of commonHeader fills the record;
 * ConvertCommonHeaderToDic then derives the header names from its field names. The record, the
 * area name and the known device id are kept through stage::ofApp, and SetOpenID changes the
 * record in place, so the next conversion shows it.
 */
#include "app/shell/common_headers.h"
#include "app/shell/platform_channel.h"
#include "app/shell/session.h"
#include "settings/build.h"
#include "stage/core/json.h"
#include "stage/core/log.h"
#include "stage/device/host_shell.h"
#include "stage/scene/of_app.h"

namespace app {
namespace {

const stage::DeviceFacts& facts() { return stage::platform().facts; }
bool onAndroid() { return facts().platform == stage::PlatformKind::android; }

// Four cultures have a spelling of their own, those beginning with "en" shrink to that, and the
// rest pass unchanged: zh-CN gives zh_CN, en-GB gives en, fr-FR stays.
std::string languageHeader(const std::string& culture) {
    for (const auto& [name, header] :
         {std::pair{"zh-CN", "zh_CN"}, {"id-ID", "id"}, {"ja-JP", "ja"}, {"pt-BR", "pt_BR"}})
        if (culture == name) return header;
    return culture.starts_with("en") ? "en" : culture;
}

struct KnownDevice {
    std::string s_deviceId;
};
struct Area {
    std::string name;
};

} // namespace

const std::string& AppUtil::packageName() { return facts().appId; }
const std::string& AppUtil::appVersion() { return settings::Build::appVersion(); }
std::string& AppUtil::areaName() { return stage::ofApp<Area>().name; }

void AppUtil::StandaloneCommonHeaderHelper::init(CommonHeader& target) {
    target.m_a_pack_name = packageName();
    target.m_a_channel_id = channelID;
    target.m_a_s_t = osType;
    target.m_a_s_v = facts().system;
    target.m_a_app_v = appVersion();
    target.m_a_model = facts().model;
    target.m_a_lang = languageHeader(facts().language);
    target.m_a_device = facts().deviceId;
    // A copy taken once: an area or server config that is set after the first fill does not enter
    // the record by itself.
    target.m_a_area_name = areaName();
    if (const auto& config = session().serverConfig()) target.m_a_virtual_server = config->virtualServer();
}

AppUtil::CommonHeader& AppUtil::commonHeader() {
    struct Kept {
        CommonHeader record;
        bool filled = false;
    };
    // The flag turns true before init runs, so later calls keep what was changed in the record
    // since.
    auto& [record, filled] = stage::ofApp<Kept>();
    // On phones it stays empty: their host shell sends headers of its own.
    if (facts().platform == stage::PlatformKind::desktop && !std::exchange(filled, true))
        StandaloneCommonHeaderHelper::init(record);
    return record;
}

void AppUtil::SetOpenID(const std::optional<Account>& account) {
    // App id "ab" with user 7 gives "ab@tamsor-7". Without an account the field is emptied and
    // drops out of the converted headers.
    commonHeader().m_a_open_id =
        account ? OptText(stage::format("{0}@tamsor-{1}", account->appId, account->userId)) : std::nullopt;
}

stage::HttpHeaders AppUtil::GetCommonHeaderMap() { return ConvertCommonHeaderToDic(commonHeader()); }
std::string AppUtil::GetCommonHeaderStr() { return DictionaryToJsonString(GetCommonHeaderMap()); }

stage::HttpHeaders AppUtil::ConvertCommonHeaderToDic(const CommonHeader& record) {
    stage::HttpHeaders headers;
    // Walks the described fields, so a new one has to stand in DESCRIBE to be sent, and has to be
    // an OptText for this lookup.
    for (const stage::Field& field : stage::classOf<CommonHeader>().fields) {
        const auto& value = *stage::find<OptText>(record, field.name);
        if (stage::hasText(value)) headers.set(stage::replaced(field.name, "_", "-"), *value);
    }
    // CheckHeaders asks for this header, so it is added even when there is no value for it.
    if (!headers.find(HEADER_VS)) headers.set(HEADER_VS, "");
    return headers;
}

std::string AppUtil::DictionaryToJsonString(const stage::HttpHeaders& headers) {
    stage::Json object = stage::Json::object();
    for (const auto& [name, value] : headers) object.set(name, value);
    return object.write();
}

bool AppUtil::CheckHeaders(const stage::HttpHeaders& headers) {
    // Missing names are collected first, so that one warning lists them all.
    std::string missing;
    for (const char* name : {HEADER_APP_VERSION, HEADER_VS, HEADER_OS_TYPE})
        if (!headers.find(name)) missing += stage::format(" {0}", name);
    if (!missing.empty()) stage::logWarning("common headers lost header:{0}.", missing);
    return missing.empty();
}

void AppUtil::AddDeviceHeader(stage::HttpRequest& request) {
    const std::string id = DeviceID::getDeviceID();
    if (id.empty())
        stage::log("{0} null", HEADER_DEVICE);
    else
        request.headers.set(HEADER_DEVICE, id);
    if (!onAndroid()) return;
    if (const std::string androidId = AndroidSandboxSDK::getAndroidId(); !androidId.empty())
        request.headers.set(HEADER_ANDROID_ID, androidId);
}
void AppUtil::AddAppVersionHeader(stage::HttpRequest& request) {
    request.headers.set(HEADER_APP_VERSION, appVersion());
}

std::string DeviceID::getDeviceID() {
    std::string& known = stage::ofApp<KnownDevice>().s_deviceId;
    // Android asks the host shell again on each call until it gets an id, then keeps it. An empty
    // result is returned as it is there, without the fallback below.
    if (known.empty() && onAndroid()) known = AndroidSandboxSDK::getAndroidId();
    if (!known.empty() || onAndroid()) return known;
    // This fallback is not stored, so an id set later takes its place.
    return facts().deviceId.empty() ? facts().networkAddress : facts().deviceId;
}
// None clears the kept id, and the next getDeviceID looks for one afresh.
void DeviceID::setDeviceID(const OptText& id) { stage::ofApp<KnownDevice>().s_deviceId = id.value_or(""); }

std::string DeviceID::getDeviceInfo() {
    if (onAndroid()) {
        try {
            const auto build = stage::platform().hostShell->find("android.os.Build");
            return build->get("MODEL").toText() + "," + build->get("BRAND").toText();
        } catch (const std::exception&) {} // the model will do
    }
    // The comma stays without a brand, so the text still splits into two parts.
    return facts().model + ",";
}

} // namespace app
