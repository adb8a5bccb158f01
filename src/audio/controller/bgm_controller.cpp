/*
 * Turns what happens to an object, from switching on to contacts, clicks, distance and custom
 * events, into commands on music tracks. init reads the parameters and notes which kinds of
 * entries there are. After that an occasion goes through HandleBGMCmcEntry, which picks the
 * entries for its condition and lets fire queue their commands. What is queued on the controller's
 * own track is run by onUpdate, or at once when the entry asks for it. Local keys bring arguments
 * and distance to the commands, so they are set before anything is sent.
 */
#include "audio/controller/bgm_controller.h"
#include "audio/controller/bgm_control_mgr.h"
#include "stage/core/log.h"
#include "stage/sound/scene_sound.h"

namespace audio {

using enum BGMControlCommandCondition;

namespace {

// Each entry begins with one that plays nothing. It waits nowhere: behind a long pause there would be thousands.
bool isEmpty(const BGMCommand& command) {
    static const std::string nothing = PreProcessParam({});
    return command.command == BGMControllCommand::PlayBGM && command.param == nothing;
}

} // namespace

// Entries

void BGMController::init() {
    // Becomes true only in the last line, so a parameter that cannot be read leaves the controller
    // unprepared: raise then stays silent, and HandleBGMCmcEntry calls init again.
    m_prepared = m_hasUpdates = m_hasContacts = false;
    if (m_commandOwnerID == -1) m_commandOwnerID = BGMControlMgr::GetCommandOwnerID();
    bool hasUpdates = false, hasContacts = false, hasClicks = false;
    for (const auto& entry : GameObjectCmdList) {
        hasUpdates |= entry->condition == Update;
        hasContacts |= entry->condition >= TriggerEnter && entry->condition <= CollisionExit2D;
        hasClicks |= entry->condition == MouseUpAsButton;
        for (const auto& command : entry->Cmds) {
            command->param = PreProcessParam(command->param);
            command->PrepareCmdDatas();
            command->owner = this;
            command->commandOwnerID = m_commandOwnerID;
        }
    }
    const stage::Callback<stage::PointerAct, const Ref<stage::Collider>&> click{this, &BGMController::pointed};
    // Taken off first because init can run again: a second listener would answer one click twice,
    // and without click entries none should be left.
    stage::colliderPointer().acted.remove(click);
    if (hasClicks) stage::colliderPointer().acted.add(click);
    m_hasUpdates = hasUpdates;
    m_hasContacts = hasContacts;
    m_prepared = true;
}

int BGMController::HandleBGMCmcEntry(BGMControlCommandCondition condition, const OptText& eventName) {
    BGMTrack::count(1, GameObjectCmdList.size());
    if (!m_prepared && !stage::guard("the commands of " + object()->name, [&] { init(); })) {
        BGMTrack::count(BGMTrack::countOfFailure);
        return -1;
    }
    const auto manager = BGMControlMgr::Instance();
    if (!manager) return -1;
    int sequenceID = -1;
    const auto entries = GameObjectCmdList; // commands may change the list
    for (const auto& entry : entries) {
        if (entry->condition != condition) continue;
        if (condition == BGMControlCommandCondition::OnCustomEvent &&
            (entry->CustomEventName.empty() || eventName != entry->CustomEventName))
            continue;
        // A matching entry uses up a number even when its conditions keep it from sending. If
        // three entries get 7, 8 and 9, the caller is told 9 and can ask only for that one's
        // result.
        sequenceID = manager->GetSequenceID();
        if (manager->CheckCmdListConditions(entry->globalCondition, nullptr)) fire(*entry, sequenceID);
        if (!entry->directProcess || entry->Cmds.empty()) continue;
        // Only the track of the first command runs at once; commands for other tracks wait for
        // their turn. The pointer is held here because a command may end a shared track while it
        // works.
        const BGMTrackIndex first = entry->Cmds.front()->track;
        const std::shared_ptr track =
            first == BGMTrackIndex::Self ? GetBGMTrack() : manager->GetBGMTrackInstance(first);
        track->processCmdPool();
    }
    return sequenceID;
}

// Both kinds of clearing come before the queueing, or they would take out the commands just sent.
void BGMController::fire(const BGMCmcEntry& entry, int sequenceID) {
    BGMTrack::count(0, entry.Cmds.size());
    const auto manager = BGMControlMgr::Instance();
    if (entry.overrideCmdPool)
        for (const auto& command : entry.Cmds) manager->GetBGMTrackInstance(command->track)->ClearCmdPool();
    if (entry.overrideOwnerCmds && !entry.Cmds.empty()) {
        manager->GetBGMTrackInstance(entry.Cmds.front()->track)->ClearOwnerIDCmds(m_commandOwnerID);
        GetBGMTrack()->ClearOwnerIDCmds(m_commandOwnerID);
    }
    for (const auto& command : entry.Cmds) {
        if (isEmpty(*command)) continue;
        command->sequenceID = sequenceID;
        command->owner = this;
        command->sentFrom = object()->position();
        command->commandOwnerID = m_commandOwnerID;
        GetTrack(command->track).AddCmd(command);
    }
}

BGMTrack& BGMController::GetTrack(BGMTrackIndex index) {
    if (index != BGMTrackIndex::Self) return *BGMControlMgr::Instance()->GetBGMTrackInstance(index);
    m_trackInUse = true;
    return *GetBGMTrack();
}
const std::shared_ptr<BGMTrack>& BGMController::GetBGMTrack() {
    if (!m_track) m_track = std::make_shared<BGMTrack>(BGMTrackIndex::Self, this);
    return m_track;
}

// Custom events

void BGMController::OnCustomEvent(const EventArguments& arguments, Value& answer) {
    if (arguments.empty()) return;
    const auto name = arguments[0].as<OptText>();
    // Behind "local.CustomEventParam" stands the number of the argument. With many, the last one becomes the first.
    const std::size_t count = arguments.size();
    // With up to four values, {name, a, b, c} puts a under the bare key, b under 1 and c under 2.
    // From five on the last takes 1 and the others their index: {name, a, b, c, d} puts b under 2,
    // c under 3 and d under 1. Beyond seven the whole list goes under the bare key.
    const std::string key = SoundStatic::BuiltinLocalKeyCustomEventParam;
    if (count > 7) {
        SetLocalKey(key, arguments);
    } else {
        SetLocalKey(key, count > 1 ? arguments[1] : Value());
        for (std::size_t i = 2; i < count; ++i)
            SetLocalKey(key + std::to_string(count < 5 ? i - 1 : i + 1 == count ? 1 : i), arguments[i]);
    }
    const int sequenceID = HandleBGMCmcEntry(BGMControlCommandCondition::OnCustomEvent, name);
    // Fetched right away, since the track throws its results out the next time it runs. Commands
    // that are still queued have given none yet, so an answer needs an entry that is processed
    // directly.
    answer = GetBGMTrack()->GetSequenceResult(sequenceID);
}

std::set<std::string> BGMController::eventNames() const {
    std::set<std::string> names;
    for (const auto& entry : GameObjectCmdList)
        if (entry->condition == BGMControlCommandCondition::OnCustomEvent && !entry->CustomEventName.empty())
            names.insert(entry->CustomEventName);
    return names;
}

void BGMController::listen(std::set<std::string>& former, std::set<std::string> names) {
    const auto manager = BGMControlMgr::Instance();
    // The address of the set tells which handler is meant. Without a manager the names for all
    // stay as they were, in the set too.
    BGMCustomEventHandler* const handler = &former == &m_heardOfOwn ? &customEventHandler
                                           : manager                ? &manager->customEventHandler
                                                                    : nullptr;
    if (!handler) return;
    const BGMCustomEventHandler::Listener listener{this, &BGMController::OnCustomEvent};
    for (const std::string& name : former) handler->RemoveCustomEventListener(name, listener);
    for (const std::string& name : names) handler->AddCustomEventListener(name, listener);
    former = std::move(names);
}

// Keys and states

void BGMController::SetLocalKey(const std::string& key, const Value& value) {
    if (!key.empty()) m_localKeys[key] = value;
}
Value BGMController::GetLocalKey(const std::string& key) const {
    const auto found = m_localKeys.find(key);
    return found == m_localKeys.end() ? Value() : found->second;
}
void BGMController::RefreshStates() { customEventHandler.FireEvent({"RefreshStates", m_controllerStates}); }

// Its life

void BGMController::onAdded() {
    for (auto& entry : GameObjectCmdList) entry = entry->copy(); // a copy shares them with its original
}

void BGMController::onWake() {
    SetLocalKey(SoundStatic::BuiltinLocalKeyControllerStates, m_controllerStates);
    SetLocalKey(SoundStatic::BuiltinLocalKeyGameObject, object());
    SetLocalKey(SoundStatic::BuiltinLocalKeyController, Ref(this));
    SetLocalKey(SoundStatic::CONST_SELFTRACK, GetBGMTrack());
    if (!m_prepared) init();
}

void BGMController::onEnable() {
    if (std::exchange(AsyncPreLoad, false)) return;
    if (const auto names = eventNames(); !names.empty()) {
        if (!BGMControlMgr::Instance()) {
            BGMControlMgr::CreateBGMControlMgr();
            stage::logError("You need to init BGMControl when the game is initialized!");
        }
        listenToAll(names);
    }
    HandleBGMCmcEntry(ObjectEnable);
    // Forced, so with a MaxDistance of at least 1 each switching on sends the inside or the
    // outside commands, even if nothing has changed since the last time.
    m_isInside = false;
    calcInsideOrOut(true);
}

void BGMController::onStart() {
    // These stay until onDestroy, while the names for all go with onDisable: a controller that is
    // switched off still hears what is meant for it alone.
    listenToOwn(eventNames());
    HandleBGMCmcEntry(ObjectStart);
}

void BGMController::onFixedStep() {
    if (!m_hasContacts) return;
    constexpr BGMControlCommandCondition conditions[] = {TriggerEnter, TriggerExit, CollisionEnter, CollisionExit};
    m_contacts.look(*object(), CollisionTag,
                    [this](stage::Contacts::Change change) { raise(conditions[int(change)]); });
}

void BGMController::onUpdate() {
    calcInsideOrOut(false);
    if (m_hasUpdates) HandleBGMCmcEntry(Update);
    if (!m_trackInUse) return;
    GetBGMTrack()->processCmdPool();
    m_trackInUse = GetBGMTrack()->waiting() > 0;
}

void BGMController::onDisable() {
    m_contacts = {};
    if (ending()) return;
    // Stops listening before the last commands go out, so that an event they fire for all does not
    // come back here. The track is then run at once instead of waiting for an onUpdate.
    listenToAll({});
    raise(ObjectDisable);
    m_isInside = false;
    GetBGMTrack()->processCmdPool();
}

void BGMController::onDestroy() {
    if (!ending()) {
        listenToOwn({});
        HandleBGMCmcEntry(ObjectDestroy);
        // Comes after the ObjectDestroy commands: an Occupy among them reserves its track as soon
        // as it is queued, and would keep it for an owner that is gone.
        if (const auto manager = BGMControlMgr::Instance()) manager->release(m_commandOwnerID);
    }
    m_localKeys.clear();
    if (ending())
        GetBGMTrack()->ClearCmdPool(); // commands may hold the very track on which they wait
    else
        GetBGMTrack()->end();
}

void BGMController::onSeen(bool seen) { HandleBGMCmcEntry(seen ? OnBecameVisible : OnBecameInvisible); }

void BGMController::pointed(stage::PointerAct act, const Ref<stage::Collider>& collider) {
    if (act == stage::PointerAct::click && on() && collider->object() == object()) raise(MouseUpAsButton);
}

void BGMController::calcInsideOrOut(bool force) {
    if (MaxDistance < 1) return;
    const float distance = stage::sceneSound().listenerDistance(object()->position());
    const bool inside = distance < float(MaxDistance);
    if (!force && inside == m_isInside) return;
    // Written only at a crossing or when forced, so the key holds the distance of that moment, not
    // the present one. The limit itself counts as outside: with a MaxDistance of 10, 9.9 is inside
    // and 10 is not.
    SetLocalKey(SoundStatic::BuiltinLocalKeyDistance, distance);
    m_isInside = inside;
    raise(inside ? OnInsideMaxDistance : OnOutsideMaxDistance);
}

// The engine's

void BGMController_VORKO::RegisterController() {
    BGMControlMgr::CreateBGMControlMgr();
    listenToAll(eventNames());
    listenToOwn(eventNames());
}
void BGMController_VORKO::UnregisterController() {
    listenToAll({});
    listenToOwn({});
}

Ref<BGMController> exactController(const Ref<stage::Referable>& object) {
    // The cast lets derived classes through, so the exact type is compared after it; the null test
    // keeps typeid away from an empty reference.
    const auto controller = object.as<BGMController>();
    return controller && typeid(*controller) == typeid(BGMController) ? controller : nullptr;
}

} // namespace audio
