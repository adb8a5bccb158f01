// Chats: small scenes that a new controller plays with others as its actors. Which one is drawn by weight, and who
// plays in it is chosen by the states of the actors.
#pragma once
#include "audio/controller/bgm_controller.h"
#include "stage/core/random.h"

namespace audio {

struct BGMChatScriptDescription {
    std::int32_t ID = 0;
    std::string scriptBGMControllerPrefab{}; // from which the controller is made
    std::string requestListRaw{};            // the local keys that get the actors, "local.a;local.b"
    std::string requiredStatesRaw{};         // what each actor has to be, "awake,near;awake"
    std::int32_t weight = 0;

    std::vector<std::string> GetRequestList() const;
    std::vector<std::set<std::string>> GetRequiredStates() const;
};

// Each is drawn once before any comes again.
class BGMChatScriptDescriptions {
public:
    std::vector<std::shared_ptr<const BGMChatScriptDescription>> descriptions;

    void ReInit();
    // None once all have been drawn; the next draw begins anew.
    std::shared_ptr<const BGMChatScriptDescription> RandomNext(stage::Random& random = stage::chance());
    int Length() const { return int(descriptions.size()); }
    int GetTotalWeight() const;

private:
    std::vector<std::shared_ptr<const BGMChatScriptDescription>> toCheckDescriptions;
    int lastChoose = -1;
    int currentResetWeight = 0;
};

// Actors that are chosen beforehand, by the keys that get them.
struct BGMSpecificActorList {
    std::vector<std::string> NameList;
    std::vector<Ref<BGMController>> ActorList;
};

class BGMChatMgr {
public:
    BGMChatMgr() = default;
    BGMChatMgr(const BGMChatMgr&) = delete;
    ~BGMChatMgr();

    // Chats start by the events "BGM_StartSpecificChat", with a description, and "BGM_StartEventChat", with a name
    // below; both may have a list of actors behind that.
    void initChatMgr();
    std::map<std::string, BGMChatScriptDescriptions> Event_BGMChatScriptDescriptions;

    // Answer whether that changed anything.
    bool AddActor(const Ref<BGMController>& actor);
    bool RemoveActor(const Ref<BGMController>& actor) { return std::erase(Actors, actor) > 0; }
    bool HasActor(const Ref<BGMController>& actor) const { return std::ranges::find(Actors, actor) != Actors.end(); }

    Ref<BGMController> TryPickUpActor(const std::set<std::string>& states);
    // One for each set of states, none of them twice.
    bool TrySetActorGroup(const std::vector<std::set<std::string>>& states, std::vector<Ref<BGMController>>& actors,
                          bool inRandomOrder = false);
    bool TryStartChat(const std::shared_ptr<const BGMChatScriptDescription>& description,
                      const BGMSpecificActorList& chosen = {});

private:
    void StartSpecificChat(const EventArguments& arguments, Value& answer);
    void StartEventChat(const EventArguments& arguments, Value& answer);
    void RefreshActorList();

    std::vector<Ref<BGMController>> Actors;
    bool initialized = false;
};

} // namespace audio
