// The effects that a game wants on the finished picture, as far as the device can afford them.
#pragma once
#include "bridge/wrapper.h"
#include "foundation/singleton.h"
#include "quality/morwent_benchmark.h"
#include "stage/graphics/post_volume.h"
#include <optional>

namespace graphics {

class PostProcessingManager : public foundation::BehaviourSingleton<PostProcessingManager> {
public:
    using Type = engine::ePostProcessingType;

    void UpdatePostProcessingData(const engine::sPostProcessingData& data);
    // The device's quality or the switch below has changed: what the game wants is as before.
    static void ApplyAgain();

    // As many effects as on a device of the level `High`, whatever the device.
    static bool& forcePostProcessEnable();

    // Bits of the effects that a device of this level may show.
    static int qualityEnable(quality::QualityLevel level);
    // At most one below the device's level.
    static int GetAoQuality(int requested);

    stage::Ref<stage::PostVolume> globalVolume; // made with the first update

private:
    void CreateGlobalVolume();
    // Writes the values of an effect that is on, and switches off one that was on before.
    template <class... Settings> void update(Type type, auto write);

    void updateColors(const engine::sPostProcessingData& data);

    std::optional<engine::sPostProcessingData> m_wanted; // none until the first update
    int currentPostEnable = 0, needDisenble = 0; // bits of effects
};

} // namespace graphics
