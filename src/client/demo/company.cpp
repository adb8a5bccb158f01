#include "client/demo/company.h"
#include "app/play/player_hub_manager.h"
#include "app/screens/player_hub_ui_manager.h"
#include "client/demo/backend.h"
#include "client/demo/words.h"
#include "stage/core/files.h"
#include "stage/core/json.h"
#include "stage/device/platform.h"

namespace client {

namespace {

People& people() { return stage::ofApp<Backend>().people; }

Person& person(const std::string& id) { return *std::ranges::find(people().all, id, &Person::id); }

// In small letters and between blanks, as are its question marks.
std::string words(const std::string& line) {
    std::string words = " ";
    for (const char letter : line)
        if (letter == '?')
            words += " ? ";
        else
            words += letter < 0 || std::isalnum(letter) ? stage::toLower({&letter, 1}) : " ";
    return words + " ";
}

} // namespace

void Company::onWake() {
    const std::string file = stage::platform().facts.assetFolder + "/demo/company.json";
    m_texts = stage::Json::parse(stage::readText(file)).as<Texts>();
    people().wished.add({this, &Company::hear});
}

void Company::onStart() {
    phone->chat->written.add({this, &Company::read});
    plan(50, 80, [this] { beSociable(); });
}

bool Company::isWelcome() const {
    const auto& keyboard = stage::platform().services.keyboard;
    const bool writes = keyboard && !keyboard->text.empty();
    const bool isAsked = phone->wishes->allow() || phone->page->messageButton() || phone->card->isShown() ||
                         !app::PlayerHubUiManager::Instance()->dialogBackActions.empty();
    return phone->plays() && !writes && !isAsked;
}

void Company::onUpdate() {
    constexpr double pause = 5;
    if (phone->chat->offer(phone->plays() ? phone->game()->id : "")) m_read.clear();
    if (!isWelcome()) return;
    m_time += stage::platform().clock.unscaledDelta;
    const auto next = std::ranges::min_element(m_plans, {}, &Plan::time);
    if (next == m_plans.end() || next->time > m_time) return;
    const auto act = std::move(next->act);
    m_plans.erase(next);
    for (Plan& other : m_plans) other.time = std::max(other.time, m_time + pause);
    act();
}

void Company::plan(float earliest, float latest, std::function<void()> act) {
    m_plans.push_back({m_time + chance.between(earliest, latest), std::move(act)});
}

void Company::speak(const std::string& id, const std::string& line) {
    const std::string text = person(id).name + ": " + stage::format(say(line), phone->game()->name());
    m_partner = id;
    people().say(text, id);
    phone->chat->add(text);
}

// By themselves

void Company::beSociable() {
    plan(150, 330, [this] { beSociable(); });
    std::vector<Friend*> elsewhere;
    for (Friend& each : m_texts.friends)
        if (!people().isHere(person(each.id)) && m_awayUntil[each.id] <= m_time) elsewhere.push_back(&each);
    if (elsewhere.empty()) return;
    Friend& who = *elsewhere[std::size_t(chance.between(0, int(elsewhere.size())))];
    const std::string game = person(who.id).plays();
    const bool hasSquad = app::PlayerHubManager::Instance()->isInSquad();
    constexpr int writes = 8;
    switch (m_partner.empty() ? writes : chance.between(0, writes)) {
    case 0:
    case 1:
        if (hasSquad || game.empty()) break;
        return people().invite(records::InviteType::ROOM_INVITATION, who.id, game);
    case 2:
        if (hasSquad) break;
        return people().wantInSquad(who.id, chance.between(2, 5));
    case 3:
    case 4:
        return visit(who.id, m_texts.coming);
    default:
        break;
    }
    speak(who.id, who.lines.front());
    std::ranges::rotate(who.lines, who.lines.begin() + 1);
}

// Unless the player has gone before.
void Company::visit(const std::string& id, const Lines& coming) {
    person(id).visits = phone->game()->id;
    speak(id, any(coming));
    plan(200, 400, [=, this] {
        Person& guest = person(id);
        if (guest.visits.empty()) return; // he was invited twice
        if (people().isHere(guest)) speak(id, any(m_texts.leaving));
        guest.visits.clear();
    });
}

// As the player wants it

void Company::hear(People::Wish wish, const std::string& id) {
    constexpr double halfAnHour = 1800;
    switch (wish) {
        using enum People::Wish;
    case company:
        return plan(4, 10, [=, this] { visit(id, m_texts.coming); });
    case friendship:
        return plan(3, 8, [=, this] {
            Person& other = person(id);
            // Who plays along stays: else a stranger would take the friend's place.
            if (other.visits.empty()) other.game = people().gameOf(other);
            other.isFriend = true;
            speak(id, any(m_texts.thanks));
        });
    case welcome:
        return plan(5, 8, [=, this] { speak(id, any(m_texts.welcome)); });
    case peace:
        m_awayUntil[id] = m_time + halfAnHour;
    }
}

void Company::read(const std::string& line) {
    const Person& player = people().all.front();
    const std::string text = player.name + ": " + line;
    people().say(text, player.id);
    phone->chat->add(text);
    if (m_read.empty()) plan(2, 6, [this] { reply(); });
    m_read = words(line);
}

// Whoever wrote last, or else somebody.
void Company::reply() {
    const std::string line = std::exchange(m_read, {});
    if (line.empty()) return; // the player has left the game in which he wrote it
    const auto fits = [&](const std::string& part) { return line.find(part) != std::string::npos; };
    for (const Answer& answer : m_texts.answers)
        if (answer.to.empty() || std::ranges::any_of(answer.to, fits))
            return speak(m_partner.empty() ? m_texts.friends.front().id : m_partner, any(answer.lines));
}

stage::Ref<Company> addCompany(const stage::Ref<HostShell>& phone) {
    const auto company = stage::newObject("Company", phone->object())->add<Company>();
    company->phone = phone;
    return company;
}

} // namespace client
