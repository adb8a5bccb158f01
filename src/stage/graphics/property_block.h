// Values for the properties of a shader, by name. A renderer has a block of its own, a material is one, and so are the
// values that hold for all.
#pragma once
#include "stage/core/maths.h"
#include "stage/core/ref.h"
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace stage {

class GpuBuffer;
class Texture;

// A number that stays the same for a name as long as the program runs.
class PropertyId {
public:
    explicit PropertyId(int number) : m_number(number) {}
    PropertyId(std::string_view name);
    PropertyId(const char* name) : PropertyId(std::string_view(name)) {}
    PropertyId(const std::string& name) : PropertyId(std::string_view(name)) {}

    int number() const { return m_number; }
    std::string_view name() const;
    bool operator==(const PropertyId&) const = default;

private:
    int m_number;
};

class PropertyBlock {
public:
    virtual ~PropertyBlock() = default;

    // Setting what is set already is no change. Whole numbers and floats share one place.
    void set(PropertyId id, int value);
    void set(PropertyId id, float value);
    void set(PropertyId id, const Vector4& value);
    void set(PropertyId id, const Color& value);
    void set(PropertyId id, const Matrix4& value);
    void set(PropertyId id, std::span<const float> values);
    void set(PropertyId id, std::span<const Vector4> values);
    void set(PropertyId id, const Asset<Texture>& texture);
    void set(PropertyId id, const Asset<GpuBuffer>& buffer);
    void set(const PropertyBlock& all); // that the other block holds

    // What was never set reads as 0, identity, empty or none; a material asks its shader first.
    int integer(PropertyId id) const;
    float number(PropertyId id) const;
    Vector4 vector(PropertyId id) const;
    Color color(PropertyId id) const;
    Matrix4 matrix(PropertyId id) const;
    std::vector<float> numbers(PropertyId id) const;
    std::vector<Vector4> vectors(PropertyId id) const;
    Asset<Texture> texture(PropertyId id) const;

    void clear();
    bool empty() const { return m_values.empty() && m_textures.empty() && m_buffers.empty(); }
    bool hasLists() const; // or matrices
    // Two blocks of one version hold the same values.
    std::uint64_t version() const { return m_version; }

    // What shaders are given: a slot for a number or vector, four for a matrix, one an entry for lists. A number stands
    // in x as a float and in y as the bits of an integer.
    struct Value {
        std::span<const Vector4> slots;
        bool color = false;
    };
    Value own(PropertyId id) const;
    // Null when it was never set.
    const Asset<Texture>* ownTexture(PropertyId id) const;
    const Asset<GpuBuffer>* ownBuffer(PropertyId id) const;
    // Textures and buffers, each with a number that no other has.
    void eachAsset(auto visit) const {
        for (const auto& [id, texture] : m_textures) visit(id, texture.hash());
        for (const auto& [id, buffer] : m_buffers) visit(id, buffer.hash());
    }

protected:
    virtual std::span<const Vector4> slots(PropertyId id) const { return own(id).slots; }
    void changed();

private:
    template <class T> struct Named {
        PropertyId id;
        T value;
    };
    struct Place {
        std::uint32_t first, count;
        bool color;
    };
    void put(PropertyId id, std::size_t count, auto slotAt, bool color = false);
    template <class T> void put(std::vector<Named<T>>& list, PropertyId id, const T& value);

    std::vector<Named<Place>> m_values;
    std::vector<Vector4> m_slots;
    std::vector<Named<Asset<Texture>>> m_textures;
    std::vector<Named<Asset<GpuBuffer>>> m_buffers;
    std::uint64_t m_version = 0;
};

} // namespace stage

template <> struct std::hash<stage::PropertyId> {
    std::size_t operator()(stage::PropertyId id) const { return std::size_t(id.number()); }
};
