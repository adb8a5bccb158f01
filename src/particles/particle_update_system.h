// Lets the older effects emit less the farther they are from the player's camera, and changes the materials of
// particles with their age.
#pragma once
#include "foundation/singleton.h"
#include "particles/particle_manager.h"
#include "stage/effects/particle_renderer.h"
#include <array>
#include <unordered_map>

namespace particles {

class ParticleUpdateSystem : public foundation::BehaviourSingleton<ParticleUpdateSystem> {
public:
    std::vector<stage::Ref<ParticleInfo>> Particles; // of all holders that have a child

    void onUpdate() override;
    void UpdateDistanceClip();
    // Of effects: those whose holder is active, and all.
    void ParticleCount(int& active, int& total) const;

    // A parameter of a particle material that follows the particles' lifetime. Objects that are no older effect get
    // none.
    static bool IsCustomVertexData(std::string_view parameter) {
        return parameter.find("_ParticleCustomVertexData") != parameter.npos;
    }
    void UpdateCustomDataFloatCurve(const Object& object, const std::string& material, const std::string& parameter,
                                    const stage::MinMaxCurve& curve);
    void UpdateCustomDataColorCurve(const Object& object, const std::string& material, const std::string& parameter,
                                    const stage::MinMaxGradient& gradient);
    void DeleteCustomData(const Object& object) { m_customDataParticles.erase(object); }
    static void EnableCustomData(const Object& object, bool on);

    // Eight numbers go to the shader for each particle of a material. The first slot of a parameter: a colour takes
    // four, all of one stream. -1 when there is no room.
    int RegisterCustomVertexData(const std::string& material, const std::string& parameter, bool isColor);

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

    int m_updateTimeCount = 0; // frames
    stage::Vector3 m_lastCameraPos;
    std::map<std::string, std::array<std::string, 8>> m_customVertexDataInfo; // by material
    std::unordered_map<Object, ParticleMaterialInfo> m_customDataParticles;
};

} // namespace particles
