/*
 * Answers where a closest-object of a group is to stand, and has locators join and leave their
 * groups. A locator joins through the manager when enabled and leaves when disabled, with a flag
 * pairing the two. placeOf() only reads points already stored in the group; nearestTo() gives the
 * point of a single locator.
 */
#include "audio/controller/sound_emitter_group.h"
#include "audio/controller/bgm_control_mgr.h"
#include "audio/controller/bgm_controller.h"
#include <limits>

namespace audio {

const SoundEmitterGroup::Level* SoundEmitterGroup::end(bool highest) const {
    const Level* found = nullptr;
    // The map is sorted by priority, so the first level in use is the lowest and the last one the
    // highest. With levels -1, 0 and 5, where 0 has no locators, the answers are -1 and 5.
    for (const auto& [priority, level] : levels)
        if (!level.locators.empty() && (highest || !found)) found = &level;
    return found;
}

std::optional<stage::Vector3> SoundEmitterGroup::placeOf(const ClosetType& type) const {
    const auto nearestOf = [](const Level* level) { return level ? level->nearest : std::nullopt; };
    switch (type.type) {
    case ClosetGameObjectType::Closet:
        return ClosetLocation;
    case ClosetGameObjectType::HighestPriority:
        return nearestOf(end(true));
    case ClosetGameObjectType::LowestPriortiy:
        return nearestOf(end(false));
    case ClosetGameObjectType::UsePriority: {
        // The number has to match exactly; no neighbouring level stands in.
        const auto level = levels.find(type.priority);
        return level == levels.end() ? std::nullopt : level->second.nearest;
    }
    case ClosetGameObjectType::Null:
        return stage::Vector3();
    }
    return {};
}

const stage::Ref<stage::Collider>& BGMSoundGroupLocator::GetCollider() {
    // Searched for again at each call until one is found, then kept.
    if (!bindCollider) bindCollider = object()->component<stage::Collider>();
    return bindCollider;
}
stage::Vector3 BGMSoundGroupLocator::nearestTo(const stage::Vector3& place) {
    // GetCollider() has to come first, as it fills the bindCollider used behind it.
    return useCollider && GetCollider() ? bindCollider->nearest(place) : object()->position();
}

void BGMSoundGroupLocator::onEnable() {
    // A locator that is to use a collider but has none joins no group.
    if (useCollider && !GetCollider()) return;
    // Done once only, or each enabling would lengthen the tag: "brook" on object 12 becomes
    // "brook_12", not later "brook_12_12".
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
    // The locator's own ratio counts only for the types other than Default.
    const float ratio = locateType == LocateType::Default ? 1 : LocatorLerpRatio;
    setted = true;
    manager->joinGroup(this, ratio);
}

void BGMSoundGroupLocator::onDisable() {
    const auto manager = BGMControlMgr::Instance();
    // Leaves only after a join, and clears the flag even when the manager is gone.
    if (std::exchange(setted, false) && manager) manager->leaveGroup(this);
}

} // namespace audio
