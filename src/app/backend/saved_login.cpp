/*
 * Keeps a login in a small JSON file and reads it back. SavedLogin::write enciphers token and
 * password and leaves name, user ID and account readable; read reverses this and gives an empty
 * login when the file cannot be read or parsed. Key and start value come from the settings, and if
 * either is empty, secrets are neither written nor deciphered.
 */
#include "app/backend/saved_login.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/core/digest.h"
#include "stage/core/error.h"
#include "stage/core/files.h"
#include "stage/core/json.h"

namespace app {
namespace {

using stage::Json;

// The field names are the keys in the file and must match those that write sets.
struct Cookie {
    OptText token; // in the clear: earlier versions did that
    OptText name, userId, account;
    OptText s, t; // password and token, enciphered
    DESCRIBE(Cookie, token, name, userId, account, s, t)
};

bool hasKey() { return !settings::setting().SavedLoginKey.empty() && !settings::setting().SavedLoginStart.empty(); }

OptText DesEncrypt(const OptText& text) {
    if (!text || !hasKey()) return {};
    return stage::toBase64(stage::encryptDes(stage::asBytes(*text), settings::setting().SavedLoginKey,
                                             settings::setting().SavedLoginStart));
}

// None as well for what another key has enciphered.
OptText DesDecrypt(const OptText& text) {
    if (!text || !hasKey()) return {};
    try {
        const stage::Bytes plain = stage::decryptDes(stage::fromBase64(*text), settings::setting().SavedLoginKey,
                                                     settings::setting().SavedLoginStart);
        // A wrong key can also yield bytes without an error; those that are no text are refused
        // here.
        if (stage::isUtf8(stage::asText(plain))) return std::string(stage::asText(plain));
    } catch (const stage::FormatError&) {}
    return {};
}

} // namespace

// The server and the kind of use are hashed together, and the first 8 digits name the file, so
// "play" and "editor" logins on one server are kept apart.
std::string GetCookiePath(const std::string& apiSvr, bool onlyPlayer) {
    const std::string key = stage::format("{0}_{1}", apiSvr, onlyPlayer ? "play" : "editor");
    return stage::format("{0}/cookie/{1}.json", settings::runtimeValue().StoragePath,
                         stage::md5(stage::asBytes(key)).substr(0, 8));
}

void SavedLogin::write(const std::string& path) const {
    Json file = Json::object();
    const auto setSecret = [&](const char* key, const OptText& secret) {
        // A secret that is missing or cannot be enciphered leaves no entry at all.
        if (const OptText enciphered = DesEncrypt(secret)) file.set(key, enciphered);
    };
    setSecret("t", token);
    file.set("name", name).set("userId", userId).set("account", account);
    setSecret("s", password);
    stage::writeText(path, file.write(), stage::Readers::owner);
}

SavedLogin SavedLogin::read(const std::string& path) {
    try {
        const auto file = Json::parse(stage::readText(path)).as<Cookie>();
        // The plain token counts only where "t" is absent. If "t" is there but cannot be
        // deciphered, the token is none.
        return {.token = file.t ? DesDecrypt(file.t) : file.token,
                .name = file.name,
                .userId = file.userId,
                .account = file.account,
                .password = DesDecrypt(file.s)};
    } catch (const stage::Error&) { return {}; }
}

} // namespace app
