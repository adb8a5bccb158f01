// Changes the materials of particles with their age: by a value for all particles of an effect, or by numbers that each
// particle takes to the shader.
#pragma once
#include "foundation/singleton.h"
#include "render_host/objects/rendering_object.h"
#include "stage/effects/particle_system.h"
#include <array>

namespace render_host {

class ParticleMaterials : public foundation::BehaviourSingleton<ParticleMaterials> {
public:
    // A parameter of a particle material that follows the particles' lifetime. Objects get none unless their
    // `MaterialBlockComponent` says that they are particles.
    static bool IsCustomVertexData(std::string_view parameter) {
        return parameter.find("_ParticleCustomVertexData") != parameter.npos;
    }
    void UpdateCustomDataFloatCurve(const Object& object, const std::string& material, const std::string& parameter,
                                    const stage::MinMaxCurve& curve);
    void UpdateCustomDataColorCurve(const Object& object, const std::string& material, const std::string& parameter,
                                    const stage::MinMaxGradient& gradient);
    // Before a parameter is written again: it may no longer change with age.
    void forget(const Object& object, const std::string& material, const std::string& parameter);
    void DeleteCustomData(const Object& object) { m_customDataParticles.erase(object); }
    static void EnableCustomData(const Object& object, bool on);

    // Eight numbers go to the shader for each particle of a material. The first slot of a parameter: a colour takes
    // four, all of one stream. -1 when there is no room.
    int RegisterCustomVertexData(const std::string& material, const std::string& parameter, bool isColor);

    void onUpdate() override;

private:
    struct ParticleMaterialInfo {
        std::string m_materialName;
        std::map<std::string, stage::MinMaxCurve> m_minMaxCurves;
        std::map<std::string, stage::MinMaxGradient> m_minMaxGradients;
        void UpdateShader(const stage::SceneObject& object) const;
    };
    ParticleMaterialInfo* infoOf(const Object& object, const std::string& material);
    // The stream and the component in it; none when there is no room.
    stage::ParticleCustomStream* streamFor(const Object& object, const std::string& material,
                                           const std::string& parameter, bool isColor, int& component);

    std::map<std::string, std::array<std::string, 8>> m_customVertexDataInfo; // by material
    std::unordered_map<Object, ParticleMaterialInfo> m_customDataParticles;
};

} // namespace render_host
