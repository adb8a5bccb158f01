#include "audio/controller/sound_emitter_group.h"
#include "audio/controller/bgm_control_mgr.h"
#include "audio/controller/bgm_controller.h"
#include <limits>

namespace audio {

int SoundEmitterGroup::locatorCount() const {
    int count = 0;
    for (const auto& [priority, level] : levels) count += level.used;
    return count;
}
const SoundEmitterGroup::Level* SoundEmitterGroup::end(bool highest) const {
    const Level* found = nullptr;
    for (const auto& [priority, level] : levels)
        if (level.used > 0 && (highest || !found)) found = &level;
    return found;
}

const stage::Ref<stage::Collider>& BGMSoundGroupLocator::GetCollider() {
    if (!bindCollider) bindCollider = object()->component<stage::Collider>();
    return bindCollider;
}
stage::Vector3 BGMSoundGroupLocator::nearestTo(const stage::Vector3& place) {
    return useCollider && GetCollider() ? bindCollider->nearest(place) : object()->position();
}

void BGMSoundGroupLocator::onEnable() {
    if (useCollider && !GetCollider()) return;
    if (locateType == LocateType::Self && !initialized) {
        initialized = true;
        const std::string former = Tag;
        Tag += stage::format("_{0}", object()->id());
        if (bgmController) {
            constexpr std::int32_t lowest = std::numeric_limits<std::int32_t>::min();
            const auto record = std::make_shared<CmdData>(PrepareCmdData(ParamValueKey::SetObject, Tag));
            bgmController->SetLocalKey("local.SelfLocatorTag", record);
            bgmController->SetLocalKey("local.SetObject", Tag);
            bgmController->SetLocalKey("local.ClosetGOTag", Tag);
            bgmController->SetLocalKey("local.ClosetType", std::int32_t(ClosetGameObjectType::Closet));
            bgmController->SetLocalKey("local.ClosetPriority", lowest);
            bgmController->SetLocalKey("local.PrefabKey", former);
        }
    }
    const auto manager = BGMControlMgr::Instance();
    if (Tag.empty() || !manager) return;
    const float ratio = locateType == LocateType::Default ? 1 : LocatorLerpRatio;
    manager->joinGroup(Tag, priority, ratio).locators.push_back(this);
    setted = true;
}

void BGMSoundGroupLocator::onDisable() {
    const auto manager = BGMControlMgr::Instance();
    if (!std::exchange(setted, false) || !manager) return;
    std::erase(manager->leaveGroup(Tag, priority).locators, stage::Ref(this));
}

} // namespace audio
