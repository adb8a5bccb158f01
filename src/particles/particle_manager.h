// The older effects of games. A particle effect is a holder with one child, a copy of the template that its type names;
// only base effects are then set up value by value. Trails and lines are plain objects with their renderer.
#pragma once
#include "bindings/particles/classes.h"
#include "render_host/objects/rendering_object.h"
#include "stage/effects/particle_system.h"

namespace particles {

using render_host::Object;

// On each holder: what stands in it and how it emits.
class ParticleInfo : public stage::Component {
public:
    std::string PrefabName; // as the engine names it ...
    std::string pool;       // ... and where the child really came from
    int ParticleType = -1, TemplateType = -1;
    float RateOverTime = 1; // near the camera
    bool IgnoreDistanceClip = false;

    // A base effect emits less the farther it is from the player's camera.
    void UpdateDistanceClip() const;
    void onEnable() override { UpdateDistanceClip(); } // the camera has moved on while it was hidden
};

struct ParticleManager {
    static Object CreateParticle(const engine::cGameEntity& entity);
    static void UpdateParticle(const Object& holder, const engine::cGameEntity& entity, int updateMode);
    static void UpdateParticleState(const Object& holder, int state, float time);
    static void updateParticleTransform(const Object& holder, float scale, const stage::Vector3& size);
    static void particleEmit(const Object& holder, int count);

    // By hand; a holder without a child has nothing to change.
    static void particleActiveChange(const Object& holder, bool active);
    static void particlePlay(const Object& holder);
    static void particleStop(const Object& holder);
    static void particlePause(const Object& holder);
    static void ClearParticle(const Object& holder);
    static void SetDuration(const Object& holder, float seconds);
    // False when the path, as in "main.duration", leads nowhere. A text that does not fit is an error.
    static bool updatePropValue(stage::ParticleSystem& system, std::string_view path, const std::string& text);
    // Never quite black.
    static void setMaterialColor(const Object& object, const std::string& property, stage::Color color);
    static stage::Asset<stage::Material> createMaterial(const std::string& name);

    static Object CreateTrailEffectObject(const engine::cGameEntity& entity);
    static void UpdateTrailEffect(const Object& object, const engine::cGameEntity& entity);
    static Object CreateLineEffectObject(const engine::cGameEntity& entity);
    static void UpdateLineEffect(const Object& object, const engine::cGameEntity& entity);

    // The share that an effect emits, by its distance from the player's camera.
    static float calculcateWeight(const stage::ParticleSystem& system);
    static void setClipDistance(float distance);

    // A base effect's modules; -1 stands for all of them.
    static void UpdateBaseParticleProperty(stage::ParticleSystem& system, const engine::sBaseParticleComponent& from,
                                           int updateMode);

    static stage::MinMaxCurve FromsMinMaxCurve(float multiplier, int mode, float min, float max, int count,
                                               const float* times, const float* values);
    static std::array<stage::MinMaxCurve, 2> FromsMinMaxCurveVector2(const native::sMinMaxCurveVector2& axes);
    static stage::MinMaxAxes FromsMinMaxCurveVector3(const native::sMinMaxCurveVector3& axes);
    // From degrees to radians.
    static stage::MinMaxCurve ChangeDataToPIValue(stage::MinMaxCurve degrees);
};

} // namespace particles
