// The light of a bake: volumes of probes, and the bytes that games keep them as. What the volumes hold stands in
// probes.glsl.
#pragma once
#include "graphics/path_tracing/misc_util.h"
#include "stage/core/maths.h"
#include "stage/graphics/gpu_buffer.h"
#include "stage/graphics/texture.h"

namespace PathTracing {

struct VolumetricDataLayer {
    const std::string Name;
    stage::Asset<stage::Texture> texture{};
    stage::Int3 dimension{};
    stage::GraphicsFormat format = stage::GraphicsFormat::none;

    bool isValid() const { return bool(texture); }
    // A volume for kernels to write. One that fits already stays.
    void Create(int w, int h, int d, stage::GraphicsFormat format);
    void Release();
};

class VolumetricLightData {
public:
    static constexpr int SHCOEFF_COUNT = 6; // layers of _SHCoeff, one above the other
    // What is stored: older bytes hold those layers one by one, newer ones as they lie here.
    static constexpr int DATA_VERSION_SERIALIZE_COMBINED = 0, DATA_VERSION_SERIALIZE_SEPARATED = 1, DATA_VERSION = 1;

    VolumetricDataLayer Indirection{"Indirection"}; // where probes do not stand evenly
    VolumetricDataLayer Ambient{"Ambient"}, SHCoeff{"SHCoeff"};

    VolumetricLightData() = default;
    VolumetricLightData(const VolumetricLightData&) = delete;
    ~VolumetricLightData() { Release(); }

    bool isValid() const { return Ambient.isValid(); }
    // Probes along each axis, where they stand closest: what there is, whatever a game says of it.
    stage::Int3 grid() const {
        return Indirection.isValid() ? Indirection.dimension * betweenCubes : Ambient.dimension;
    }
    // Where they do not stand evenly: the place of each in that grid, and how many steps of it they are apart there.
    // What they know may still change, but no longer where they stand.
    stage::Asset<stage::GpuBuffer> places();
    void CreateIndirection(int w, int h, int d, stage::GraphicsFormat format) { Indirection.Create(w, h, d, format); }
    void Create(int w, int h, int d, stage::GraphicsFormat ambientFormat, stage::GraphicsFormat shcoeffFormat);
    void Release(); // the textures are gone for all who hold them

    // Calls `set` with the name and the texture of each layer.
    void SetShaderTexture(const auto& set, const std::string& prefix) const {
        if (!isValid()) return;
        if (Indirection.isValid()) set(prefix + "IndirectionTex", Indirection.texture);
        set(prefix + "Ambient", Ambient.texture);
        set(prefix + "SHCoeff", SHCoeff.texture);
    }
    // What else lit surfaces need to read them.
    void SetShaderGlobalParams() const;

    // Over frames, of light that outlives the routine, as the bytes and the proxy do. Damaged bytes are an error; those
    // of a later version change nothing.
    stage::Routine<> Save(SerializedDataProxy* proxy) const;
    stage::Routine<> Load(stage::BytesView bytes);
    // In the folder's file "VolumetricLightmap.bytes".
    stage::Routine<> Save(std::string folder) const;
    stage::Routine<> Load(std::string folder);

private:
    static constexpr int betweenCubes = 4;

    stage::Routine<> LoadSeparated(stage::BytesView bytes);
    stage::Routine<> LoadCombined(stage::BytesView bytes);

    stage::Asset<stage::GpuBuffer> m_places; // once they were asked for
};

} // namespace PathTracing
