// The manager of the music controllers: it has the tracks that they share, the keys and conditions by which their
// commands speak to each other, and the events that all of them hear.
#pragma once
#include "audio/controller/bgm_custom_event_handler.h"
#include "audio/controller/bgm_prefab_container.h"
#include "audio/controller/bgm_track.h"
#include "audio/controller/sound_emitter_group.h"
#include <set>

namespace audio {

class BGMChatMgr;

class BGMControlMgr : public stage::Script {
public:
    // None until it is created, and once its object is gone.
    static Ref<BGMControlMgr> Instance();
    // Once. It stays when scenes change.
    static void CreateBGMControlMgr();

    // Made when it is first asked for, and anew after a command has ended it. Games may use numbers beyond those that
    // have names.
    std::shared_ptr<BGMTrack> GetBGMTrackInstance(BGMTrackIndex trackIndex);
    stage::SoundInstance GetBGMEventInstance(BGMTrackIndex trackIndex) {
        return GetBGMTrackInstance(trackIndex)->GetBGMEventInstance();
    }
    static int GetCommandOwnerID(); // the next one; they never come back while the app runs
    int GetSequenceID() { return m_sequenceID++; }
    // Lets go of whatever the controller has reserved.
    void release(int commandOwnerID);
    // Nothing of the game waits or counts any more. Its closest-objects and snapshots go, and what it has paused or
    // replaced of what is always there comes back.
    void endGame();

    // Keys bear their full names. Without a name nothing is kept.
    void SetGlobalKey(const std::string& key, const Value& value);
    Value GetGlobalKey(const std::string& key) const;
    void SetGlobalCondition(const std::string& condition, bool holds) { m_globalConditions[condition] = holds; }
    void SetGlobalConditions(const std::vector<GlobalCondition>& conditions);
    // A condition, or a key of the command's controller or of all. What is unknown does not hold; a key that holds
    // something else than a bool is a cast error.
    bool CheckGlobalCondition(const std::string& condition, const BGMCommand* command) const;
    bool CheckCmdListConditions(const std::vector<GlobalCondition>& conditions, const BGMCommand* command) const;

    BGMCustomEventHandler customEventHandler;
    std::map<std::string, int> refsCount; // of sounds that several controllers want
    std::set<std::string> pausedBuses;    // by commands
    std::shared_ptr<BGMChatMgr> ChatMgr;  // nobody makes one

    // Tables of scripts, which are never there to answer.
    static OptText lookupDataTable(std::string_view tableName, std::string_view keyName, std::string_view columnName);

    // From the template of this name, or empty.
    Ref<stage::SceneObject> GenerateGameObject(const std::string& tag);
    Ref<BGMController> GenerateBGMController(const std::string& objectName);
    void SetPrefabList(const stage::Asset<BGMPrefabContainer>& prefabs) { m_prefabList = prefabs; }

    // A level of the group that has the locator's tag.
    void joinGroup(const Ref<BGMSoundGroupLocator>& locator, float locatorLerpRatio);
    void leaveGroup(const Ref<BGMSoundGroupLocator>& locator);
    int GetBGMSoundGroupLocatorsNum(const std::string& tag, std::int32_t priority) const; // -1 without such a level
    // The one that is there already, or a new one.
    Ref<stage::SceneObject> GetClosetGO(const std::string& name, const std::string& tag, const ClosetType& type,
                                        const std::string& prefabKey);
    Ref<stage::SceneObject> findClosetGO(const std::string& name) const;
    void RemoveClosetGO(const std::string& name);

    void onUpdate() override;
    void onFixedStep() override;
    void onDestroy() override;

private:
    void setUp();
    void addBuiltIns();
    void setTrackKey(const std::shared_ptr<BGMTrack>& track);
    void applyPrefabs();
    void turnClosetGOs(const std::string& tag, bool on);
    void UpdateClosetLocation(SoundEmitterGroup& group);
    void UpdatGameObjectWithPriorityToLocation(const GameObjectWithPriority& closet);

    std::map<BGMTrackIndex, std::shared_ptr<BGMTrack>> m_trackList;
    int m_sequenceID = 0;
    std::map<std::string, Value> m_globalKeys;
    std::map<std::string, bool> m_globalConditions;
    stage::Asset<BGMPrefabContainer> m_prefabList;
    std::map<std::string, SoundEmitterGroup> SoundEmitterGroupDict; // by tag
    std::map<std::string, GameObjectWithPriority> SoundEmitterGroupCloset;
};

// Stands in the first scene, so that the manager is there before any sound.
class bgminit : public stage::Script {
public:
    void onStart() override { BGMControlMgr::CreateBGMControlMgr(); }
};

} // namespace audio
