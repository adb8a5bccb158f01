// Records of several families, byte for byte as the engine lays them out.
// They have no constructors: a record that copies itself would travel by hidden reference and break every call that
// takes it by value. Pointers in them lead to memory of the engine and are good until the call that gave them ends.
#pragma once
#include <cstdint>

namespace kestrevan::sandbox::binding {

using Flag = std::uint8_t; // a bool of the engine: any value but 0 is true

struct sVector2 {
    float x, y;
};
struct sVector3 {
    float x, y, z;
};
struct sVector4 {
    float x, y, z, w;
};
struct sQuaternion {
    float x, y, z, w;
};
struct sEulerDegree {
    float x, y, z;
    bool operator==(const sEulerDegree&) const = default;
};
struct sMatrix4x4 { // column by column
    float m_data00, m_data01, m_data02, m_data03;
    float m_data04, m_data05, m_data06, m_data07;
    float m_data08, m_data09, m_data10, m_data11;
    float m_data12, m_data13, m_data14, m_data15;
};
struct sGuid { // all zero names no entity
    std::uint32_t m_data0, m_data1, m_data2, m_data3;
    bool operator==(const sGuid&) const = default;
};

struct sColor {
    float r, g, b, a;
};
struct sHDRColor { // linear, and may exceed 1
    float r, g, b, a;
};

struct sKeyframe {
    float time, value, inTangent, outTangent;
};

// Gradients. Mode 0 is constant: the first colour, or `alpha`.
struct sColorGradient {
    std::int32_t mode, colorCount;
    const float *colorsR, *colorsG, *colorsB, *colorsA, *times;
};
struct sAlphaGradient {
    std::int32_t mode, count;
    float alpha;
    const float *alphas, *times;
};
struct sColorGradientVector2 {
    std::int32_t mode;
    sColorGradient colorGradientMin, colorGradientMax;
    sAlphaGradient alphaGradientMin, alphaGradientMax;
};
struct sAlphaGradientVector2 {
    std::int32_t mode;
    const sAlphaGradient *alphaGradientMin, *alphaGradientMax;
};
struct sGradientColorKey {
    sColor color;
    float time;
};

// Curves. Mode 0 is the range between two constants; the mode of the first axis is that of all.
struct sMinMaxCurve {
    std::int32_t mode, valueCount;
    float min, max, multiplyY;
    const float *values, *times;
};
struct sMinMaxCurveVector2 {
    std::int32_t mode;
    std::int32_t valueCountX;
    float minX, maxX, multiplyX;
    const float *valuesX, *timesX;
    std::int32_t valueCountY;
    float minY, maxY, multiplyY;
    const float *valuesY, *timesY;
};
struct sMinMaxCurveVector3 : sMinMaxCurveVector2 {
    std::int32_t valueCountZ;
    float minZ, maxZ, multiplyZ;
    const float *valuesZ, *timesZ;
    Flag isSeparated; // else x stands for all three
};

} // namespace kestrevan::sandbox::binding
