// Which pass of a shader draws groups at a stage of the frame.
#pragma once
#include "foundation/singleton.h"
#include <map>
#include <string>

namespace graphics {

class VorkoInstancingConfig : public foundation::Singleton<VorkoInstancingConfig> {
public:
    using Passes = std::map<std::string, int, std::less<>>;

    int GetShaderTagPass(const std::string& shader, std::string_view tag) const {
        const auto own = m_shaderTagPasses.find(shader);
        const Passes& passes = own == m_shaderTagPasses.end() ? m_defaultShaderTags : own->second;
        const auto pass = passes.find(tag);
        return pass == passes.end() ? 0 : pass->second;
    }

    std::map<std::string, Passes> m_shaderTagPasses; // of shaders with an order of their own

private:
    const Passes m_defaultShaderTags{
        {"UniversalForward", 0}, {"ShadowCaster", 1}, {"ForwardPrePass", 2}, {"TBDRGBuffer", 3}};
};

} // namespace graphics
