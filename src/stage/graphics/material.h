// A shader with its values, switches and place in the order of drawing. Without a shader it draws nothing. What the
// shader lacks can be set all the same, and does nothing.
#pragma once
#include "stage/graphics/shader.h"

namespace stage {

struct MaterialValues;

// Materials up to this queue are opaque and drawn front to back, those above it back to front.
inline constexpr int lastOpaqueQueue = 2500;

class Material : public SharedAsset, public PropertyBlock {
public:
    std::string name;

    explicit Material(Asset<Shader> shader = {}) : m_shader(std::move(shader)) {}
    Asset<Material> copy() const;
    void copyValues(const Material& from);

    const Asset<Shader>& shader() const { return m_shader; }
    void setShader(const Asset<Shader>& shader);
    // Whether the shader has it.
    bool has(PropertyId id) const { return m_shader && m_shader->property(id); }

    // See `lastOpaqueQueue`. 0 takes the shader's.
    int queue() const { return m_queue > 0 ? m_queue : m_shader ? m_shader->queue : 2000; }
    void setQueue(int queue);

    void setKeyword(std::string_view keyword, bool on);
    bool keyword(std::string_view keyword) const;
    const std::vector<std::string>& keywords() const { return m_keywords; }
    void setKeywords(const std::vector<std::string>& keywords);

    void setTag(std::string_view name, std::string_view value);
    // The shader's where the material has none, else "".
    std::string_view tag(std::string_view name) const;

    int passCount() const { return m_shader ? int(m_shader->passes.size()) : 0; }
    int pass(std::string_view name) const { return m_shader ? m_shader->pass(name) : -1; }
    void setPassOn(std::string_view name, bool on);
    bool passOn(std::string_view name) const;

    // Of a texture: how often it repeats, and where it starts.
    Vector2 textureScale(PropertyId texture) const;
    Vector2 textureOffset(PropertyId texture) const;
    void setTextureScale(PropertyId texture, Vector2 scale);
    void setTextureOffset(PropertyId texture, Vector2 offset);

protected:
    std::span<const Vector4> slots(PropertyId id) const override;

private:
    friend struct MaterialValues;

    Asset<Shader> m_shader;
    int m_queue = 0;
    std::vector<std::string> m_keywords; // in order
    std::vector<std::pair<std::string, std::string>> m_tags;
    std::vector<std::string> m_passesOff;
    mutable std::shared_ptr<MaterialValues> m_values;
};

} // namespace stage
