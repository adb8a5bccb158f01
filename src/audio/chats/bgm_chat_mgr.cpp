/*
 * Keeps a list of actors and starts chats with them, either one that is handed over or one drawn
 * from the table of a named event. Both handlers end in TryStartChat, which refreshes the actors,
 * finds one for each set of states, makes the controller, fills its local keys and then invokes
 * it. The draws keep their state between calls in BGMChatScriptDescriptions. The handlers hear
 * nothing until initChatMgr has added them to the manager's custom events.
 */
#include "audio/chats/bgm_chat_mgr.h"
#include "audio/controller/bgm_control_mgr.h"

namespace audio {

constexpr const char *specificChat = "BGM_StartSpecificChat", *eventChat = "BGM_StartEventChat";

// Descriptions

std::vector<std::string> BGMChatScriptDescription::GetRequestList() const {
    const auto names = stage::split(requestListRaw, ';');
    return {names.begin(), names.end()};
}
std::vector<std::set<std::string>> BGMChatScriptDescription::GetRequiredStates() const {
    // "awake,near;awake" gives two sets, {awake, near} and {awake}: the semicolon parts the
    // actors, the comma the states of one actor. The place in the list decides which actor of the
    // group it asks for.
    std::vector<std::set<std::string>> all;
    for (const std::string_view states : stage::split(requiredStatesRaw, ';')) {
        const auto names = stage::split(states, ',');
        all.emplace_back(names.begin(), names.end());
    }
    return all;
}

int BGMChatScriptDescriptions::GetTotalWeight() const {
    int sum = 0;
    for (const auto& description : descriptions) sum += description->weight;
    return sum;
}
void BGMChatScriptDescriptions::ReInit() {
    toCheckDescriptions = descriptions;
    lastChoose = -1;
    currentResetWeight = GetTotalWeight();
}
// Erases the description drawn last time and draws among the rest. The erasing comes after the
// check for an empty list, so the call that follows the last draw finds nothing left and answers
// null; the call after that starts anew with ReInit.
std::shared_ptr<const BGMChatScriptDescription> BGMChatScriptDescriptions::RandomNext(stage::Random& random) {
    if (toCheckDescriptions.empty()) ReInit();
    // The index is still right here because nothing but ReInit changes the list between two draws,
    // and ReInit also sets it back to -1.
    if (lastChoose != -1) toCheckDescriptions.erase(toCheckDescriptions.begin() + std::exchange(lastChoose, -1));
    int drawn = random.between(0, currentResetWeight);
    for (std::size_t i = 0; i < toCheckDescriptions.size(); ++i) {
        const auto chosen = toCheckDescriptions[i];
        drawn -= chosen->weight;
        if (drawn > 0) continue;
        lastChoose = int(i);
        // Taken off at once, though the description itself goes with the next call: by then the
        // sum matches the list that is left.
        currentResetWeight -= chosen->weight;
        return chosen;
    }
    return nullptr;
}

// Actors

bool BGMChatMgr::AddActor(const Ref<BGMController>& actor) {
    if (HasActor(actor)) return false;
    Actors.push_back(actor);
    return true;
}
void BGMChatMgr::RefreshActorList() {
    std::erase(Actors, nullptr);
    // A refresh may add or remove actors, so the loop runs over a copy.
    const auto all = Actors;
    for (const auto& actor : all)
        if (actor) actor->RefreshStates();
    // Some may have gone during the refresh. The searches that follow use the actors without a
    // check for null, so none may stay.
    std::erase(Actors, nullptr);
}

Ref<BGMController> BGMChatMgr::TryPickUpActor(const std::set<std::string>& states) {
    RefreshActorList();
    const auto found =
        std::ranges::find_if(Actors, [&](const auto& actor) { return actor->GetStates().HasStates(states); });
    return found == Actors.end() ? nullptr : *found;
}

bool BGMChatMgr::TrySetActorGroup(const std::vector<std::set<std::string>>& states,
                                  std::vector<Ref<BGMController>>& actors, bool inRandomOrder) {
    // Shuffled and used up in place of Actors, which keeps its order and its members.
    auto free = Actors;
    if (inRandomOrder)
        for (int i = 1; i < int(free.size()); ++i)
            std::swap(free[std::size_t(i)], free[std::size_t(stage::chance().between(0, i + 1))]);
    actors.clear();
    for (const auto& wanted : states) {
        const auto found =
            std::ranges::find_if(free, [&](const auto& actor) { return actor->GetStates().HasStates(wanted); });
        // On failure `actors` holds those found so far, so callers must go by the answer and not
        // by the list.
        if (found == free.end()) return false;
        actors.push_back(*found);
        free.erase(found);
    }
    return true;
}

// Chats

bool BGMChatMgr::TryStartChat(const std::shared_ptr<const BGMChatScriptDescription>& description,
                              const BGMSpecificActorList& chosen) {
    RefreshActorList();
    std::vector<Ref<BGMController>> actors;
    // Comes before the controller is made, so that a chat without enough actors leaves no new
    // object in the scene.
    if (!description || !TrySetActorGroup(description->GetRequiredStates(), actors)) return false;
    const auto controller = BGMControlMgr::Instance()->GenerateBGMController(description->scriptBGMControllerPrefab);
    if (!controller) return false;
    auto names = description->GetRequestList();
    // Stops at the shorter list: three names with two actors give two pairs.
    for (std::size_t i = 0; i < std::min(chosen.NameList.size(), chosen.ActorList.size()); ++i) {
        const auto name = std::ranges::find(names, chosen.NameList[i]);
        if (name == names.end()) continue;
        controller->SetLocalKey(*name, chosen.ActorList[i]);
        // A key that has its chosen actor leaves the list, or the loop below would overwrite it.
        names.erase(name);
    }
    for (std::size_t i = 0; i < std::min(names.size(), actors.size()); ++i)
        controller->SetLocalKey(names[i], actors[i]);
    // The keys have to be set by now, since the controller may ask for its actors as soon as it is
    // invoked.
    controller->OnInvoked();
    return true;
}

void BGMChatMgr::initChatMgr() {
    // A second call would add both listeners twice.
    if (std::exchange(initialized, true)) return;
    auto& events = BGMControlMgr::Instance()->customEventHandler;
    events.AddCustomEventListener(specificChat, {this, &BGMChatMgr::StartSpecificChat});
    events.AddCustomEventListener(eventChat, {this, &BGMChatMgr::StartEventChat});
}
BGMChatMgr::~BGMChatMgr() {
    // The listeners point to this object, so they have to go before it does. Without initChatMgr
    // there are none to remove.
    if (!initialized || stage::App::closing()) return;
    if (const auto manager = BGMControlMgr::Instance()) {
        manager->customEventHandler.RemoveCustomEventListener(specificChat, {this, &BGMChatMgr::StartSpecificChat});
        manager->customEventHandler.RemoveCustomEventListener(eventChat, {this, &BGMChatMgr::StartEventChat});
    }
}

namespace {

BGMSpecificActorList actorsOf(const EventArguments& arguments) {
    // The third argument may be missing or hold no list; both mean that no actor is chosen
    // beforehand.
    const auto list = arguments.size() > 2 ? arguments[2].as<std::shared_ptr<BGMSpecificActorList>>() : nullptr;
    return list ? *list : BGMSpecificActorList();
}

} // namespace

void BGMChatMgr::StartSpecificChat(const EventArguments& arguments, Value&) {
    if (arguments.size() > 1)
        TryStartChat(arguments[1].as<std::shared_ptr<BGMChatScriptDescription>>(), actorsOf(arguments));
}

void BGMChatMgr::StartEventChat(const EventArguments& arguments, Value& answer) {
    if (arguments.size() < 2 || !arguments[1].is<std::string>()) return;
    const auto event = Event_BGMChatScriptDescriptions.find(arguments[1].as<std::string>());
    if (event == Event_BGMChatScriptDescriptions.end()) return; // a table that a key names has no chats either
    BGMChatScriptDescriptions& chats = event->second;
    // A fresh start for each event: with as many draws as there are descriptions, each gets one
    // try and the null at the end of a round is not reached.
    chats.ReInit();
    for (int i = 0; i < chats.Length(); ++i)
        if (TryStartChat(chats.RandomNext(), actorsOf(arguments))) {
            // Set on success alone; if no chat could start, the answer stays as the caller passed
            // it.
            answer = true;
            return;
        }
}

} // namespace audio
