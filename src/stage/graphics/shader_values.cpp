/*
 * Builds the values a material is drawn with in three layers: the shader's declared defaults, the
 * global properties, then the material's own. ShaderSource::standard caches the first two layers,
 * MaterialValues::of the whole. Each compares version numbers to see whether its cache is stale,
 * and raises its own version when it stores new values.
 */
#include "stage/graphics/internal/shader_source.h"
#include "stage/graphics/shader_globals.h"
#include <algorithm>
#include <cstring>

namespace stage {

void overlay(const Shader& shader, const PropertyBlock& block, std::vector<Vector4>& uniforms,
             std::vector<Vector4>& instance) {
    for (const ShaderProperty& property : shader.properties) {
        const auto [slots, color] = block.own(property.id);
        if (slots.empty() || property.standard.empty()) continue;
        // Properties the block has no slots for were skipped above, so they keep what an earlier
        // layer wrote.
        Vector4* to = (property.perInstance ? instance : uniforms).data() + property.slot;
        // With 4 vectors declared, a block holding 6 gives its first 4, and one holding 2 leaves
        // the last 2 as they were.
        std::copy_n(slots.begin(), std::min(slots.size(), property.standard.size()), to);
        if (color && property.kind == PropertyKind::color) {
            const Color linear = toLinear(Color{to->x, to->y, to->z, to->w});
            *to = {linear.r, linear.g, linear.b, linear.a};
        }
    }
}

const ShaderValues& ShaderSource::standard(const Shader& shader) {
    const PropertyBlock& globals = globalProperties();
    if (m_globalVersion == globals.version()) return m_standard;
    m_globalVersion = globals.version();

    PropertyBlock declared;
    for (const auto& [id, kind, standard, texture, sampler, perInstance, slot] : shader.properties)
        if (kind == PropertyKind::color)
            declared.set(id, Color{standard[0].x, standard[0].y, standard[0].z, standard[0].w});
        else if (!standard.empty())
            declared.set(id, std::span<const Vector4>(standard));
    ShaderValues now{std::vector<Vector4>(shader.uniformSlots), std::vector<Vector4>(shader.instanceSlots)};
    overlay(shader, declared, now.uniforms, now.instance);
    overlay(shader, globals, now.uniforms, now.instance);

    // Globals change all the time, those that this shader reads hardly ever.
    const auto same = [](const std::vector<Vector4>& a, const std::vector<Vector4>& b) {
        return a.size() == b.size() && (a.empty() || !std::memcmp(a.data(), b.data(), a.size() * sizeof a[0]));
    };
    // Equal bytes keep the old version, so a change of globals this shader does not read makes no
    // material rebuild. Version 0 means nothing was built yet.
    if (m_standard.version && same(now.uniforms, m_standard.uniforms) && same(now.instance, m_standard.instance))
        return m_standard;
    now.version = m_standard.version + 1;
    m_standard = std::move(now);
    return m_standard;
}

const MaterialValues& MaterialValues::of(const Material& material) {
    const Shader& shader = *material.shader();
    const ShaderValues& standard = shader.source->standard(shader);
    if (!material.m_values) material.m_values = std::make_shared<MaterialValues>();
    MaterialValues& self = *material.m_values;
    // Version 0 marks values never filled, whatever the other two numbers say.
    if (self.version && self.materialVersion == material.version() && self.standardVersion == standard.version)
        return self;
    self.uniforms = standard.uniforms;
    self.instance = standard.instance;
    overlay(shader, material, self.uniforms, self.instance);
    self.materialVersion = material.version();
    self.standardVersion = standard.version;
    ++self.version;
    return self;
}

} // namespace stage
