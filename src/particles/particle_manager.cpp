/*
 * Creates, updates and recycles the older effects. CreateParticle takes a holder from its pool,
 * SpawnParticle puts a pooled child into it, and UpdateParticle reads the entity again, changing
 * the child where the effect is no longer the same. ParticleInfo on the holder links these steps:
 * it records what was spawned and is also the entry in ParticleUpdateSystem's list. So takeChild
 * must run before the child is replaced or the info destroyed. The clip distance is shared by the
 * whole application.
 */
#include "particles/particle_manager.h"
#include "bindings/convert.h"
#include "particles/particle_pool_manager.h"
#include "particles/particle_update_system.h"
#include "particles/presenters.h"
#include "render_host/materials/material_block_component.h"
#include "render_host/materials/particle_materials.h"
#include "render_host/objects/rendering_object.h"
#include "stage/core/json.h"
#include "stage/graphics/camera.h"
#include "stage/scene/resources.h"

namespace particles {
namespace {

using engine::convert;
using engine::eParticleType;
using render_host::MaterialBlockComponent;
using render_host::ParticleMaterials;
using stage::ParticleSystem;

constexpr const char* baseParticlePrefabName = "base_particle";
constexpr const char* placeholder = "error_particle"; // of all types without a template of their own

// The rate is the inverse of the threshold, as 0.001 is of 1000, so the two must change together;
// setClipDistance sets both.
struct Distance {
    float DistanceThreshold = 1000; // squared
    float DistanceThresholdRate = 0.001f;
};

// A null holder, a holder without a child and a child without a system all give null, so callers
// need only one test.
stage::Ref<ParticleSystem> systemIn(const Object& holder) {
    return holder && holder->childCount() ? holder->child(0)->component<ParticleSystem>() : nullptr;
}

Object copyOf(const std::string& name) {
    const auto pools = ParticlePoolManager::Instance();
    if (!pools->IsPoolExisted(name)) {
        const std::string path = "Prefabs/Particle/" + name;
        const auto prefab = stage::loadAsset<stage::Template>(path);
        // Throwing before CreatePool means that a missing template leaves no pool behind, and the
        // next request tries to load it again.
        if (!prefab) throw stage::NotFound("there is no template " + path);
        pools->CreatePool(name, prefab->root.get());
    }
    return pools->SpawnParticle(name);
}

void SpawnParticle(const Object& holder, const engine::cGameEntity& entity) {
    const auto component = entity._sBaseParticleComponent();
    const auto type = eParticleType(component.particleType());
    if (type < eParticleType::kParticleUnknown || type > eParticleType::kParticleCount)
        throw stage::ArgumentError(stage::format("there is no particle type {0}", int(type)));

    const auto transform = entity._sTransform();
    // The holder is placed before the early returns below, so an effect that gets no child still
    // stands where the entity does.
    holder->setLocalPosition(convert(transform.api_getWorldPosition()));
    holder->setLocalRotation(convert(transform.api_getWorldRotation()));
    const auto info = holder->component<ParticleInfo>();
    using enum eParticleType;
    // The two ends of the range pass the check above but spawn nothing.
    if (type == kParticleUnknown || type == kParticleCount) return;
    const bool isBase = type == kBaseParticleEffect;
    // Recorded even for a custom effect, which gets no child, because CheckParticle compares this
    // name later.
    info->PrefabName = isBase ? baseParticlePrefabName : component.prefabName().value_or("");
    if (type == kParticleCustom) return;

    info->pool = isBase ? baseParticlePrefabName : placeholder;
    const Object child = copyOf(info->pool);
    render_host::setLayerRecursive(child, holder->layer);
    child->setParent(holder, stage::Keep::localPlacement);
    // The copy may come from an earlier effect, so its scale, position and rotation are all set
    // anew.
    child->setLocalScale(convert(component._size()));
    child->setLocalPosition({});
    child->setLocalRotation({});
    holder->need<MaterialBlockComponent>()->areParticles = true;
    if (const auto system = child->component<ParticleSystem>()) system->clear();

    // Reached only when a child was spawned; a fresh ParticleInfo otherwise keeps its type of -1.
    info->ParticleType = int(type);
    info->TemplateType = component.template_();
    info->RateOverTime = type == kParticleFallen ? component._density() : float(component._emissionRate());
    info->IgnoreDistanceClip = component._ignoreDistanceClip();
    ParticleUpdateSystem::Instance()->Particles.push_back(info);
}

// Undoes the work of SpawnParticle but leaves the fields of ParticleInfo as they were. A caller
// that needs them blank must replace the component, as cBaseParticleObject::Recycle does.
void takeChild(const Object& holder) {
    const auto info = holder->component<ParticleInfo>();
    if (const auto updates = ParticleUpdateSystem::Instance()) std::erase(updates->Particles, info);
    if (ParticleMaterials::HasInstance()) ParticleMaterials::Instance()->DeleteCustomData(holder);
    if (const auto block = holder->component<MaterialBlockComponent>()) block->materialPropertyBlock.clear();
    // The pool name must still be the one the child was taken from, so this has to come before
    // SpawnParticle writes a new one.
    if (holder->childCount()) ParticlePoolManager::Instance()->Recycle(info->pool, holder->child(0));
}

bool spawnsNothing(eParticleType type) {
    using enum eParticleType;
    return type == kParticleUnknown || type == kParticleCustom || type == kParticleCount;
}

// The engine may have changed what the effect is.
void CheckParticle(const Object& holder, const engine::cGameEntity& entity) {
    const auto info = holder->component<ParticleInfo>();
    const auto component = entity._sBaseParticleComponent();
    const std::string name = component.prefabName().value_or("");
    const auto type = eParticleType(component.particleType());
    // A holder that should have a child but has none skips the comparison and is spawned again.
    if (holder->childCount() || spawnsNothing(type)) {
        const bool isBase = type == eParticleType::kBaseParticleEffect;
        // Base effects are recorded under the base template's name while the engine may send an
        // empty one. Without this case the names would differ below and the effect would be
        // respawned at every update.
        if (isBase && info->PrefabName == baseParticlePrefabName && name.empty()) return;
        if (info->TemplateType == component.template_() && info->PrefabName == name) return;
    }
    // Also takes the info off the update list; SpawnParticle adds it again, and it would otherwise
    // stand there twice.
    takeChild(holder);
    holder->name = entity.name().value_or("");
    SpawnParticle(holder, entity);
}

void SetLoop(const Object& holder, bool loop) {
    if (!holder->childCount()) return;
    for (const auto& system : holder->componentsBelow<ParticleSystem>()) {
        if (system->main.loop == loop) continue;
        system->main.loop = loop;
        // A system that had already run out needs play() to go on, while a paused one stays
        // paused.
        if (loop && !system->isPaused()) system->play();
    }
}

} // namespace

Object ParticleManager::CreateParticle(const engine::cGameEntity& entity) {
    const Object holder = ParticlePoolManager::Instance()->ParticleHolderPool->SpawnInstance();
    // Takes the holder out from under the pool's parent.
    holder->setParent({}, stage::Keep::localPlacement);
    holder->name = entity.name().value_or("");
    try {
        SpawnParticle(holder, entity);
        // SpawnParticle has already stored the type, so a base effect gets all its modules set in
        // this first update.
        UpdateParticle(holder, entity, -1);
    } catch (...) {
        // A failure in either step gives the holder, and a child if there is one, back to the
        // pools before the error goes on to the caller.
        cBaseParticleObject::Recycle(holder);
        throw;
    }
    return holder;
}

void cBaseParticleObject::Recycle(const Object& object) {
    const auto info = object->component<ParticleInfo>();
    const auto pools = ParticlePoolManager::Instance();
    // Without an info or a pool manager there is nowhere to return the object to, so it is
    // destroyed.
    if (!info || !pools) return stage::destroy(object);
    // Must precede the destruction of the info, from which it reads the pool's name and which it
    // removes from the update list.
    takeChild(object);
    stage::destroy(info); // the next effect knows nothing of this one
    object->add<ParticleInfo>();
    object->layer = 0;
    object->setParent(pools->ParticleHolderPool->parent, stage::Keep::localPlacement);
    pools->ParticleHolderPool->DespawnInstance(object);
}

void ParticleManager::UpdateParticle(const Object& holder, const engine::cGameEntity& entity, int updateMode) {
    const auto info = holder->component<ParticleInfo>();
    if (!info) return;
    const int type = info->ParticleType; // a new one counts from the next call on
    CheckParticle(holder, entity);
    const auto component = entity._sBaseParticleComponent();
    holder->setLocalScale(stage::Vector3::one * component._worldScale());
    // The two scales multiply: a world scale of 2 and a size of 1, 2, 1 show the child at 2, 4, 2.
    if (holder->childCount()) holder->child(0)->setLocalScale(convert(component._size()));
    const bool isParticleEnable = component.isActive();
    holder->setActive(isParticleEnable);
    info->IgnoreDistanceClip = component._ignoreDistanceClip();
    SetLoop(holder, component._loop());
    if (type != int(eParticleType::kBaseParticleEffect)) return;
    if (const auto system = systemIn(holder)) UpdateBaseParticleProperty(*system, component, updateMode);
    // Switching off and on sends an enabled holder through ParticleInfo::onEnable once more, so
    // the distance clip is applied to the values just set.
    holder->setActive(false);
    holder->setActive(isParticleEnable);
}

void ParticleManager::UpdateParticleState(const Object& holder, int state, float time) {
    // The engine's state is compared with these by number, from 0 for kPlay to 4 for kPlayAtTime,
    // so their order must not change. Other numbers do nothing.
    enum eParticleChangingState { kPlay, kStop, kPause, kResume, kPlayAtTime };
    const auto info = holder->component<ParticleInfo>();
    const auto system = systemIn(holder);
    if (!info || info->ParticleType != int(eParticleType::kBaseParticleEffect) || !system) return;
    if (state == kPlay || state == kResume || state == kPlayAtTime) {
        info->UpdateDistanceClip(); // it may have been brought from far away
        system->play();
    }
    if (state == kPlayAtTime) system->setTime(time);
    if (state == kStop) system->stop();
    if (state == kPause) system->pause();
}

void ParticleManager::updateParticleTransform(const Object& holder, float scale, const stage::Vector3& size) {
    if (!holder) return;
    // The split is that of UpdateParticle, with the uniform scale on the holder and the size on
    // the child.
    holder->setLocalScale(stage::Vector3::one * scale);
    if (const auto system = systemIn(holder)) system->object()->setLocalScale(size);
}

void ParticleManager::particleEmit(const Object& holder, int count) {
    if (const auto system = systemIn(holder)) system->emit(count);
}

void ParticleManager::particleActiveChange(const Object& holder, bool active) {
    holder->setActive(active);
    if (holder->childCount()) holder->child(0)->setActive(active);
}
void ParticleManager::particlePlay(const Object& holder) {
    if (const auto system = systemIn(holder)) system->play();
}
void ParticleManager::particleStop(const Object& holder) {
    if (const auto system = systemIn(holder)) system->stop();
}
void ParticleManager::particlePause(const Object& holder) {
    if (const auto system = systemIn(holder)) system->pause();
}
void ParticleManager::ClearParticle(const Object& holder) {
    if (const auto system = systemIn(holder)) system->clear();
}

void ParticleManager::SetDuration(const Object& holder, float seconds) {
    if (!holder->childCount()) return;
    for (const auto& system : holder->componentsBelow<ParticleSystem>()) {
        // Durations that differ by no more than 0.0001 count as equal, which spares a running
        // effect a restart.
        if (std::abs(system->main.duration - seconds) <= 0.0001f) continue;
        system->stop();
        system->main.duration = seconds;
        system->play();
    }
}

bool ParticleManager::updatePropValue(ParticleSystem& system, std::string_view path, const std::string& text) {
    const auto [type, at] = stage::find(stage::described(system), path, stage::Bases::ignored);
    if (!type) return false;
    // A text field takes the text as it stands. Anything else is lowered first and parsed as JSON,
    // so "True" is read as true.
    const bool isText = type->kind == stage::Type::Kind::text;
    (isText ? stage::Json(text) : stage::Json::parse(stage::toLower(text))).read(*type, at);
    return true;
}

void ParticleManager::setMaterialColor(const Object& object, const std::string& property, stage::Color color) {
    // Only a colour with all three channels below 0.01 is replaced, and its alpha is kept. 0,
    // 0.005, 0 becomes 0.01 in each channel, while 0, 0.02, 0 stays.
    if (std::max({color.r, color.g, color.b}) < 0.01f) color = {0.01f, 0.01f, 0.01f, color.a};
    const auto renderer = object->component<stage::Renderer>();
    if (const auto material = renderer ? renderer->ownMaterial() : nullptr) material->set(property, color);
}

stage::Asset<stage::Material> ParticleManager::createMaterial(const std::string& name) {
    return stage::loadAsset<stage::Material>("FX/Materials/" + name);
}

void ParticleManager::setClipDistance(float distance) {
    // A distance of 20 stores 400 and 0.0025, so that weights can be found without a square root.
    stage::ofApp<Distance>() = {distance * distance, 1 / (distance * distance)};
}

// Subtracts half the squared half-diagonal of the shape from the squared distance, so that large
// effects fade later. With a clip distance of 20, a scale of 4, 4, 4 and a camera 10 away this is
// 100 - 6 = 94; times 0.0025 it is 0.235, and 1 minus its square gives about 0.945.
float ParticleManager::calculcateWeight(const ParticleSystem& system) {
    const auto camera = stage::Camera::main();
    // Without a main camera the effect emits in full.
    if (!camera) return 1;
    const stage::Vector3 way = camera->object()->position() - system.object()->position();
    const stage::Vector3 half = system.shape.scale * 0.5f;
    const float squared = dot(way, way) - 0.5f * dot(half, half);
    const auto& [threshold, rate] = stage::ofApp<Distance>();
    if (squared > threshold) return 0;
    if (squared <= 0) return 1;
    // Reaches 0 exactly at the threshold, so there is no jump where the effect is cut off.
    return 1 - squared * rate * squared * rate;
}

} // namespace particles
