/*
 * Lays a material's own values, tags and queue over those of its shader: what the material lacks
 * is looked up there. Keywords and the passes that are off are sorted lists without duplicates,
 * kept so by `setMember`, because the lookups search them by halves. Changes of shader or keywords
 * call `changed()`, and only if something differs.
 */
#include "stage/graphics/material.h"
#include <algorithm>

namespace stage {
namespace {

// For `_MainTex` this is `_MainTex_ST`.
PropertyId placementOf(PropertyId texture) { return {std::string(texture.name()) + "_ST"}; }
// Scale and offset.
Vector4 placement(const Material& material, PropertyId texture) {
    const auto slots = material.vectors(placementOf(texture));
    // Once across and unmoved, when neither the material nor its shader has the vector.
    return slots.empty() ? Vector4{1, 1, 0, 0} : slots[0];
}

template <class List> auto findName(List& list, std::string_view name) {
    return std::find_if(list.begin(), list.end(), [name](const auto& entry) { return entry.first == name; });
}

// Whether that changed anything.
bool setMember(std::vector<std::string>& set, std::string_view name, bool in) {
    // The first entry not less than the name: either the name itself or the place where it keeps
    // the list sorted.
    const auto place = std::lower_bound(set.begin(), set.end(), name);
    const bool there = place != set.end() && *place == name;
    if (in && !there) set.emplace(place, name);
    if (!in && there) set.erase(place);
    return in != there;
}

} // namespace

// `copyValues` brings only the values and keywords, so the rest is copied one by one.
Asset<Material> Material::copy() const {
    auto twin = makeAsset<Material>(m_shader);
    twin->name = name;
    twin->copyValues(*this);
    twin->m_queue = m_queue;
    twin->m_tags = m_tags;
    twin->m_passesOff = m_passesOff;
    return twin;
}

void Material::copyValues(const Material& from) {
    // Assigns the base part alone; name, shader, queue and tags stay.
    static_cast<PropertyBlock&>(*this) = from;
    m_keywords = from.m_keywords;
}

void Material::setShader(const Asset<Shader>& shader) {
    if (shader == m_shader) return;
    m_shader = shader;
    changed();
}

void Material::setQueue(int queue) { m_queue = queue; }

// The result points into the block or the shader and is not a copy. An empty one means that
// neither has the property.
std::span<const Vector4> Material::slots(PropertyId id) const {
    const auto own = this->own(id).slots;
    if (!own.empty()) return own;
    const ShaderProperty* property = m_shader ? m_shader->property(id) : nullptr;
    return property ? std::span<const Vector4>(property->standard) : std::span<const Vector4>();
}

void Material::setKeyword(std::string_view keyword, bool on) {
    if (setMember(m_keywords, keyword, on)) changed();
}
bool Material::keyword(std::string_view keyword) const {
    return std::binary_search(m_keywords.begin(), m_keywords.end(), keyword);
}
void Material::setKeywords(const std::vector<std::string>& keywords) {
    std::vector<std::string> sorted;
    // Sorts and drops duplicates, so B, A, B becomes A, B and equals the same set given in another
    // order.
    for (const std::string& keyword : keywords) setMember(sorted, keyword, true);
    if (sorted == m_keywords) return;
    m_keywords = std::move(sorted);
    changed();
}

void Material::setTag(std::string_view name, std::string_view value) {
    const auto place = findName(m_tags, name);
    if (place != m_tags.end())
        place->second = value;
    else
        m_tags.emplace_back(name, value);
}
std::string_view Material::tag(std::string_view name) const {
    const auto place = findName(m_tags, name);
    // A tag of the material wins even if its value is empty.
    return place != m_tags.end() ? place->second : m_shader ? m_shader->tag(name) : std::string_view();
}

// The list holds what is off, so a pass that was never named counts as on.
void Material::setPassOn(std::string_view name, bool on) { setMember(m_passesOff, name, !on); }
bool Material::passOn(std::string_view name) const {
    return !std::binary_search(m_passesOff.begin(), m_passesOff.end(), name);
}

Vector2 Material::textureScale(PropertyId texture) const {
    const Vector4 both = placement(*this, texture);
    return {both.x, both.y};
}
Vector2 Material::textureOffset(PropertyId texture) const {
    const Vector4 both = placement(*this, texture);
    return {both.z, both.w};
}
void Material::setTextureScale(PropertyId texture, Vector2 scale) {
    // Both lie in one vector, so the other half is read first and written back. It may come from
    // the shader's standard value, which then becomes the material's own.
    const Vector2 offset = textureOffset(texture);
    set(placementOf(texture), Vector4{scale.x, scale.y, offset.x, offset.y});
}
void Material::setTextureOffset(PropertyId texture, Vector2 offset) {
    const Vector2 scale = textureScale(texture);
    set(placementOf(texture), Vector4{scale.x, scale.y, offset.x, offset.y});
}

} // namespace stage
