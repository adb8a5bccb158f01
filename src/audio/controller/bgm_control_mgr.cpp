/*
 * Runs the app's one manager, which holds the tracks, the global keys and conditions, and the
 * objects that follow the nearest locator of their group. Instance() gives it once
 * CreateBGMControlMgr has made it. Each update opens a frame for the tracks and lets them work
 * through their waiting commands; each fixed step finds the nearest locators and moves the
 * following objects towards them. Loops that can set off commands run over copies, since those may
 * change the very maps. endGame clears up between games, while onDestroy lets go of everything.
 */
#include "audio/controller/bgm_control_mgr.h"
#include "audio/controller/bgm_command_ex.h"
#include "audio/controller/bgm_controller.h"
#include "stage/core/log.h"
#include "stage/scene/copy.h"
#include "stage/scene/scenes.h"
#include "stage/sound/sound_components.h"
#include <limits>

namespace audio {

using stage::SceneObject;
using stage::Vector3;

namespace {

constexpr const char* objectName = "Quillfen.BGMControlMgr";

// What outlives a manager.
struct Current {
    Ref<BGMControlMgr> manager;
    // Counts on from one manager to the next, so a new one does not hand out numbers that older
    // controllers still hold.
    int commandOwnerID = 0;
    bool firstRun = true;
};
Current& current() { return stage::ofApp<Current>(); }

} // namespace

// Making

Ref<BGMControlMgr> BGMControlMgr::Instance() { return current().manager; }

void BGMControlMgr::CreateBGMControlMgr() {
    if (Instance() || stage::findObject(std::string("/") + objectName)) return; // each new source asks
    const auto object = stage::newObject(objectName);
    object->staysLoaded = true;
    // Set before the next two calls, because the objects that applyPrefabs copies may already ask
    // for Instance().
    current().manager = object->add<BGMControlMgr>();
    current().manager->setUp();
    current().manager->applyPrefabs();
}

void BGMControlMgr::setUp() {
    addBuiltIns();
    stage::log("[BGMControllMgr] Initialized");
}

// Games may put anything in their place.
void BGMControlMgr::addBuiltIns() {
    SetGlobalKey(SoundStatic::CONST_TRUE, true);
    SetGlobalKey(SoundStatic::CONST_FALSE, false);
    // GetBGMTrackInstance sets the key only for a track that it has just made. Setting it again
    // here brings back keys that a game has overwritten, which endGame relies on.
    for (const stage::Enumerator& track : enumerationOf(BGMTrackIndex()).all)
        setTrackKey(GetBGMTrackInstance(BGMTrackIndex(track.value)));
    BGMCommandEx::addTo(customEventHandler);
}

void BGMControlMgr::applyPrefabs() {
    m_prefabList = stage::loadAsset<BGMPrefabContainer>("Prefab_Preload");
    // The list may be missing; all later uses check for that and fall back to defaults.
    if (!m_prefabList) return;
    for (const auto& prefab : m_prefabList->InitBGMControllerPrefabList) stage::copy(prefab->root.get(), object());
}

Ref<SceneObject> BGMControlMgr::GenerateGameObject(const std::string& tag) {
    const auto prefab = m_prefabList ? m_prefabList->getPrefabByKey(tag) : std::nullopt;
    // Falls back to an empty object if there is no list, no such tag or no prefab under it.
    // GenerateBGMController may therefore find no controller on it, and its callers have to check.
    const auto made =
        prefab && *prefab ? stage::copy((*prefab)->root.get(), object()) : stage::newObject(tag, object());
    made->name = tag;
    return made;
}
Ref<BGMController> BGMControlMgr::GenerateBGMController(const std::string& objectName) {
    return GenerateGameObject(objectName)->component<BGMController>();
}

// Tracks

std::shared_ptr<BGMTrack> BGMControlMgr::GetBGMTrackInstance(BGMTrackIndex trackIndex) {
    // Any index gets a track when it is first asked for, even a number without a name in the
    // enumeration; endGame drops those again.
    auto& track = m_trackList[trackIndex];
    if (!track) {
        track = std::make_shared<BGMTrack>(trackIndex);
        setTrackKey(track);
    }
    return track;
}
void BGMControlMgr::setTrackKey(const std::shared_ptr<BGMTrack>& track) {
    // A negative index turns into a huge number here and fails the comparison, so it cannot reach
    // into the array.
    if (const auto number = std::size_t(track->trackIndex); number < std::size(SoundStatic::CONST_TRACKS))
        SetGlobalKey(SoundStatic::CONST_TRACKS[number], track);
}

// Starts at 0, which keeps -1 free for commands that no controller sent.
int BGMControlMgr::GetCommandOwnerID() { return current().commandOwnerID++; }

void BGMControlMgr::release(int commandOwnerID) {
    for (const auto& [index, track] : m_trackList) track->release(commandOwnerID);
}

void BGMControlMgr::endGame() {
    BGMTrack::beginFrame();          // what is left has room, whatever was done before
    const auto tracks = m_trackList; // commands may ask for more
    for (const auto& [index, track] : tracks) track->endGame();
    // Tracks that are marked for destruction or have no named index are ended and dropped; the
    // others are kept for the next game.
    std::erase_if(m_trackList, [](const auto& track) {
        const bool goes = track.second->toDestroy || nameOf(track.first).empty();
        if (goes) track.second->end();
        return goes;
    });
    refsCount.clear(); // whoever would have counted down is gone
    // The map is emptied before the objects are destroyed, so whatever that sets off finds no
    // closets that are about to go.
    for (const auto& [name, closet] : std::exchange(SoundEmitterGroupCloset, {})) stage::destroy(closet.gameObject);
    for (const std::string& path : std::exchange(pausedBuses, {}))
        if (stage::SoundBus bus; stage::soundSystem().bus(path, bus) == SoundResult::OK) bus.setPaused(false);
    // Puts back the built-in keys alone; other global keys are not touched here.
    addBuiltIns();
}

void BGMControlMgr::onUpdate() {
    BGMTrack::beginFrame();
    // The app's very first update opens the frame but leaves the commands waiting. The flag
    // belongs to the app, so a later manager does not skip again.
    if (std::exchange(current().firstRun, false)) return;
    const auto tracks = m_trackList;
    for (const auto& [index, track] : tracks) {
        if (track->toDestroy) {
            // Out of the list before it ends: whoever asks for this index meanwhile gets a new
            // track. The copy keeps the old one alive, and `index` belongs to the copy too, so
            // erasing does not invalidate it.
            m_trackList.erase(index);
            track->end();
        } else {
            track->processCmdPool();
        }
    }
}

void BGMControlMgr::onDestroy() {
    // Commands may hold the very tracks on which they wait.
    const auto tracks = std::exchange(m_trackList, {});
    for (const auto& [index, track] : tracks) {
        // Breaks the circle of tracks and the commands that hold them; otherwise neither would
        // ever be freed.
        track->ClearCmdPool();
        if (!stage::App::closing()) track->end();
    }
    // The keys hold shared pointers to tracks as well.
    m_globalKeys.clear();
}

// Keys and conditions

void BGMControlMgr::SetGlobalKey(const std::string& key, const Value& value) {
    if (!key.empty()) m_globalKeys[key] = value;
}
Value BGMControlMgr::GetGlobalKey(const std::string& key) const {
    const auto found = m_globalKeys.find(key);
    return found == m_globalKeys.end() ? Value() : found->second;
}
void BGMControlMgr::SetGlobalConditions(const std::vector<GlobalCondition>& conditions) {
    for (const auto& [condition, holds] : conditions) SetGlobalCondition(condition, holds);
}

bool BGMControlMgr::CheckGlobalCondition(const std::string& condition, const BGMCommand* command) const {
    // A condition that was set goes before a key of the same name, even when it is false.
    if (const auto found = m_globalConditions.find(condition); found != m_globalConditions.end()) return found->second;
    Value value; // no script answers
    if (condition.starts_with(SoundStatic::LocalKeyPrefix) && command && command->owner)
        value = command->owner->GetLocalKey(condition);
    else if (condition.starts_with(SoundStatic::GlobalKeyPrefix))
        value = GetGlobalKey(condition);
    // What is unknown counts as false, and so does a local key without a command or without an
    // owner.
    return !value.none() && value.as<bool>();
}
bool BGMControlMgr::CheckCmdListConditions(const std::vector<GlobalCondition>& conditions,
                                           const BGMCommand* command) const {
    // A condition that is to be false is met by one that nobody has set, and an empty list is
    // always met.
    return std::ranges::all_of(conditions, [&](const GlobalCondition& condition) {
        return CheckGlobalCondition(condition.Condition, command) == condition.State;
    });
}

OptText BGMControlMgr::lookupDataTable(std::string_view tableName, std::string_view keyName, std::string_view) {
    if (tableName.empty())
        stage::log("[BGMControlMgr]No table name , cannot get luatable");
    else if (keyName.empty())
        stage::log("[BGMControlMgr] No table keyName , cannot get specific value");
    return {};
}

// Closest-objects

void BGMControlMgr::joinGroup(const Ref<BGMSoundGroupLocator>& locator, float locatorLerpRatio) {
    const std::string tag = locator->Tag;
    const auto [group, isNew] = SoundEmitterGroupDict.try_emplace(tag);
    if (isNew) {
        const auto ratio = m_prefabList ? m_prefabList->getLerpRatioByKey(tag) : std::nullopt;
        // Settled by the first locator of a tag. The ratio in the prefab list goes before the
        // locator's own, and later locators change nothing as long as the group exists.
        group->second.LerpRatio = SoundStatic::LerpRatio * ratio.value_or(locatorLerpRatio);
    }
    auto& locators = group->second.levels[locator->priority].locators;
    locators.push_back(locator);
    // The first locator on a level switches the closets of its tag on; further ones find them on
    // already.
    if (locators.size() == 1) turnClosetGOs(tag, true);
}
void BGMControlMgr::leaveGroup(const Ref<BGMSoundGroupLocator>& locator) {
    const std::string tag = locator->Tag;
    const auto group = SoundEmitterGroupDict.find(tag);
    if (group == SoundEmitterGroupDict.end()) return;
    auto& locators = group->second.levels[locator->priority].locators;
    std::erase(locators, locator);
    if (!locators.empty()) return;
    // Games may think of ever new names.
    if (!group->second.inUse()) SoundEmitterGroupDict.erase(group);
    turnClosetGOs(tag, false);
}
void BGMControlMgr::turnClosetGOs(const std::string& tag, bool on) {
    for (const auto& [name, closet] : SoundEmitterGroupCloset)
        if (closet.AutoDisable && closet.Tag == tag && closet.gameObject) closet.gameObject->setActive(on);
}

// -1 means that there is no such group or level, 0 that the level is there but its locators have
// all left.
int BGMControlMgr::GetBGMSoundGroupLocatorsNum(const std::string& tag, std::int32_t priority) const {
    const auto group = SoundEmitterGroupDict.find(tag);
    if (group == SoundEmitterGroupDict.end()) return -1;
    const auto level = group->second.levels.find(priority);
    return level == group->second.levels.end() ? -1 : int(level->second.locators.size());
}

Ref<SceneObject> BGMControlMgr::GetClosetGO(const std::string& name, const std::string& tag, const ClosetType& type,
                                            const std::string& prefabKey) {
    // The name alone decides: an object that exists is returned as it is, even if tag, type or
    // prefab differ this time.
    if (const auto known = findClosetGO(name)) return known;
    const auto made = GenerateGameObject(prefabKey);
    made->name = name;
    const auto automatic = m_prefabList ? m_prefabList->getAutoByKey(name) : std::nullopt;
    SoundEmitterGroupCloset[name] = {made, automatic.value_or(false), type, tag};
    if (const auto group = SoundEmitterGroupDict.find(tag); group != SoundEmitterGroupDict.end()) {
        // Worked out at once so that a new object starts at its target; otherwise it would drift
        // there from where it was made. Without a group it stays there until one exists.
        UpdateClosetLocation(group->second);
        if (const auto place = group->second.placeOf(type)) made->setPosition(*place);
    }
    return made;
}
Ref<SceneObject> BGMControlMgr::findClosetGO(const std::string& name) const {
    const auto found = SoundEmitterGroupCloset.find(name);
    return found == SoundEmitterGroupCloset.end() ? nullptr : found->second.gameObject;
}
void BGMControlMgr::RemoveClosetGO(const std::string& name) {
    // Taken out of the map before it is destroyed; an unknown name does nothing.
    if (const auto closet = SoundEmitterGroupCloset.extract(name)) stage::destroy(closet.mapped().gameObject);
}

void BGMControlMgr::onFixedStep() {
    if (SoundEmitterGroupCloset.empty()) return;
    const auto closets = SoundEmitterGroupCloset; // switching one on may change them
    // The views point to the tags in `closets`, so that copy has to live as long as this set.
    std::set<std::string_view> followed;
    for (const auto& [name, closet] : closets) followed.insert(closet.Tag);
    // Groups that no object follows are spared the search through their locators.
    for (auto& [tag, group] : SoundEmitterGroupDict)
        if (followed.contains(tag)) UpdateClosetLocation(group);
    for (const auto& [name, closet] : closets) UpdatGameObjectWithPriorityToLocation(closet);
}

void BGMControlMgr::UpdateClosetLocation(SoundEmitterGroup& group) {
    const auto& listeners = stage::SoundListener::all();
    // Without a listener nothing is near, and the former locations stay.
    if (listeners.empty()) return;
    const Vector3 ear = listeners.front()->object()->position();
    float nearestOfAll = std::numeric_limits<float>::max();
    for (auto& [priority, level] : group.levels) {
        if (level.locators.empty()) continue;
        float nearest = std::numeric_limits<float>::max();
        for (const auto& locator : level.locators) {
            const Vector3 place = locator->nearestTo(ear);
            const float distance = stage::sceneSound().listenerDistance(place);
            // Only a strictly smaller distance wins: of 5, 3 and 3 the second locator is kept, so
            // equals do not take turns. Written this way it also passes over NaN.
            if (!(distance < nearest)) continue;
            nearest = distance;
            level.nearest = place;
        }
        // Each level keeps its own nearest place, and the nearest of all levels becomes the
        // group's. On a tie the level that comes first stays.
        if (!(nearest < nearestOfAll)) continue;
        nearestOfAll = nearest;
        group.ClosetLocation = level.nearest;
    }
}

void BGMControlMgr::UpdatGameObjectWithPriorityToLocation(const GameObjectWithPriority& closet) {
    const auto found = SoundEmitterGroupDict.find(closet.Tag);
    if (!closet.gameObject || found == SoundEmitterGroupDict.end()) return;
    const SoundEmitterGroup& group = found->second;
    // Switched on even if the group has no place for its type yet; it is just not moved then.
    closet.gameObject->setActive(true);
    const auto target = group.placeOf(closet.type);
    if (!target) return;
    const Vector3 place = closet.gameObject->position();
    // The farther it is behind, the faster it follows.
    const float way = (distance(*target, place) + 0.1f) * group.LerpRatio;
    // With a ratio of 0.1 and 4.9 to go, way is (4.9 + 0.1) * 0.1 = 0.5, so this step covers half
    // of it. From 9.9 on it reaches 1 and the object is there in one step; the clamp keeps it from
    // going past the target.
    closet.gameObject->setPosition(lerp(place, *target, stage::clamp(way, 0, 1)));
}

} // namespace audio
