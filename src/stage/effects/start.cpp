/*
 * Steps the effects with one shared time delta. Trails come last because they read their object's
 * position, which should by then be that of this frame.
 */
#include "stage/effects/start.h"
#include "stage/effects/animator.h"
#include "stage/effects/particle_system.h"
#include "stage/effects/strip_renderers.h"
#include "stage/effects/timeline.h"
#include "stage/effects/video_player.h"
#include "stage/scene/app.h"

namespace stage {

void startEffects(App& app) {
    app.at(Moment::effects, [] {
        const float seconds = platform().clock.delta;
        Animator::stepAll(seconds);
        TimelineDirector::stepAll(seconds);
        VideoPlayer::stepAll(seconds);
        ParticleSystem::stepAll(seconds);
        TrailRenderer::stepAll(seconds);
    });
}

} // namespace stage
