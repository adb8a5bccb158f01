/*
 * Keeps one scene object for each sounding or hearing entity, in two tables keyed by the entity's
 * id, and turns the engine's calls into work on those objects. Commands go into an entity's
 * controller, events to that controller or to the shared manager. Loudness is kept in members and
 * applied again after each bank load, so it can be set before there is a bus or group to take it.
 * Banks are counted by name, whichever way they were read.
 */
#include "audio/vorko_fmod_audio_manager.h"
#include "audio/controller/bgm_control_mgr.h"
#include "audio/controller/bgm_controller.h"
#include "stage/core/log.h"
#include "stage/scene/app.h"
#include "stage/sound/sound_components.h"

namespace audio {

using engine::cGameEntity;
using engine::sGuid;
using stage::Ref;
using stage::SceneObject;
using stage::sceneSound;

constexpr const char* masterBus = "bus:/";

// Compares the parts from first to last, as the maps need a strict order: (1, 9, 0, 0) comes
// before (2, 0, 0, 0). Two ids are the same key only if all four parts agree.
bool VorkoFModAudioManager::Order::operator()(const sGuid& a, const sGuid& b) const {
    return std::tie(a.m_data0, a.m_data1, a.m_data2, a.m_data3) < std::tie(b.m_data0, b.m_data1, b.m_data2, b.m_data3);
}

Ref<SceneObject> VorkoFModAudioManager::find(const Objects& objects, const sGuid& guid) {
    const auto found = objects.find(guid);
    return found == objects.end() ? nullptr : found->second;
}

// Entities

namespace {

// None when it is there already.
template <class Part> Ref<SceneObject> create(auto& objects, const cGameEntity& entity) {
    const sGuid guid = entity.guid();
    // A second call for the same id changes nothing, not even the name or the active state.
    if (objects.contains(guid)) return {};
    const auto object = stage::newObject(entity.name().value_or(""));
    objects[guid] = object;
    object->template add<Part>();
    object->setActive(entity._sObjectDataComponent()._active());
    return object;
}

} // namespace

void VorkoFModAudioManager::createFmodController(const cGameEntity& entity) {
    // Called for each entity, known or not, before its controller is made.
    BGMControlMgr::CreateBGMControlMgr();
    if (const auto source = create<BGMController_VORKO>(m_fmodControllerTable, entity))
        source->add<BGMSoundGroupLocator>(source->name);
}
void VorkoFModAudioManager::createFmodListener(const cGameEntity& entity) {
    create<stage::SoundListener>(m_fmodListenerTable, entity);
}

void VorkoFModAudioManager::removeFmodController(const sGuid& guid) {
    const auto object = m_fmodControllerTable.extract(guid);
    // The handle is empty for an unknown id, and the object in it may be null; both end here. The
    // entry has left the table by then in either case.
    if (!object || !object.mapped()) return;
    // The controller has to sign off while its object still exists, so this comes before the
    // destroy.
    if (const auto controller = object.mapped()->component<BGMController_VORKO>()) controller->UnregisterController();
    stage::destroy(object.mapped());
}
void VorkoFModAudioManager::removeFmodListener(const sGuid& guid) {
    if (const auto object = m_fmodListenerTable.extract(guid)) stage::destroy(object.mapped());
}

Ref<SceneObject> VorkoFModAudioManager::findFModController(const cGameEntity& entity) const {
    return find(m_fmodControllerTable, entity.guid());
}
void VorkoFModAudioManager::updateControllerTransform(const cGameEntity& entity, const stage::Vector3& position,
                                                      const stage::Quaternion& rotation) {
    if (const auto object = findFModController(entity)) object->setPlacement(position, rotation);
}
void VorkoFModAudioManager::updateListenerTransform(const cGameEntity& entity, const stage::Vector3& position,
                                                    const stage::Quaternion& rotation) {
    if (const auto object = find(m_fmodListenerTable, entity.guid())) object->setPlacement(position, rotation);
}

namespace {

bool isTooLong(const Value& text) {
    // The limit itself still passes: only a text longer than longestText is refused. Values that
    // are not text are never too long.
    if (!text.is<std::string>() || text.as<std::string_view>().size() <= SoundStatic::longestText) return false;
    stage::logWarning("A sound command of a game is left out: its text is too long.");
    return true;
}

} // namespace

void VorkoFModAudioManager::updateFmodController(const cGameEntity& entity, const engine::sAudioCommandGroup& group) {
    const auto object = findFModController(entity);
    const auto controller = object ? object->component<BGMController_VORKO>() : nullptr;
    if (!controller) return;
    controller->MaxDistance = group.maxDistance();
    // Each update replaces the whole list; without this, a repeated update would add the same
    // entries again.
    controller->GameObjectCmdList.clear();
    for (int i = 0; i < group.commandEventNum(); ++i) {
        const engine::sAudioCommandEvent event = group.getCommandEvent(i);
        const auto entry = std::make_shared<BGMCmcEntry>(BGMControlCommandCondition(event.condition()));
        entry->CustomEventName = event.customEventName().value_or("");
        entry->overrideCmdPool = event.overrideCmdPool();
        entry->overrideOwnerCmds = event.overrideOwnerCmds();
        entry->directProcess = event.directProcess();
        for (int j = 0; j < event.commandNum(); ++j) {
            const engine::sAudioCommand command = event.getCommand(j);
            const OptText param = command.param();
            // Only this command is dropped. The event keeps its other commands, and its entry is
            // added even if none is left.
            if (isTooLong(param)) continue;
            entry->Cmds.push_back(std::make_shared<BGMCmcEntry::Command>(
                BGMControllCommand(command.commandType()), param.value_or(""), -2.f, BGMTrackIndex(command.track())));
        }
        controller->GameObjectCmdList.push_back(entry);
    }
    // The list must be complete before the controller is registered and set up again, so both
    // calls come after the loop.
    controller->RegisterController();
    controller->reInit();
}

void VorkoFModAudioManager::fireEvent(const sGuid& sender, const EventArguments& arguments) {
    const auto manager = BGMControlMgr::Instance();
    // One text that is too long drops the whole event, unlike in updateFmodController, where only
    // the command goes. Without a manager even an event for a single sender is dropped.
    if (!manager || std::ranges::any_of(arguments, isTooLong)) return;
    if (sender == sGuid{}) {
        manager->customEventHandler.FireEvent(arguments);
        return;
    }
    // A sender without an entry or a controller is passed over; its event does not go to the
    // others instead.
    const auto object = find(m_fmodControllerTable, sender);
    if (const auto controller = object ? object->component<BGMController_VORKO>() : nullptr)
        hold(controller)->customEventHandler.FireEvent(arguments);
}

// Loudness

void VorkoFModAudioManager::updateMuteState() {
    stage::SoundBus master;
    // The volume is kept while it is silenced. With 0.5 set, muting gives 0 and unmuting 0.5
    // again; if the app is also in the background, it stays 0 until both flags are off.
    if (stage::soundSystem().bus(masterBus, master) == stage::SoundResult::OK)
        master.setVolume(m_background || m_muteMode ? 0 : m_globalVolume);
}
// What is no number is left out here and below: it would silence all games to come.
void VorkoFModAudioManager::setAudioVolume(float volume) {
    if (!std::isfinite(volume)) return;
    m_globalVolume = volume;
    updateMuteState();
}
void VorkoFModAudioManager::setMuteMode(bool muted) {
    // The bus is touched only when the flag really changes; the new value is stored either way.
    if (std::exchange(m_muteMode, muted) != muted) updateMuteState();
}
void VorkoFModAudioManager::setBackground(bool background) {
    if (std::exchange(m_background, background) != background) updateMuteState();
}
// A phone that is woken runs the app again while its lock screen still lies over it.
void VorkoFModAudioManager::updateBackground() {
    const stage::App& app = stage::App::current();
    // Both hooks come here and ask for both states, so it does not matter whether focus or pause
    // is reported first.
    setBackground(app.paused() || !app.focused());
}

bool VorkoFModAudioManager::setAudioVcaVolume(const std::string& path, float volume) {
    if (!std::isfinite(volume)) return false;
    // Stored before the group is looked for. If its bank is not loaded yet, the answer is false,
    // but updateVcaVolume sets the volume after a later load.
    m_fmodVcaVolume[path] = volume;
    stage::SoundGroup group;
    return stage::soundSystem().group(path, group) == stage::SoundResult::OK &&
           group.setVolume(volume) == stage::SoundResult::OK;
}
void VorkoFModAudioManager::updateVcaVolume() {
    // The loop walks a copy, since setAudioVcaVolume writes to the member map during it.
    const auto volumes = m_fmodVcaVolume;
    for (const auto& [path, volume] : volumes) setAudioVcaVolume(path, volume);
}

void VorkoFModAudioManager::stopAllFmodAudioEvents() {
    stage::SoundBus master;
    if (stage::soundSystem().bus(masterBus, master) == stage::SoundResult::OK) master.stopAll(stage::SoundStop::atOnce);
}

void VorkoFModAudioManager::endGame() {
    // The manager ends first; the stop that follows then cuts whatever still sounds on the master
    // bus, without a fade.
    if (const auto manager = BGMControlMgr::Instance()) manager->endGame();
    stopAllFmodAudioEvents();
}

// Banks

int VorkoFModAudioManager::loadBankFromFile(const std::string& fileName) {
    return load(fileName, [&] { sceneSound().loadBank(fileName); });
}
int VorkoFModAudioManager::loadBankFromMemory(const std::string& bankName, stage::BytesView content) {
    return load(bankName, [&] { sceneSound().loadBank(bankName, content); });
}
int VorkoFModAudioManager::load(const std::string& name, const std::function<void()>& read) {
    // File and memory loads share this table, so a name known from one is not read again by the
    // other.
    if (const auto known = m_fmodResourceTable.find(name); known != m_fmodResourceTable.end())
        return known->second.platformId;
    // Has to be asked before the read, after which the bank would be there in any case.
    const bool isOurs = stage::soundSystem().hasBank(name);
    read();
    // The number is raised before use and never given back: loading A and B gives 1 and 2, and A
    // unloaded and loaded again gets 3.
    m_fmodResourceTable[name] = {++m_platformIdPool, isOurs};
    // Groups and the master bus may have come only with this bank, so the kept volumes are set
    // once more.
    updateVcaVolume();
    updateMuteState();
    return m_platformIdPool;
}
void VorkoFModAudioManager::unloadBank(const std::string& bankName) {
    // The name is forgotten in any case, but a bank that was there before the first load stays
    // loaded. An unknown name does nothing.
    const auto bank = m_fmodResourceTable.extract(bankName);
    if (bank && !bank.mapped().isOurs) sceneSound().unloadBank(bankName);
}

} // namespace audio
