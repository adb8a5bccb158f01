// Light to test with: probes that all know the same, evenly spread.
#pragma once
#include "graphics/path_tracing/math_util.h"
#include "graphics/path_tracing/texture_extension.h"
#include "graphics/volumetric_lightmap/volumetric_light_data.h"

// Makes light data in which the probes of one layer share a single texel, so that what a test sees
// does not hang on where in the volume it looks. data() fills the ambient texture and the
// six-layer texture through fill(), and saved() turns such data into the bytes that Load takes.
struct EvenLight {
    stage::Int3 probes{3, 3, 3};
    stage::Color mean{0.5f, 0.25f, 0.125f};
    stage::Vector3 red{}, green{}, blue{}; // by which shares each differs along x, y and z

    std::shared_ptr<PathTracing::VolumetricLightData> data() const {
        using PathTracing::MathUtil::EncodeR11G11B10, PathTracing::MathUtil::EncodeRGBA8UNorm;
        auto data = std::make_shared<PathTracing::VolumetricLightData>();
        fill(data->Ambient, 1, stage::GraphicsFormat::RG11B10Float, [&](int) { return EncodeR11G11B10(mean); });
        fill(data->SHCoeff, 6, stage::GraphicsFormat::RGBA8, [&](int layer) {
            const stage::Vector3 none, *const layers[] = {&red, &green, &blue, &none, &none, &none};
            // A share s becomes the byte 128 + 63.5 * s: 0 gives 128, 1 gives 191.5 and -1 gives
            // 64.5 before rounding.
            const stage::Vector3 stored = *layers[layer] / 2 * 127 + stage::Vector3::one * 128;
            return EncodeRGBA8UNorm(stage::Color{stored.x, stored.y, stored.z, 128} / 255);
        });
        return data;
    }

private:
    void fill(PathTracing::VolumetricDataLayer& to, int layers, stage::GraphicsFormat format, const auto& texel) const {
        const auto [w, h, d] = probes;
        stage::Bytes bytes;
        for (int layer = 0; layer < layers; ++layer)
            for (int i = 0; i < w * h * d; ++i) stage::append(bytes, texel(layer));
        // The layers stand behind one another along z: six of 3 x 3 x 3 probes make a depth of 18.
        to.texture = PathTracing::TextureExtension::CreateTexture3D(w, h, d * layers, format, to.Name);
        to.texture->setBytes(bytes);
        to.dimension = {w, h, d * layers};
        to.format = format;
    }
};

inline stage::Bytes saved(const PathTracing::VolumetricLightData& data) {
    PathTracing::SerializedDataProxy proxy;
    data.Save(&proxy).runToEnd();
    const stage::BytesView bytes = proxy.bytes();
    return {bytes.begin(), bytes.end()};
}
