// Plays one event where its object is, when something happens to the object or when it is told to.
#pragma once
#include "audio/controller/command_scope.h"
#include "stage/sound/sound_components.h"

namespace audio {

class LiteEmitter : public stage::SoundEventHandler, public SoundScript {
public:
    struct ParamRef {
        std::string Name;
        float Value = 0;
        DESCRIBE(ParamRef, Name, Value)
    };

    std::string Event, Event1P; // the second is heard by the player whose object it is
    bool Play1P = false;
    stage::EmitterGameEvent PlayEvent = stage::EmitterGameEvent::None, StopEvent = stage::EmitterGameEvent::None;
    bool TriggerOnce = false; // in its life
    std::vector<ParamRef> Params;

    void Play();
    void Stop(); // fades out
    void Pause() { m_instance.setPaused(true); }
    bool IsPlaying() const;
    bool IsActive() const { return m_isActive; } // from playing to stopping, however long the event is
    // While it is active, also for its next sounds.
    void SetParameter(const std::string& name, float value);
    void SetParameter(int id, float value); // by the number that the event gives it
    const stage::SoundEvent& EventDescription() const { return m_event; }
    const stage::SoundInstance& EventInstance() const { return m_instance; }

    void HandleGameEvent(stage::EmitterGameEvent event) override;
    void onDisable() override; // it sounds on, but stays where it is
    void onDestroy() override;

private:
    void PlayInstance();

    stage::SoundEvent m_event;
    stage::SoundInstance m_instance;
    std::vector<ParamRef> m_cachedParams;
    bool m_hasTriggered = false, m_isActive = false;

    DESCRIBE(LiteEmitter, base(SoundEventHandler), Event, Event1P, Play1P, PlayEvent, StopEvent, TriggerOnce, Params,
             operation(Play), operation(Stop), operation(Pause))
};

class LiteEmitter_VORKO : public LiteEmitter {};

} // namespace audio
