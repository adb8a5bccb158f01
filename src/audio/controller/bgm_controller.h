// A music controller: when something happens to its object, it sends commands to the tracks.
#pragma once
#include "audio/controller/bgm_custom_event_handler.h"
#include "audio/controller/bgm_track.h"
#include "audio/controller/command_scope.h"
#include "stage/physics/contacts.h"
#include "stage/scene/app.h"
#include "stage/scene/script.h"
#include "stage/sound/collider_pointer.h"
#include <set>

namespace audio {

struct BGMState {
    std::set<std::string> states;

    bool HasState(const std::string& state) const { return states.contains(state); }
    bool HasStates(const std::set<std::string>& wanted) const { return std::ranges::includes(states, wanted); }
};
// Names to be added to the states of a controller.
struct BGMTest {
    std::vector<std::string> result;
};

class BGMController : public stage::Script, public SoundScript {
public:
    // Whoever changes them after adding prepares them again.
    std::vector<std::shared_ptr<BGMCmcEntry>> GameObjectCmdList;
    std::int32_t MaxDistance = 0; // at which the nearest listener comes and goes; below 1 nobody looks
    std::string CollisionTag;     // of what has to touch the object; empty: anything
    bool AsyncPreLoad = false;    // it is switched on once without a word

    // Reads the parameters of all commands. When that fails, each condition tries again.
    void init();

    BGMCustomEventHandler customEventHandler; // for events that are meant for this one alone

    // Sends the commands of all entries for it. Answers the number of the last one's sequence, -1 without any.
    int HandleBGMCmcEntry(BGMControlCommandCondition condition, const OptText& eventName = {});
    void OnInvoked() { raise(BGMControlCommandCondition::Invoke); }
    // The arguments become local keys. It answers what the commands return at once.
    void OnCustomEvent(const EventArguments& arguments, Value& answer);

    bool prepared() const { return m_prepared; }
    int commandOwnerID() const { return m_commandOwnerID; }

    // Keys bear their full names. Without a name nothing is kept.
    void SetLocalKey(const std::string& key, const Value& value);
    Value GetLocalKey(const std::string& key) const;

    const std::shared_ptr<BGMTrack>& GetBGMTrack(); // its own
    BGMState& GetStates() { return *m_controllerStates; }
    // Answer whether that changed them.
    bool AddState(const std::string& state) { return m_controllerStates->states.insert(state).second; }
    bool RemoveState(const std::string& state) { return m_controllerStates->states.erase(state) > 0; }
    void AddStates(const std::vector<std::string>& states) {
        m_controllerStates->states.insert(states.begin(), states.end());
    }
    void ClearStates() { m_controllerStates->states.clear(); }
    void RefreshStates();

    void onAdded() override;
    void onWake() override;
    void onEnable() override;
    void onStart() override;
    void onFixedStep() override;
    void onUpdate() override;
    void onDisable() override;
    void onDestroy() override;
    void onQuit() override { m_isQuitting = true; }
    void onSeen(bool seen) override;

protected:
    std::set<std::string> eventNames() const;
    // The names under which the events for all, and for this one, reach it. Each reaches it once.
    void listenToAll(std::set<std::string> names) { listen(m_heardOfAll, std::move(names)); }
    void listenToOwn(std::set<std::string> names) { listen(m_heardOfOwn, std::move(names)); }

private:
    void raise(BGMControlCommandCondition condition) {
        if (m_prepared) HandleBGMCmcEntry(condition);
    }
    void fire(const BGMCmcEntry& entry, int sequenceID);
    BGMTrack& GetTrack(BGMTrackIndex index);
    void listen(std::set<std::string>& former, std::set<std::string> names);
    void calcInsideOrOut(bool force);
    void pointed(stage::PointerAct act, const Ref<stage::Collider>& collider);
    bool ending() const { return m_isQuitting || stage::App::closing(); }

    bool m_prepared = false;
    bool m_hasUpdates = false;  // some entry is for every frame
    bool m_hasContacts = false; // or for what touches the object
    stage::Contacts m_contacts;
    bool m_isInside = false; // the nearest listener was near
    bool m_isQuitting = false;
    int m_commandOwnerID = -1;
    std::shared_ptr<BGMState> m_controllerStates = std::make_shared<BGMState>();
    std::shared_ptr<BGMTrack> m_track;
    bool m_trackInUse = false;
    std::map<std::string, Value> m_localKeys;
    std::set<std::string> m_heardOfAll, m_heardOfOwn;

    DESCRIBE(BGMController, GameObjectCmdList, MaxDistance, CollisionTag, AsyncPreLoad, operation(OnInvoked),
             operation(RefreshStates))
};

// The one that belongs to an entity of the engine, whose entries come later and may change.
class BGMController_VORKO : public BGMController {
public:
    void RegisterController();
    void UnregisterController();
    void reInit() { init(); }
};

// None when it is of a class that derives from the plain controller.
Ref<BGMController> exactController(const Ref<stage::Referable>& object);

} // namespace audio
