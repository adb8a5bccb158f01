// Work on the graphics device that is no drawing. A .compute file names its kernels and their group sizes; each is a
// function in the GLSL below.
//
//     kernel  Blur 8 8 1
//     [code]
//     uniform float _Radius;
//     void Blur() { ... threadId() ... }
#pragma once
#include "stage/graphics/property_block.h"
#include <map>
#include <memory>
#include <string>

namespace stage {

struct Program;

class ComputeShader : public SharedAsset {
public:
    std::string name;

    // From the text of a file. A head that cannot be read is a format error.
    ComputeShader(std::string name, std::string_view text);
    ~ComputeShader() override;

    // A missing one is a not-found error.
    int kernel(std::string_view name) const;
    Int3 groupSize(int kernel);
    int kernelCount() const { return int(m_kernels.size()); }

    // Numbers are for all kernels.
    template <class T> void set(PropertyId id, const T& value) { m_numbers.set(id, value); }
    // What a kernel names as an image, it may write: a level of the texture.
    void setTexture(int kernel, PropertyId id, const Asset<Texture>& texture, int level = 0);
    void setBuffer(int kernel, PropertyId id, const Asset<GpuBuffer>& buffer);
    // Lets go of them all.
    void forgetResources();

    // Done before anything that is asked for later. More than 65,535 groups are fine.
    void dispatch(int kernel, int groupsX, int groupsY = 1, int groupsZ = 1);

private:
    struct Kernel {
        std::string name;
        Int3 size;
        PropertyBlock resources;
        std::map<int, int> levels; // by property
        std::unique_ptr<Program> program;
    };
    Kernel& at(int kernel);
    void setNumbers(const Program& program) const;

    std::string m_code;
    std::vector<Kernel> m_kernels;
    PropertyBlock m_numbers;
};

} // namespace stage
