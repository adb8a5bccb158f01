/*
 * Feeds curves and gradients over lifetime to particle shaders in one of two ways, chosen by the
 * parameter's name. Custom vertex data goes into the particle system's two custom streams, where a
 * table for each material name says which of eight slots a parameter has. Everything else is
 * stored by object, and `onUpdate` evaluates it each frame and writes it to the object's property
 * block. Both ways pass over objects whose `MaterialBlockComponent` doesn't mark them as
 * particles.
 */
#include "render_host/materials/particle_materials.h"
#include "render_host/materials/material_block_component.h"
#include "stage/core/log.h"
#include "stage/effects/particle_renderer.h"

namespace render_host {

using stage::ParticleRenderer;
using stage::ParticleSystem;

namespace {

bool areParticles(const stage::SceneObject& object) {
    const auto block = object.component<MaterialBlockComponent>();
    return block && block->areParticles;
}

} // namespace

void ParticleMaterials::onUpdate() {
    // Entries of objects that are gone must go first, since the loop below dereferences each key.
    std::erase_if(m_customDataParticles, [](const auto& entry) { return !entry.first; });
    for (const auto& [object, info] : m_customDataParticles)
        if (object->active()) info.UpdateShader(*object);
}

// Creates the entry on first use. An object has curves for one material at a time: another
// material name empties both maps.
ParticleMaterials::ParticleMaterialInfo* ParticleMaterials::infoOf(const Object& object, const std::string& material) {
    if (!areParticles(*object)) return nullptr;
    ParticleMaterialInfo& info = m_customDataParticles[object];
    if (info.m_materialName != material) info = {material, {}, {}};
    return &info;
}

void ParticleMaterials::forget(const Object& object, const std::string& material, const std::string& parameter) {
    // Checked first because `infoOf` would otherwise create an entry just to erase from it.
    if (!m_customDataParticles.contains(object)) return;
    ParticleMaterialInfo& info = *infoOf(object, material);
    info.m_minMaxCurves.erase(parameter);
    info.m_minMaxGradients.erase(parameter);
}

void ParticleMaterials::ParticleMaterialInfo::UpdateShader(const stage::SceneObject& object) const {
    const auto system = object.componentBelow<ParticleSystem>();
    const auto renderer = object.componentBelow<ParticleRenderer>();
    const auto block = object.component<MaterialBlockComponent>();
    // An effect that isn't seen is skipped; its block keeps the values last written.
    if (!system || !renderer || !block || !renderer->seen()) return;
    const float lifetime = system->main.startLifeTime.at(0);
    // The effect's clock, wrapped at the lifetime, stands for the age of all its particles: at 7 s
    // with a lifetime of 2 s, the curves are read at 1 / 2 = 0.5.
    const float time = std::fmod(system->time(), lifetime) / lifetime;
    for (const auto& [name, curve] : m_minMaxCurves) block->materialPropertyBlock.set(name, curve.at(time));
    for (const auto& [name, gradient] : m_minMaxGradients) block->materialPropertyBlock.set(name, gradient.at(time));
    // The values reach the renderer only when the block is handed over again.
    renderer->setBlock(block->materialPropertyBlock);
}

void ParticleMaterials::EnableCustomData(const Object& object, bool on) {
    // Looks at the first child alone; without one, or without a particle system on it, nothing
    // happens.
    const auto system = object->childCount() ? object->child(0)->component<ParticleSystem>() : nullptr;
    if (system) system->customData.enabled = on;
}

// Slots belong to the material name, not to an object, and are not given back, so a parameter
// keeps its slot for every object with that material.
int ParticleMaterials::RegisterCustomVertexData(const std::string& material, const std::string& parameter,
                                                bool isColor) {
    auto& slots = m_customVertexDataInfo[material];
    if (const auto found = std::ranges::find(slots, parameter); found != slots.end()) return int(found - slots.begin());
    const int size = isColor ? 4 : 1;
    // Colours try only 0 and 4, so that they never straddle two streams. A number A, a colour B
    // and a number C, registered in this order, get 0, 4 and 1; a second colour then gets -1.
    for (int first = 0; first < int(slots.size()); first += size) {
        const std::span range(&slots[first], size);
        if (!std::ranges::all_of(range, &std::string::empty)) continue;
        // A colour's name fills all four of its slots, which keeps numbers out of its stream; the
        // search above still finds the first.
        std::ranges::fill(range, parameter);
        return first;
    }
    return -1;
}

stage::ParticleCustomStream* ParticleMaterials::streamFor(const Object& object, const std::string& material,
                                                          const std::string& parameter, bool isColor, int& component) {
    const auto system = object->componentBelow<ParticleSystem>(true);
    if (!system || !areParticles(*object)) return nullptr;
    system->customData.enabled = true;
    const int slot = RegisterCustomVertexData(material, parameter, isColor);
    if (slot < 0) stage::logError("{0}: has too many custom data!", material);
    std::vector<std::int32_t> streams{0, 1, 2, 3, 34, 4}; // position, normal, tangent, colour, custom data, uv
    // Numbers take the lowest free slot and colours start at 0 or 4, so slot 4 is taken whenever
    // anything lies in the second stream. The extra entry goes in just before the last one.
    if (!m_customVertexDataInfo[material][4].empty()) streams.insert(streams.end() - 1, 38);
    if (const auto renderer = object->componentBelow<ParticleRenderer>(true)) renderer->activeVertexStreams = streams;
    // Slot 5, for example, is component 1 of `customData2`. For slot -1 the component is of no
    // use, but then the caller gets no stream.
    component = slot % 4;
    return slot < 0 ? nullptr : slot < 4 ? &system->customData.customData1 : &system->customData.customData2;
}

void ParticleMaterials::UpdateCustomDataFloatCurve(const Object& object, const std::string& material,
                                                   const std::string& parameter, const stage::MinMaxCurve& curve) {
    if (!IsCustomVertexData(parameter)) {
        if (const auto info = infoOf(object, material)) info->m_minMaxCurves[parameter] = curve;
        return;
    }
    int component = 0;
    if (const auto stream = streamFor(object, material, parameter, false, component)) {
        // A stream has a single mode. Numbers and colours of one material don't meet in it,
        // because a colour reserves all four slots.
        stream->mode = stage::ParticleCustomStream::Mode::vector;
        stream->curves[component] = curve;
    }
}

void ParticleMaterials::UpdateCustomDataColorCurve(const Object& object, const std::string& material,
                                                   const std::string& parameter,
                                                   const stage::MinMaxGradient& gradient) {
    if (!IsCustomVertexData(parameter)) {
        if (const auto info = infoOf(object, material)) info->m_minMaxGradients[parameter] = gradient;
        return;
    }
    int component = 0;
    // `component` goes unused here: a colour begins at the first component and fills the stream.
    if (const auto stream = streamFor(object, material, parameter, true, component)) {
        stream->mode = stage::ParticleCustomStream::Mode::color;
        stream->color = gradient;
    }
}

} // namespace render_host
