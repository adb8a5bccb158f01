// The headers that tell the backend which app, device and player ask. On the phone the host shell sends them; where
// there is none, the client fills them in itself.
#pragma once
#include "stage/core/describe.h"
#include "stage/net/http.h"

namespace app {

using stage::OptText;

namespace AppUtil {

// "m_a_app_v" goes as "m-a-app-v".
struct CommonHeader {
    OptText m_a_pack_name, m_a_channel_id, m_a_idfa, m_a_real_idfa, m_a_idfv, m_a_android_id, m_a_g_aid, m_a_imei,
        m_a_adid, m_a_s_t, m_a_s_v, m_a_app_v, m_a_sdk_v, m_a_model, m_a_lang, m_a_net_t, m_a_net_c, m_a_open_id,
        m_a_device, m_a_virtual_server, m_a_area_name;
    DESCRIBE(CommonHeader, m_a_pack_name, m_a_channel_id, m_a_idfa, m_a_real_idfa, m_a_idfv, m_a_android_id, m_a_g_aid,
             m_a_imei, m_a_adid, m_a_s_t, m_a_s_v, m_a_app_v, m_a_sdk_v, m_a_model, m_a_lang, m_a_net_t, m_a_net_c,
             m_a_open_id, m_a_device, m_a_virtual_server, m_a_area_name)
};

// Those that are also set one by one.
inline constexpr const char* HEADER_PKG = "m-a-pack-name";
inline constexpr const char* HEADER_ANDROID_ID = "m-a-android-id";
inline constexpr const char* HEADER_OS_TYPE = "m-a-s-t";
inline constexpr const char* HEADER_APP_VERSION = "m-a-app-v";
inline constexpr const char* HEADER_DEVICE = "m-a-device";
inline constexpr const char* HEADER_UI_STACK = "m-a-ui-stack";
inline constexpr const char* HEADER_VS = "m-a-virtual-server";

inline constexpr const char* osType = "android";
const std::string& packageName();
const std::string& appVersion();
std::string& areaName(); // which of the backend's areas is meant, once somebody has chosen one

// Fills the record where no host shell does.
struct StandaloneCommonHeaderHelper {
    static constexpr const char* channelID = "self-tamsor-1";
    static void init(CommonHeader& target);
};

// The app's own record, kept as it was first filled: empty on the phone but for the virtual server, which is always
// there.
CommonHeader& commonHeader();
// The player's account with the maker's login kit, or none.
struct Account {
    std::string appId;
    std::int64_t userId = 0;
};
void SetOpenID(const std::optional<Account>& account);
stage::HttpHeaders GetCommonHeaderMap();
std::string GetCommonHeaderStr();
stage::HttpHeaders ConvertCommonHeaderToDic(const CommonHeader& record);
// One JSON object.
std::string DictionaryToJsonString(const stage::HttpHeaders& headers);

// Whether the backend will take them. A warning names what is missing.
bool CheckHeaders(const stage::HttpHeaders& headers);

void AddDeviceHeader(stage::HttpRequest& request);
void AddAppVersionHeader(stage::HttpRequest& request);

} // namespace AppUtil

namespace DeviceID {

// Once the host shell has given one, that; else the device's own.
std::string getDeviceID();
void setDeviceID(const OptText& id);
std::string getDeviceInfo(); // "model,brand"

} // namespace DeviceID
} // namespace app
