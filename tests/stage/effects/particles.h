/*
 * Gives tests a fixture that starts the effects on their app, and makes particle systems with a
 * fixed seed whose particles live for one second.
 */
#pragma once
#include "stage/effects/particle_renderer.h"
#include "stage/effects/start.h"
#include "support/app.h"

class ParticleTest : public AppTest {
protected:
    ParticleTest() { stage::startEffects(app); }

    static stage::Ref<stage::ParticleSystem> system(const stage::Ref<stage::SceneObject>& parent = {}) {
        const auto added = stage::newObject("particles", parent)->add<stage::ParticleSystem>();
        added->main.autoRandomSeed = false;
        added->main.startLifeTime = 1;
        return added;
    }
};
