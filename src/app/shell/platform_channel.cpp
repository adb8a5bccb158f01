/*
 * Carries the client's messages out to the host shell, either as buffers or by calls on the
 * Android SDK object. Buffers are chosen by the bufferKinds table, which pairs a message with its
 * type and with the texts it needs. The Android part looks up the SDK class by name and reads
 * fields of its instance, keeping the id and the product in a Told for the whole app.
 */
#include "app/shell/platform_channel.h"
#include "protocol/messages.h"
#include "settings/app_log.h"
#include "stage/device/host_shell.h"
#include "stage/device/platform.h"
#include "stage/scene/of_app.h"

namespace app {

using protocol::sMessageType;
namespace Log = settings::Log;

namespace {

struct BufferKind {
    eEngineMessage msg;
    sMessageType type;
    // plain sends the type alone, firstText needs at least one parameter and sends the first,
    // oneText accepts exactly one.
    enum { plain, firstText, oneText } takes = plain;
};
// A message needs a row here to be sent as a buffer; for one without, such as msg_player_show,
// send runs through the loop and does nothing.
constexpr BufferKind bufferKinds[] = {
    {eEngineMessage::msg_pre_ready, sMessageType::MsgPreReady},
    {eEngineMessage::msg_error, sMessageType::MsgGameOnError, BufferKind::firstText},
    {eEngineMessage::msg_ready, sMessageType::MsgReady},
    {eEngineMessage::msg_game_start, sMessageType::MsgGameStart},
    {eEngineMessage::msg_game_stop, sMessageType::MsgGameStop},
    {eEngineMessage::msg_logout, sMessageType::MsgLogOut},
    {eEngineMessage::msg_game_running, sMessageType::MsgGameRunning},
    {eEngineMessage::msg_report_json, sMessageType::MsgReportJson, BufferKind::oneText},
    {eEngineMessage::msg_report_play_indeed, sMessageType::MsgReportPlayIndeed},
    {eEngineMessage::msg_exterior_mgr, sMessageType::MsgExterior, BufferKind::oneText},
    {eEngineMessage::msg_save2Album, sMessageType::MsgSaveToAlbum, BufferKind::oneText},
};

std::shared_ptr<stage::HostObject> sdkClass() {
    return stage::platform().hostShell->find(AndroidSandboxSDK::CLASS_NAME);
}
std::shared_ptr<stage::HostObject> sdkObject() {
    return sdkClass()->call("getInstance").as<std::shared_ptr<stage::HostObject>>();
}

struct Told {
    std::string androidId;
    OptText product;
};

} // namespace

void NativeSandboxSDKImp::send(eEngineMessage msg, const Parameters& parameters) {
    for (const BufferKind& kind : bufferKinds) {
        if (kind.msg != msg) continue;
        if (kind.takes == BufferKind::plain) return protocol::sendToHostShell(kind.type);
        if (kind.takes == BufferKind::oneText && parameters.size() != 1)
            return Log::i(Log::DefautChannel, "msg_report_json params value error");
        // Only firstText can get here without parameters; it then sends nothing, and parameters[0]
        // below stays within bounds.
        if (parameters.empty()) return;
        protocol::FlatBufferBuilder builder;
        protocol::sendToHostShell(builder, kind.type,
                                  protocol::CreatesText(builder, protocol::writeText(builder, parameters[0])));
    }
}

void AndroidSandboxSDK::init(const std::string& gameObject) {
    sdkObject()->set(GAME_OBJECT_NAME, gameObject);
    inited = true;
}

void AndroidSandboxSDK::send(const std::string& msg, const OptText& msgInfo) {
    sdkClass()->call(F_RECEIVE_MESSAGE, {msg, msgInfo});
}

std::string AndroidSandboxSDK::getAndroidId() {
    std::string& known = stage::ofApp<Told>().androidId;
    // An empty answer is not kept as known, so the next call asks again.
    if (known.empty()) known = sdkObject()->get("m_androidId").as<OptText>().value_or("");
    return known;
}

OptText AndroidSandboxSDK::getProduct() {
    OptText& known = stage::ofApp<Told>().product;
    try {
        // A failure leaves the product unset, and the caller gets none instead of an exception.
        if (!stage::hasText(known)) known = sdkObject()->get("m_product").as<OptText>();
    } catch (const std::exception&) {} // asked again next time
    return known;
}

// Asked anew on each call, since free space changes; a failed call gives none, for which
// GetFreeDiskSpace puts 1024.
std::optional<std::int64_t> AndroidSandboxSDK::knownDiskSpace() {
    try {
        return sdkClass()->call("GetFreeDiskSpace").toWhole();
    } catch (const std::exception&) { return {}; }
}

} // namespace app
