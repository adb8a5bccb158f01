/*
 * Turns a game event or a direct call into one playing sound. Play picks the event and keeps the
 * description it looked up while its path still fits, then PlayInstance sets the parameters before
 * the start, so that the sound begins with them. A one-shot is let go before the next one starts,
 * so two may overlap, while any other sound is started again on the same instance.
 */
#include "audio/emitters/lite_emitter.h"
#include "audio/fmod_interface.h"
#include "stage/scene/app.h"

namespace audio {

void LiteEmitter::Play() {
    if ((TriggerOnce && m_hasTriggered) || Event.empty()) return;
    m_cachedParams.clear();
    const std::string& wanted = Play1P ? Event1P : Event;
    std::string path;
    if (m_event.path(path) != SoundResult::OK || path != wanted) {
        FmodInterface::StopByInstnace(std::exchange(m_instance, {}));
        m_event = {};
        stage::soundSystem().event(wanted, m_event);
    }
    m_isActive = true;
    PlayInstance();
}

void LiteEmitter::PlayInstance() {
    m_instance.setPaused(false);
    if (FmodInterface::IsOneShot(m_instance)) std::exchange(m_instance, {}).release(); // it ends by itself
    if (!m_instance) m_event.createInstance(m_instance);
    if (FmodInterface::Is3D(m_instance)) stage::sceneSound().attach(m_instance, object());
    for (const auto* const list : {&Params, &m_cachedParams})
        for (const auto& [name, value] : *list) m_instance.setParameter(name, value);
    m_instance.start();
    m_hasTriggered = true;
}

void LiteEmitter::Stop() {
    m_isActive = false;
    m_cachedParams.clear();
    FmodInterface::StopByInstnace(std::exchange(m_instance, {}));
}

bool LiteEmitter::IsPlaying() const { return FmodInterface::IsPlaying(m_instance); }

void LiteEmitter::SetParameter(const std::string& name, float value) {
    if (stage::soundSystem().stopsBeyondFar && m_isActive) {
        // One entry for each name: setting 1 and then 2 leaves only the 2.
        const auto known = std::ranges::find(m_cachedParams, name, &ParamRef::Name);
        (known == m_cachedParams.end() ? m_cachedParams.emplace_back(name) : *known).Value = value;
    }
    m_instance.setParameter(name, value);
}

void LiteEmitter::SetParameter(int id, float value) {
    // Goes through the overload by name, so that the value is cached there too.
    if (stage::SoundParameter parameter; m_event.parameter(id, parameter) == SoundResult::OK)
        SetParameter(parameter.name, value);
}

void LiteEmitter::HandleGameEvent(stage::EmitterGameEvent event) {
    // None is what PlayEvent and StopEvent hold when unset, so without this line it would match
    // both.
    if (event == stage::EmitterGameEvent::None) return;
    if (event == PlayEvent) Play();
    if (event == StopEvent) Stop();
}

void LiteEmitter::onDisable() {
    SoundEventHandler::onDisable();
    stage::sceneSound().detach(m_instance);
}
void LiteEmitter::onDestroy() {
    SoundEventHandler::onDestroy();
    if (!stage::App::closing()) Stop();
}

} // namespace audio
