// The engine's curves and colours as particle systems, trails and lines take them. Nothing is checked or put in order
// but what is said here. More of them in bindings/convert.h.
#pragma once
#include "bindings/particles/classes.h"
#include "stage/effects/particle_modules.h"

namespace particles {

// Of the module-based particle system. An unknown mode gives 1, or white.
namespace ParticleUtils {
stage::CurveKey convert(const engine::sParticleKeyframe& key);
stage::Curve convert(const engine::sVorkoAnimationCurve& curve);
stage::MinMaxCurve convert(const engine::sVorkoMinMaxCurve& curve);
stage::Gradient::ColorKey convert(const engine::sVorkoGradientColorKey& key);
stage::Gradient::AlphaKey convert(const engine::sVorkoGradientAlphaKey& key);
stage::Gradient convert(const engine::sVorkoGradient& gradient);
stage::MinMaxGradient convert(const engine::sVorkoMinMaxGradient& gradient);
stage::ParticleBurst convert(const engine::sVorkoBurst& burst);
} // namespace ParticleUtils

// Of the older effects: two constants, the lower first, or a curve.
namespace ExtensionMethods {
// A curve without keys counts as two constants.
stage::MinMaxCurve convert(const native::sMinMaxCurve& curve);
// Widths along a strip, as parts of `widestOf` where they are two constants and of the record's multiplier otherwise.
stage::Curve convertToAnimationCurve(const native::sMinMaxCurve& widths);
float widestOf(const native::sMinMaxCurve& widths);
// Colours alone, opaque unless they say otherwise.
stage::MinMaxGradient convert(const native::sColorGradient& colors);
stage::Gradient FromsColorAlphaGradient(const native::sColorGradient& colors); // with their own alphas
// Alphas alone: of white where they change, else of black.
stage::MinMaxGradient convert(const native::sAlphaGradient& alphas);
// Both, changing where one of them does.
stage::MinMaxGradient ConvertFromsColorAlphaGradient(const native::sColorGradient& colors,
                                                     const native::sAlphaGradient& alphas);
} // namespace ExtensionMethods

} // namespace particles
