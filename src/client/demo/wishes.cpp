/*
 * Carries out what games want of the phone: permissions, pictures for the album and knocks. Each
 * update moves the requested permissions into a queue and shows its first question; the answer is
 * remembered, passed to the platform's services and written to a file that onWake() reads. A
 * picture that comes before the album's question is answered waits for it, and then goes the way
 * of all others. A knock is kept with its end time and drawn as trembling waves until then.
 */
#include "client/demo/wishes.h"
#include "app/downloads/file_mgr.h"
#include "app/screens/look.h"
#include "app/screens/text_localization.h"
#include "app/shell/native_messages.h"
#include "app/shell/native_player_hub_monitor.h"
#include "client/demo/phone_layers.h"
#include "client/demo/rooms.h"
#include "client/demo/words.h"
#include "stage/core/error.h"
#include "stage/core/files.h"
#include "stage/core/log.h"
#include "stage/device/platform.h"
#include "stage/ui/graphic_raycaster.h"
#include <algorithm>

namespace client {

using namespace stage;
namespace look = app::look;

namespace {

constexpr const char* album = "android.permission.WRITE_EXTERNAL_STORAGE";

std::string folder() { return platform().facts.persistentFolder + "/Phone"; }
std::string answersFile() { return folder() + "/permissions.json"; }

// Games may save pictures without end, but on a full disk the client no longer starts.
void checkRoom(const std::string& pictures) {
    constexpr std::size_t most = 1000;
    constexpr std::int64_t reserve = 1000; // megabytes
    if (filesIn(pictures).size() >= most || app::FileMgr::GetFreeDiskSpace() < reserve)
        throw Error("the album is full");
}

// Games choose names and contents. Nothing but pictures gets into the album, and none takes another's place.
std::string putIntoAlbum(std::string_view name, BytesView content) {
    // The first bytes decide the kind, whatever the name says: a JPEG called "cat.png" is stored
    // as "cat.jpg".
    const auto begins = [&](std::string_view mark) { return asText(content).starts_with(mark); };
    const char* const kind = begins("\x89PNG") ? ".png" : begins("\xFF\xD8\xFF") ? ".jpg" : nullptr;
    if (!kind) throw FormatError("no picture");
    // Only what follows the last slash of either sort counts, so "../../cat.png" is just
    // "cat.png". Without a slash, npos + 1 is 0 and the name stays whole.
    name = name.substr(name.find_last_of("/\\") + 1);
    name = name.substr(0, name.rfind('.'));
    // A name such as ".png" has nothing left before its dot.
    const std::string title(name.empty() ? "Picture" : name);
    std::string file = title + kind;
    const std::string pictures = folder() + "/Album";
    // Before checkRoom(), which counts the files in this folder.
    makeFolder(pictures);
    checkRoom(pictures);
    const auto place = [&] { return below(pictures, file); };
    // The lambda looks at the present value of file, so each new name is tried: "cat.png", then
    // "cat (2).png", "cat (3).png".
    for (int number = 2; hasFile(place()); ++number) file = format("{0} ({1}){2}", title, number, kind);
    writeFile(place(), content);
    log("The album has a new picture: {0}", place());
    return file;
}

void tellOfPicture(const Json& picture, const std::string& name, const char* outcome) {
    app::NativePlayerHubMonitor::Instance()->SendNativeMessage(
        app::eNativeMessage::msg_native_get_photo_save_info,
        Json::object({{"taskId", picture["taskId"]}, {"photoName", name}, {"msg", outcome}}).write());
}

} // namespace

struct Wishes::Question {
    std::string_view permission;
    const char *title, *text;
};
// The queue and the labels keep pointers into this table, which lasts as long as the program. A
// permission that is not listed here is never asked for.
constexpr Wishes::Question Wishes::questions[] = {
    {"android.permission.RECORD_AUDIO", "May this app hear you?", "Other players then hear what you say in a game."},
    {album, "May this app save pictures?", "Games then put them into your album."},
    {"android.permission.READ_EXTERNAL_STORAGE", "May this app see your pictures?",
     "You can then choose some of them to show in a game."},
};

void Wishes::onWake() {
    // The canvases come first, since each update needs them, whatever becomes of the stored
    // answers.
    addQuestion();
    addWaves();
    guard("the permissions of the phone", [this] {
        if (!hasFile(answersFile())) return;
        const Json answers = Json::parse(readText(answersFile()));
        for (const auto& [permission, answer] : answers.members()) {
            const bool allowed = answer.as<bool>();
            // Refusals are remembered too, so that they are not asked again; only what he allows
            // reaches the services.
            m_answers.set(permission, allowed);
            if (allowed) platform().services.permissions.insert(permission);
        }
    });
}

void Wishes::onUpdate() {
    Services& services = platform().services;
    // The requests are taken out at once. One is dropped when it is unknown, answered or already
    // in the queue, so a game may repeat it without a second question.
    for (const std::string& permission : std::exchange(services.requestedPermissions, {}))
        for (const Question& question : questions)
            if (question.permission == permission && !m_answers[permission].present() &&
                !std::ranges::count(m_questions, &question))
                m_questions.push_back(&question);
    // While a card shows, nothing changes here. After an answer the veil stays on until the moment
    // is over; then it goes, or the next question comes.
    if (!m_card->activeSelf() && platform().clock.unscaledTime >= m_answeredUntil) {
        m_question->setActive(!m_questions.empty());
        if (!m_questions.empty()) ask();
    }

    constexpr float knock = 0.25f;
    // A new knock replaces the one that is still felt. One without a duration lasts a quarter of a
    // second.
    if (const auto haptic = std::exchange(services.haptic, std::nullopt)) {
        m_haptic = *haptic;
        m_stillFrom = platform().clock.unscaledTime + (haptic->duration > 0 ? haptic->duration : knock);
    }
    tremble();
}

// Permissions

void Wishes::addQuestion() {
    m_question = addCanvas("Question", layer::question, object())->object();
    m_card = look::dialogCard(m_question);
    m_title = look::label("Title", m_card, 36, look::Weight::semiBold);
    m_text = look::label("Text", m_card, 28, look::Weight::regular, look::quietInk);
    const auto buttons = look::buttonRow(m_card);
    m_refuse = look::button("Refuse", buttons, look::Emphasis::low);
    m_allow = look::button("Allow", buttons, look::Emphasis::high);
    app::localize(look::labelOf(m_refuse), [] { return say("Don't allow"); });
    app::localize(look::labelOf(m_allow), [] { return say("Allow"); });
    m_refuse->clicked.add([this] { answer(false); });
    m_allow->clicked.add([this] { answer(true); });
    m_question->setActive(false);
    // The card needs its own flag off as well: onUpdate() shows a question only while that is off.
    m_card->setActive(false);
}

void Wishes::ask() {
    const Question* const question = m_questions.front();
    // The pointer is copied into the lambda and leads to the table, so the label can ask for its
    // text again after the question has left the queue.
    app::localize(m_title, [question] { return say(question->title); });
    app::localize(m_text, [question] { return say(question->text); });
    m_card->setActive(true);
}

void Wishes::forgetAnswers() {
    // Requests from now on lead to questions again.
    m_answers = Json::object();
    platform().services.permissions.clear();
}

// The veil stays for a moment, and takes the second of two quick taps: that is not for the next question, or the game.
void Wishes::answer(bool allowed) {
    constexpr double moment = 0.4;
    // The buttons can be tapped only while a card shows, and then the queue has a first question.
    const std::string permission(m_questions.front()->permission);
    m_questions.erase(m_questions.begin());
    m_card->setActive(false);
    m_answeredUntil = platform().clock.unscaledTime + moment;
    // Before the waiting pictures are saved, as save() looks the answer up here.
    m_answers.set(permission, allowed);
    if (allowed) platform().services.permissions.insert(permission);
    if (permission == album)
        for (const Json& picture : std::exchange(m_pictures, {})) save(picture);
    writeText(answersFile(), m_answers.write());
}

// The album

void Wishes::saveToAlbum(Json picture) {
    constexpr std::size_t mostThatWait = 20;
    // Once he has answered, a picture is saved or refused at once. Before that up to 20 wait; the
    // next one is reported as failed and not kept.
    if (m_answers[album].present()) return save(picture);
    if (m_pictures.size() == mostThatWait) return tellOfPicture(picture, "", "failed");
    m_pictures.push_back(std::move(picture));
    platform().services.requestedPermissions.push_back(album);
}

void Wishes::save(const Json& picture) const {
    if (!m_answers[album].as<bool>()) return tellOfPicture(picture, "", "refused");
    std::string name;
    // An error in here, such as a full album or a content that is no picture, fails this picture
    // alone. The name is then still empty, and the client hears "failed".
    const bool saved = guard("a picture for the album", [&] {
        name = putIntoAlbum(textOf(picture["fileName"]), fromBase64(picture["srcBuffer"].as<std::string>()));
    });
    tellOfPicture(picture, name, saved ? "ok" : "failed");
}

// The motor

void Wishes::addWaves() {
    m_waves = addCanvas("Waves", layer::waves, object())->object();
    // The waves are only to be looked at; taps go through to what lies beneath.
    m_waves->component<GraphicRaycaster>()->setEnabled(false);
    const auto shaken = look::filling("Shaken", m_waves);
    m_shaken = shaken->component<RectTransform>();
    for (const float side : {1.f, -1.f})
        for (const float distance : {18.f, 38.f}) {
            // Two plates stand at each edge, 18 and 38 from it and 8 wide. The inner one is 2 *
            // (90 - 38) = 104 high, the outer one 144.
            const Vector2 edge{side > 0 ? 0.f : 1.f, 0.5f}, middle{side * distance, 0}, half{4, 90 - distance};
            look::place(look::plate("Wave", shaken, look::paper, 4)->rect(), edge, middle - half, edge, middle + half);
        }
    m_waves->setActive(false);
}

void Wishes::tremble() {
    const double now = platform().clock.unscaledTime;
    // A knock without strength shows nothing, though its time runs.
    m_waves->setActive(now < m_stillFrom && m_haptic.amplitude > 0);
    const float beats = 6 + 10 * clamp(m_haptic.frequency, 0, 1); // a second: slow enough to be seen
    // A frequency and an amplitude of 0.5 give 11 beats a second, 8 to either side.
    const float far = 4 + 8 * clamp(m_haptic.amplitude, 0, 1);
    m_shaken->setAnchoredPosition({far * float(std::sin(now * beats * 2 * pi)), 0});
}

} // namespace client
