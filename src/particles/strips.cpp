// Trails and lines.
#include "bindings/convert.h"
#include "particles/curves.h"
#include "particles/particle_manager.h"
#include "render_host/materials/material_block_component.h"
#include "stage/effects/strip_renderers.h"

namespace particles {
namespace {

using engine::convert;
using stage::StripRenderer;

// The strip type decides which renderer is added. The block component is added here because
// updateStrip needs it to place the texture. An entity without a name gives an object with an
// empty one.
template <class Strip> Object createStrip(const engine::cGameEntity& entity) {
    const Object object = stage::newObject(entity.name().value_or(""));
    object->add<Strip>();
    object->add<render_host::MaterialBlockComponent>();
    return object;
}

// What both have.
void updateStrip(StripRenderer& strip, const auto& from) {
    strip.setShadowCasting(stage::ShadowCasting::off);
    strip.alignment = stage::StripAlignment(from._alignment());
    strip.colorGradient = convert(from._color(), from._alpha());
    strip.widthCurve = ExtensionMethods::convertToAnimationCurve(from._width());
    // Tiling goes into the first two numbers and offset into the last two: tiling (2, 1) with
    // offset (0.5, 0) becomes {2, 1, 0.5, 0}.
    const auto tiling = convert(from._tiling()), offset = convert(from._offset());
    const auto look = strip.object()->need<render_host::MaterialBlockComponent>();
    look->texturePlacement = {tiling.x, tiling.y, offset.x, offset.y};
    // The renderer's block is read, changed and set again, so that the other values in it survive.
    // Without a material the placement is only kept in the component.
    if (const auto material = strip.sharedMaterial()) {
        stage::PropertyBlock values = strip.block();
        look->placeTexture(*material, values);
        strip.setBlock(values);
    }
}

} // namespace

Object ParticleManager::CreateTrailEffectObject(const engine::cGameEntity& entity) {
    const Object object = createStrip<stage::TrailRenderer>(entity);
    UpdateTrailEffect(object, entity);
    return object;
}

void ParticleManager::UpdateTrailEffect(const Object& object, const engine::cGameEntity& entity) {
    const auto trail = object->component<stage::TrailRenderer>();
    const auto from = entity._sTrailEffectComponent();
    // An object without the renderer or an entity without the component leaves everything as it
    // was.
    if (!trail || !from) return;
    updateStrip(*trail, from);
    trail->time = from._time();
    trail->minVertexDistance = from._minVertexDistance();
    trail->widthMultiplier = ExtensionMethods::widestOf(from._width());
}

Object ParticleManager::CreateLineEffectObject(const engine::cGameEntity& entity) {
    const Object object = createStrip<stage::LineRenderer>(entity);
    UpdateLineEffect(object, entity);
    return object;
}

void ParticleManager::UpdateLineEffect(const Object& object, const engine::cGameEntity& entity) {
    const auto line = object->component<stage::LineRenderer>();
    const auto from = entity._sLineEffectComponent();
    if (!line || !from) return;
    updateStrip(*line, from);
    line->numCornerVertices = from._cornerVertices();
    line->numCapVertices = from._endCapVertices();
    const auto width = from._width();
    // A width with a mode other than 0 brings its own multiplier; otherwise the widest value of
    // the curve is taken, as for trails.
    line->widthMultiplier = width.mode ? width.multiplyY : ExtensionMethods::widestOf(width);

    const bool attached = from._mode() == engine::eLineMode::Object;
    const float* at = attached ? from.objectPositions() : from.positions();
    // A null array counts as no points, whatever count the engine reports, so the line is emptied
    // and nothing is read.
    const int count = at ? attached ? from.attachObjectsCount() : from.positionsCount() : 0;
    line->points.clear();
    // Positions lie one after another as three floats each: with a count of 2, the second point is
    // read from floats 3 to 5.
    for (int i = 0; i < count; ++i, at += 3) line->points.push_back({at[0], at[1], at[2]});
}

} // namespace particles
