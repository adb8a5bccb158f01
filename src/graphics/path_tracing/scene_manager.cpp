/*
 * Runs a bake from gathering the scene to saving its light, and builds the same scene at once for
 * a view that only looks at it. SetResourceAndExtractor comes first, then StartBake sets the flags
 * without which run() refuses to work. RenderProbesFunc does the baking over frames: bake() hands
 * its stages to run(), which steps them, reports progress and stops once m_IsProcessing is
 * cleared. FinishBake closes a bake of any outcome and tells the listeners. Lights and
 * acceleration structure must both be built before UpdateAccelerationStructure passes them to a
 * shader.
 */
#include "graphics/path_tracing/scene_manager.h"
#include "graphics/path_tracing/adaptive_volumetric_lightmap_render.h"
#include "graphics/volumetric_lightmap/volumetric_lightmap.h"
#include "render_host/objects/rendering_object.h"
#include "render_host/s_mirel_render_api.h"
#include "stage/core/files.h"
#include "stage/core/log.h"
#include "stage/device/platform.h"
#include "stage/graphics/environment.h"
#include "stage/graphics/lod_group.h"
#include "stage/scene/copy.h"
#include "stage/scene/scenes.h"
#include "stage/ui/scroll_bar.h"
#include "stage/ui/text.h"
#include <unordered_set>

namespace PathTracing {
namespace {

using stage::Light;
using stage::MeshRenderer;
using stage::Ref;
using stage::Routine;

// Does not keep the manager alive: whoever called Create must hold it, or Instance finds nothing.
std::weak_ptr<SceneManager> latest;

// Shows light in the making, and gives the lightmap its former one back unless that is finished. Meanwhile the engine
// may have given it another, or none: that stays.
class LightInTheMaking {
public:
    LightInTheMaking(const Ref<VolumetricLightmap>& lightmap, BakedLight made)
        : m_lightmap(lightmap)
        , m_former(*lightmap)
        , m_made(std::move(made)) {
        // Copies just the BakedLight part. m_former was taken in the initialiser list, before this
        // writes over it.
        static_cast<BakedLight&>(*lightmap) = m_made;
    }
    // Runs on each early return from bake() and when an error passes through it. The same
    // volumetricLightData shows that the lightmap still holds the light put there by the
    // constructor.
    ~LightInTheMaking() {
        if (m_lightmap && m_lightmap->volumetricLightData == m_made.volumetricLightData)
            static_cast<BakedLight&>(*m_lightmap) = std::move(m_former);
    }
    LightInTheMaking(const LightInTheMaking&) = delete;
    void finish() {
        if (m_lightmap) m_lightmap->Take(std::move(m_made));
        // Tells the destructor that there is nothing to give back; m_made has been moved from.
        m_lightmap = nullptr;
    }

private:
    Ref<VolumetricLightmap> m_lightmap;
    BakedLight m_former, m_made;
};

// Rays meet the finest level of a thing alone: the others lie in the same place.
std::unordered_set<Ref<stage::Renderer>> coarserLevels() {
    std::unordered_set<Ref<stage::Renderer>> coarser;
    for (const auto& group : stage::findComponents<stage::LodGroup>()) {
        for (std::size_t i = 1; i < group->levels().size(); ++i)
            coarser.insert(group->levels()[i].renderers.begin(), group->levels()[i].renderers.end());
        if (group->levels().empty()) continue;
        // A renderer may serve several levels of a group. One that is in levels 0 and 1 was added
        // above and is taken out again here, so that rays still meet it.
        for (const auto& renderer : group->levels()[0].renderers) coarser.erase(renderer);
    }
    return coarser;
}

// Of those of the engine's things that are so.
std::unordered_set<Ref<stage::Renderer>> renderersOf(bool (*are)(const render_host::RenderingObject&)) {
    std::unordered_set<Ref<stage::Renderer>> renderers;
    for (const auto& [id, entry] : render_host::RenderObjects()) {
        if (!entry.gameObject || !are(entry)) continue;
        for (const auto& shown : render_host::sMirelRenderApi::getLodMeshObjectsWithSelf(entry.gameObject))
            renderers.insert(shown->component<stage::Renderer>());
    }
    return renderers;
}

bool shines(const Light& light) {
    using enum stage::LightType;
    // Asked of points and spots alone, for the others do not depend on it here. A NaN fails these
    // comparisons, so a light with such an intensity is dropped as well.
    const bool reaches = light.range > 0.001f && light.range < stage::infinity;
    return light.intensity > 0.001f && (light.type == directional || light.type == area || reaches) &&
           (light.type != spot || light.spotAngle > 0.001f);
}

// Games choose these numbers, and some are none: such a light would spoil all that it reaches.
bool sound(const LightData& light) {
    // Adding everything up tests it in one go: a single NaN or infinity stays in the sum, and
    // opposite infinities make a NaN. The range is tested apart, because a directional light may
    // have an infinite one.
    const stage::Vector3 sum =
        light.position + light.direction + light.color + light.dimension + light.dPdu + light.dPdv;
    const bool reaches = light.type() == LightBakeType::Directional || std::isfinite(light.attenuation);
    return reaches && std::isfinite(sum.sum() + light.falloffExponent + light.sourceRadius);
}

} // namespace

// Takes the ambient light as it is now; later changes do not show until this is called again.
void SkyAmbient::InitAmbientSH() {
    params = graphics::SphericalHarmonicsUtils::SH2Params(stage::environment().ambient());
}

void SkyAmbient::SetAmbientSH(TracingShader& shader) const {
    shader.Set("ambient_SHAr", params.SHAr);
    shader.Set("ambient_SHAg", params.SHAg);
    shader.Set("ambient_SHAb", params.SHAb);
    shader.Set("ambient_SHBr", params.SHBr);
    shader.Set("ambient_SHBg", params.SHBg);
    shader.Set("ambient_SHBb", params.SHBb);
    shader.Set("ambient_SHC", params.SHC);
}

std::shared_ptr<SceneManager> SceneManager::Instance() { return latest.lock(); }
std::shared_ptr<SceneManager> SceneManager::Create() {
    const auto created = std::make_shared<SceneManager>();
    latest = created;
    return created;
}

// A manager that is alive is returned as it is, and both arguments are then ignored. Otherwise the
// whole scene is built before this returns, and the caller holds the only owner.
std::shared_ptr<SceneManager> SceneManager::ForView(const stage::Asset<VolumetricLightmapResource>& resource,
                                                    const stage::Asset<SceneExtractor>& extractor) {
    if (const auto present = Instance()) return present;
    const auto created = Create();
    created->SetResourceAndExtractor(resource ? resource : VolumetricLightmapResource::Resource(),
                                     extractor ? extractor
                                               : stage::loadAsset<SceneExtractor>("Settings/SceneExtractor"));
    created->PrepareScene(true);
    return created;
}

// Neither argument may be null. The extractor's own tracing shader goes before the default one.
void SceneManager::SetResourceAndExtractor(const stage::Asset<VolumetricLightmapResource>& resource,
                                           const stage::Asset<SceneExtractor>& extractor) {
    Resource = resource;
    Setting = resource->Setting;
    TracingResource = resource->TracingResource;
    m_SceneExtractor = extractor;
    TracingShader = PathTracing::TracingShader(extractor->customTracingCS ? extractor->customTracingCS
                                                                          : TracingResource.DefaultTracingShader);
}

// The bake, seen from outside

void SceneManager::StartBake() {
    // Does no baking itself, and does nothing while a bake is under way. It must come before
    // RenderProbesFunc is stepped, since run() gives up at once without m_IsProcessing.
    const auto manager = Instance();
    if (!manager || manager->m_IsProcessing) return;
    manager->EnableProgressBarGUI();
    manager->m_StartTime = stage::platform().clock.realTime();
    manager->m_IsProcessing = true;
    manager->m_IsFinished = false;
}

// Clears the flag and returns at once. The bake stops at its next look in run(), and the former
// light comes back as bake() unwinds.
void SceneManager::CancelBake() {
    if (const auto manager = Instance()) manager->m_IsProcessing = false;
}

void SceneManager::FinishBake() {
    const auto itself = shared_from_this(); // whoever listens may let go of it
    const auto elapsed = float(stage::platform().clock.realTime() - m_StartTime);
    stage::log("Baking Finished in {0}s.", elapsed);
    m_IsProcessing = false;
    // A newer manager may have taken the place; that one stays. This happens before the listeners
    // are called, so they no longer find this manager through Instance.
    if (latest.lock() == itself) latest.reset();
    const auto& kernels = TracingResource;
    for (const auto& shader : {kernels.VoxelCullingShader, TracingShader.RayTracingCS, kernels.AccumulateCSShader,
                               kernels.BrickManagementCSShader, kernels.LightGridCSShader})
        shader->forgetResources();
    // Listeners get a null lightmap after a bake that failed or was cancelled. The bytes are
    // filled by a bake without a LightmapDataPath.
    stage::guard("listeners to the end of a bake",
                 [&] { OnFinished(m_IsFinished ? m_Lightmap : nullptr, m_BakedData.bytes(), elapsed); });
    if (m_Lightmap) m_Lightmap->UpdateVolumetricShader();
}

void SceneManager::EnableProgressBarGUI() {
    if (!Resource || !Resource->ProgressBar) return;
    const Ref<stage::SceneObject> bar = stage::copy(Resource->ProgressBar->root.get());
    OnProgress.add([bar](const ProgressProxy& progress) {
        // The bar may have been destroyed before the bake ends. Its two parts are optional.
        if (!bar) return;
        if (const auto part = bar->find("Scrollbar")) part->component<stage::ScrollBar>()->setSize(progress.progress);
        if (const auto part = bar->find("Info")) part->component<stage::Text>()->setText(progress.info);
    });
    OnFinished.add([bar](auto&&...) { stage::destroy(bar); });
}

// The strings are taken by value because run() passes Progress.title itself, which would otherwise
// be moved onto itself.
void SceneManager::report(std::string title, std::string info, float progress) {
    Progress.title = std::move(title);
    Progress.info = std::move(info);
    Progress.progress = progress;
    OnProgress(Progress);
}

void SceneManager::fail(const std::string& error) {
    Progress.error = error;
    report(Progress.title, error, Progress.progress);
}

// The bake itself

Routine<bool> SceneManager::run(Routine<> inner, std::string pattern) {
    // One step of `inner` per frame. True means that it came to its end and nobody cancelled, not
    // even during the last step; a lightmap that is gone gives false. The pattern gets the
    // percentage as {0} and the title as {1}: a progress of 0.25 reads "25.0%". The title is read
    // anew each time, so a stage may change it.
    while (m_IsProcessing && m_Lightmap) {
        inner.step();
        if (inner.done()) co_return m_IsProcessing;
        const float progress = inner.progress();
        report(Progress.title, stage::format(pattern, progress * 100, Progress.title), progress);
        co_await stage::nextFrame();
    }
    co_return false;
}

Routine<> SceneManager::RenderProbesFunc() {
    try {
        co_await bake();
    } catch (const std::exception& error) {
        fail(error.what()); // whoever waits for the light learns why there is none
        throw;
    }
}

Routine<> SceneManager::bake() {
    Progress.title = "GPULightmapper";
    const Ref<VolumetricLightmap> lightmap = stage::findComponent<VolumetricLightmap>();
    if (!lightmap) co_return fail("Error: Voluemtric Volume is not found. Please add VolumetricVolume first.");
    // Set before the first run(), which stops without a lightmap.
    m_Lightmap = lightmap;
    Content content = PrepareScene();

    Progress.title = "Create Light Data";
    if (!co_await run(CreateLightData(content.lights, Setting.DetailDensity), "Create Light Data...{0:0.0}%"))
        co_return;
    // m_LightCount is known only after CreateLightData. A scene without lights is still baked when
    // something in it glows.
    if ((m_LightCount < 1 && !content.hasEmission) || content.renderers.empty())
        co_return fail("Error: No Light or Renderer.");

    lightmap->CalculateVolumeBounds();
    // Has to happen before the renderers are moved away below. Frames have passed since they were
    // gathered, so some may be gone.
    for (const ExtractedRenderer& found : content.renderers)
        if (found.renderer) lightmap->EncapsulateSceneBound(found.renderer->bounds());
    if (length(lightmap->bounds().size()) <= 0.001f) co_return;
    VolumetricLightmap::SetQuality(VolumetricLightmap::Quality::Off); // the former light is no part of the new one
    if (Setting.GISetting.EnableAmbientSH) m_SkyAmbient.InitAmbientSH();

    Progress.title = "Create Acceleration Structure";
    if (!co_await run(CreateAccelerationStructure(std::move(content.renderers), false),
                      "Create Acceleration Structure...{0:0.0}%"))
        co_return;

    Progress.title = "Prepare baking";
    AdaptiveVolumetricLightmapRender render(*this, lightmap);
    if (!co_await run(render.Init(), "Prepare Baking...{0:0.0}%")) co_return;
    // From here on the unfinished light shows. Any return or error before finish() brings the
    // former light back.
    LightInTheMaking light(lightmap, render.result());

    Progress.title = "Baking"; // and "Denoising", which the render says
    if (!co_await run(render.FrameTick(), "{1}...{0:0.0}%")) co_return;

    // From here on the bake goes on to its end.
    Progress.title = "Saving";
    Routine<> saving =
        LightmapDataPath.empty() ? render.ShadingData->Save(&m_BakedData) : render.ShadingData->Save(LightmapDataPath);
    // Stepped here and not by run(), which would stop when CancelBake is called.
    for (saving.step(); !saving.done(); saving.step()) {
        report(Progress.title, stage::format("Save Light Data...{0:0.0}%", saving.progress() * 100), saving.progress());
        co_await stage::nextFrame();
    }
    // Comes after the saving: if that throws, the former light is still restored.
    light.finish();
    m_IsFinished = true;
}

// The scene

SceneManager::Content SceneManager::PrepareScene() const {
    Content content;
    content.renderers = PostProcessRenderers(stage::findComponents<MeshRenderer>(), content.hasEmission);
    content.lights = stage::findComponents<Light>();
    return content;
}

// Builds everything within this call and blocks until it is done, where bake() spreads the same
// two routines over frames.
void SceneManager::PrepareScene(bool enableDebugAccelerationStructure) {
    Content content = PrepareScene();
    if (Setting.GISetting.EnableAmbientSH) m_SkyAmbient.InitAmbientSH();
    CreateLightData(std::move(content.lights), Setting.DetailDensity).runToEnd();
    CreateAccelerationStructure(std::move(content.renderers), enableDebugAccelerationStructure).runToEnd();
}

std::vector<SceneManager::ExtractedRenderer>
SceneManager::PostProcessRenderers(const std::vector<Ref<MeshRenderer>>& renderers, bool& hasEmission) const {
    std::vector<ExtractedRenderer> taken;
    std::unordered_set<Ref<MeshRenderer>> known;
    const auto coarser = coarserLevels();
    // Merged things are met, too: the mesh that shows them keeps no copy.
    const auto merged = renderersOf([](const auto& thing) { return !thing.mergedInto.empty(); });
    // A renderer does not tell: one that is culled only casts shadows as well.
    const auto unseen =
        renderersOf([](const auto& thing) { return thing.shadowCasting == stage::ShadowCasting::only; });
    hasEmission = false;
    for (const Ref<MeshRenderer>& renderer : renderers) {
        ExtractedRenderer found;
        // A disabled renderer is still taken if it was merged into another, since it is then shown
        // through that one.
        if ((!renderer->enabled() && !merged.contains(renderer)) || coarser.contains(renderer) ||
            !m_SceneExtractor->ExtractRenderer(renderer, found.renderer, found.mesh, found.meshName))
            continue;
        const stage::Mesh& mesh = *found.mesh;
        const stage::Bounds box = found.renderer->bounds();
        // An infinite box or a mesh without one triangle in its first submesh is left out. The
        // insert stands last, so a renderer is noted once it has passed the other checks; if the
        // extractor answers with the same renderer twice, the second is dropped.
        if (!std::isfinite((box.center + box.extents).sum()) || mesh.vertexCount() < 3 || mesh.subMeshCount() < 1 ||
            mesh.subMesh(0).indexCount < 3 || mesh.subMesh(0).topology != stage::Topology::triangles ||
            !known.insert(found.renderer).second)
            continue;
        const auto material = m_SceneExtractor->ExtractMaterial(*found.renderer);
        if (!material || !material->isValid()) continue;
        found.extractedMaterial = *material;
        // Adds to the flags that the extractor has set.
        if (unseen.contains(renderer)) found.extractedMaterial.shaderID |= Unseen;
        hasEmission |= material->isEmission() && Setting.GISetting.EnableEmissionGlobal;
        taken.push_back(std::move(found));
    }
    return taken;
}

Routine<> SceneManager::CreateLightData(std::vector<Ref<Light>> lights, float lightGridDensity) {
    std::vector<LightData> records;
    std::vector<Ref<Light>> baked;
    using enum stage::LightType;
    // Sorts the lights by type, so a spot followed by a directional light ends up as directional
    // 0, spot 1. `baked` is filled in step with `records`, which keeps both in the same order.
    for (const stage::LightType type : {directional, point, spot, area})
        for (const Ref<Light>& light : lights) {
            // Fresh for each light, because ExtractLight writes just the fields that the light's
            // type needs.
            LightData record;
            if (light->type != type || !shines(*light) ||
                !m_SceneExtractor->ExtractLight(*light, record, Setting.GISetting.PointLightSource) || !sound(record))
                continue;
            records.push_back(record);
            baked.push_back(light);
        }
    // Counted before the placeholder is added: without lights the shader sees a count of 0 and a
    // buffer of one blank record.
    m_LightCount = int(records.size());
    if (records.empty()) records.emplace_back(); // a buffer is never empty
    m_SceneLightsBuffer = stage::makeAsset<stage::GpuBuffer>(int(records.size()), int(sizeof(LightData)));
    m_SceneLightsBuffer->set(std::span<const LightData>(records));
    // Its first step looks at the lights, which may be gone in the next frame.
    Routine<> grid = m_LightGrid.CreateLightGrid(TracingResource.LightGridCSShader, baked, lightGridDensity);
    // The work up to the grid's first step counts as the first fifth: half of the grid reads 0.2 +
    // 0.8 * 0.5 = 0.6.
    for (grid.step(); !grid.done(); grid.step()) co_yield 0.2f + 0.8f * grid.progress();
    co_yield 1;
}

Routine<> SceneManager::CreateAccelerationStructure(std::vector<ExtractedRenderer> renderers, bool enableCPUDebug) {
    Renderers.clear();
    m_AccelStructureRR = std::make_shared<AccelerationStructure>(enableCPUDebug);
    for (const auto type : {VertexAttributeType::NORMAL, VertexAttributeType::TANGENT, VertexAttributeType::COLOR})
        m_AccelStructureRR->RequestAttribute(type);
    if (!AccelerationStructureTempPath.empty()) {
        m_AccelStructureRR->TemporaryDataPath = AccelerationStructureTempPath;
        stage::makeFolder(AccelerationStructureTempPath);
    }
    TimeMarker marker;
    for (std::size_t i = 0; i < renderers.size(); ++i) {
        // The routine may have waited for frames since the list was made, so the renderer is
        // checked again. Renderers keeps those that AddInstance accepted, in that order.
        const ExtractedRenderer& found = renderers[i];
        marker.BeginMark();
        // The settings are crossed, and have been adjusted to that.
        if (found.renderer &&
            m_AccelStructureRR->AddInstance(found.extractedMaterial, found.mesh, found.meshName,
                                            found.renderer->object()->localToWorld(), Setting.TLASSetting))
            Renderers.push_back(found.renderer);
        if (marker.EndMark()) co_yield float(i + 1) / float(renderers.size());
    }
    // Needs all instances and runs in one go, so this step can take longer than a frame.
    m_AccelStructureRR->BuildAccelerationStructure(Setting.BLASSetting);
    m_isPrepared = true;
    co_yield 1;
}

// Both CreateLightData and CreateAccelerationStructure must have run, as the structure is used
// without a check. The ambient values are passed even when EnableAmbientSH is off.
void SceneManager::UpdateAccelerationStructure(PathTracing::TracingShader& shader) const {
    m_AccelStructureRR->UpdateAccelerationStructure(shader);
    m_SkyAmbient.SetAmbientSH(shader);
    shader.Set("_SceneLightsCount", m_LightCount);
    shader.Set("_SceneLights", m_SceneLightsBuffer);
    m_LightGrid.SetShaderParams(shader);
}

} // namespace PathTracing
