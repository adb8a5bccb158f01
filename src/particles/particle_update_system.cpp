#include "particles/particle_update_system.h"
#include "render_host/materials/material_block_component.h"
#include "stage/core/log.h"
#include "stage/graphics/camera.h"

namespace particles {

using stage::ParticleRenderer;
using stage::ParticleSystem;

void ParticleInfo::UpdateDistanceClip() const {
    if (ParticleType != int(engine::eParticleType::kBaseParticleEffect) || IgnoreDistanceClip ||
        !object()->activeSelf() || !object()->childCount())
        return;
    const auto system = object()->child(0)->component<ParticleSystem>();
    if (system && system->object()->activeSelf())
        system->emission.rateOverTime = ParticleManager::calculcateWeight(*system) * RateOverTime;
}

void ParticleUpdateSystem::onUpdate() {
    if (const auto camera = stage::Camera::main()) {
        const stage::Vector3 way = camera->object()->position() - m_lastCameraPos;
        if (dot(way, way) > 10 && m_updateTimeCount <= 0) UpdateDistanceClip();
        --m_updateTimeCount;
    }
    std::erase_if(m_customDataParticles, [](const auto& entry) { return !entry.first; });
    for (const auto& [object, info] : m_customDataParticles)
        if (object->active()) info.UpdateShader(*object);
}

void ParticleUpdateSystem::UpdateDistanceClip() {
    const auto camera = stage::Camera::main();
    if (!camera) return;
    m_updateTimeCount = 10;
    m_lastCameraPos = camera->object()->position();
    std::erase_if(Particles, [](const auto& info) { return !info || !info->object()->childCount(); });
    for (const auto& info : Particles) info->UpdateDistanceClip();
}

void ParticleUpdateSystem::ParticleCount(int& active, int& total) const {
    total = int(Particles.size());
    active =
        int(std::ranges::count_if(Particles, [](const auto& info) { return info && info->object()->activeSelf(); }));
}

// ---- Materials that change with age

ParticleUpdateSystem::ParticleMaterialInfo* ParticleUpdateSystem::infoOf(const Object& object,
                                                                         const std::string& material) {
    if (!object->componentBelow<ParticleInfo>(true)) return nullptr;
    ParticleMaterialInfo& info = m_customDataParticles[object];
    if (info.m_materialName != material) info = {material, {}, {}};
    return &info;
}

void ParticleUpdateSystem::ParticleMaterialInfo::UpdateShader(const stage::SceneObject& object) const {
    const auto system = object.componentBelow<ParticleSystem>();
    const auto renderer = object.componentBelow<ParticleRenderer>();
    const auto block = object.component<render_host::MaterialBlockComponent>();
    if (!system || !renderer || !block || !renderer->seen()) return;
    const float lifetime = system->main.startLifeTime.at(0);
    const float time = std::fmod(system->time(), lifetime) / lifetime;
    for (const auto& [name, curve] : m_minMaxCurves) block->materialPropertyBlock.set(name, curve.at(time));
    for (const auto& [name, gradient] : m_minMaxGradients) block->materialPropertyBlock.set(name, gradient.at(time));
    renderer->setBlock(block->materialPropertyBlock);
}

void ParticleUpdateSystem::EnableCustomData(const Object& object, bool on) {
    const auto system = object->childCount() ? object->child(0)->component<ParticleSystem>() : nullptr;
    if (system) system->customData.enabled = on;
}

int ParticleUpdateSystem::RegisterCustomVertexData(const std::string& material, const std::string& parameter,
                                                   bool isColor) {
    auto& slots = m_customVertexDataInfo[material];
    if (const auto found = std::ranges::find(slots, parameter); found != slots.end()) return int(found - slots.begin());
    const int size = isColor ? 4 : 1;
    for (int first = 0; first < int(slots.size()); first += size) {
        const std::span range(&slots[first], size);
        if (!std::ranges::all_of(range, &std::string::empty)) continue;
        std::ranges::fill(range, parameter);
        return first;
    }
    return -1;
}

stage::ParticleCustomStream* ParticleUpdateSystem::streamFor(const Object& object, const std::string& material,
                                                             const std::string& parameter, bool isColor,
                                                             int& component) {
    const auto system = object->componentBelow<ParticleSystem>(true);
    if (!system || !object->componentBelow<ParticleInfo>(true)) return nullptr;
    system->customData.enabled = true;
    const int slot = RegisterCustomVertexData(material, parameter, isColor);
    if (slot < 0) stage::logError("{0}: has too many custom data!", material);
    std::vector<std::int32_t> streams{0, 1, 2, 3, 34, 4}; // position, normal, tangent, colour, custom data, uv
    if (!m_customVertexDataInfo[material][4].empty()) streams.insert(streams.end() - 1, 38);
    if (const auto renderer = object->componentBelow<ParticleRenderer>(true)) renderer->activeVertexStreams = streams;
    component = slot % 4;
    return slot < 0 ? nullptr : slot < 4 ? &system->customData.customData1 : &system->customData.customData2;
}

void ParticleUpdateSystem::UpdateCustomDataFloatCurve(const Object& object, const std::string& material,
                                                      const std::string& parameter, const stage::MinMaxCurve& curve) {
    if (!IsCustomVertexData(parameter)) {
        if (const auto info = infoOf(object, material)) info->m_minMaxCurves[parameter] = curve;
        return;
    }
    int component = 0;
    if (const auto stream = streamFor(object, material, parameter, false, component)) {
        stream->mode = stage::ParticleCustomStream::Mode::vector;
        stream->curves[component] = curve;
    }
}

void ParticleUpdateSystem::UpdateCustomDataColorCurve(const Object& object, const std::string& material,
                                                      const std::string& parameter,
                                                      const stage::MinMaxGradient& gradient) {
    if (!IsCustomVertexData(parameter)) {
        if (const auto info = infoOf(object, material)) info->m_minMaxGradients[parameter] = gradient;
        return;
    }
    int component = 0;
    if (const auto stream = streamFor(object, material, parameter, true, component)) {
        stream->mode = stage::ParticleCustomStream::Mode::color;
        stream->color = gradient;
    }
}

} // namespace particles
