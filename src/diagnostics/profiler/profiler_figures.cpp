/*
 * Defines what the profiler shows: tables in which each figure has a key, a caption and a function
 * that makes its text from ProfilerData. Small templates take pointers to members and become such
 * functions, so many figures need only a row. The numbers come from data.all, from what askFrame
 * and askNetwork store beside it, or from the stage at the moment the text is made. A section's
 * ask has to run before the texts of its figures, or those show older values.
 */
#include "diagnostics/profiler/profiler_figures.h"
#include "bridge/sandbox_dll.h"
#include "diagnostics/formats.h"
#include "diagnostics/profiler/video_memory.h"

namespace diagnostics {
namespace {

using All = native::ProfilerDataAll;
using Frame = stage::FrameStats;
using Draws = Frame::Draws;
using stage::toText;

// Whole numbers with their thousands set apart, so 1234567 reads as 1,234,567.
std::string grouped(std::int64_t number) { return toText(number, "N0"); }

// Figures by the member that has them. What has a standard is red above it.

template <auto member> std::string plain(const ProfilerData& data) { return toText(data.all.*member); }
// Does not call itself in spite of the shared name: member cannot be deduced from an argument,
// which leaves only the plain function above for the inner call.
template <auto member> std::string grouped(const ProfilerData& data) { return grouped(data.all.*member); }
template <auto member, auto total, int standard> std::string partOf(const ProfilerData& data) {
    // Only the first number is held against the standard. With a standard of 200, a count of 250
    // out of 900 reads 250/900 with the 250 in red, and the total stays unmarked whatever its
    // size.
    return stage::format("{0}/{1}", formatChecked(data.all.*member, standard, ""), data.all.*total);
}
template <auto member> std::string scriptTime(const ProfilerData& data) {
    // This limit and the (3ms) in the rows are written separately, so a change to one needs the
    // same change to the other.
    return formatChecked(data.all.*member, 3.0f, "N2");
}
template <auto member> std::string updateTime(const ProfilerData& data) {
    // Goes with the (2ms) in the rows of the CPU section, under the same rule.
    return formatChecked(data.all.*member, 2.0f, "0.00");
}
// None where the engine has no physics: 0 would be red.
std::string physicsRate(const ProfilerData& data) {
    // Tests for more than 0, so a negative rate would show as a dash too.
    return data.all.physicsFPS > 0 ? toText(data.all.physicsFPS, "N2") : "-";
}
// Reads a member of ProfilerData itself and not of data.all, so it shows what askNetwork stored
// last.
template <auto member> std::string rate(const ProfilerData& data) { return formatRate(data.*member); }

// Ignores the data it is given and reads the stage's statistics as the text is made, so these
// figures don't depend on any ask.
template <auto member> std::string frame(const ProfilerData&) { return grouped(stage::frameStats().*member); }
// Goes two steps into the statistics: the first member picks a group of draws and the second a
// count within it, so &Frame::all with &Draws::batches reads frameStats().all.batches. The number
// of template arguments decides between this and the one above.
template <auto draws, auto member> std::string frame(const ProfilerData&) {
    return grouped(stage::frameStats().*draws.*member);
}
// Works for data members only. A sum that is a method, such as all(), needs a lambda in its row,
// as the video memory figure has.
template <auto member> std::string memory(const ProfilerData&) { return formatBytes(videoMemory().*member); }

void askFrame(ProfilerData& data) {
    // Each call counts as one frame, so the average is right only if this runs once a frame. A
    // round ends after more than 30 calls or more than 0.3 s of frame time: at 0.005 s a frame
    // that is the 31st call, at 0.04 s the eighth.
    data.times.count();
    // Feeds the triangles and vertices of the frame statistics. The headline figures with the same
    // captions read data.all instead, so the two need not agree.
    engine::SandboxDLL::getFrameRenderingStat(&data.totalVertices, &data.totalTriangles);
}

// The engine may leave some as they are.
void askNetwork(ProfilerData& data) {
    // The starting values have to come first: after the engine's call, these copies would
    // overwrite its answers. Where the engine leaves a value alone, the one from data.all is
    // shown.
    data.upload = data.all.uploadSpeed;
    data.download = data.all.downloadSpeed;
    data.httpUpload = data.all.uploadTotal;
    data.httpDownload = data.all.downloadTotal;
    data.traffic = data.all.FlowStatsVal;
    engine::SandboxDLL::getFrameNetworkStat(&data.upload, &data.download, &data.httpUpload, &data.httpDownload,
                                            &data.traffic);
}

} // namespace

const ProfilerFigures& headlineFigures() {
    // Built on the first call and kept until the program ends, so the reference handed out stays
    // valid and no call copies the table. The functions in it capture nothing; they work from the
    // data passed in or ask the stage.
    static const ProfilerFigures figures{
        {"RenderingTime", "Rendering time", [](auto& data) { return toText(data.all.frameTime, "0.000"); }},
        {"VerticesScreen", "Vertices", grouped<&All::vertexCount>},
        {"TriangleScreen", "Triangles", grouped<&All::triangleCount>},
        {"ScreenSize", "Screen",
         [](auto&) {
             // Asked for each time the text is made, so the figure follows a change of the
             // screen's size.
             const stage::Int2 screen = stage::platform().screen.size();
             return stage::format("{0}*{1}", screen.x, screen.y);
         }},
        {"StaticBatch", "Static batches", frame<&Frame::staticBatched, &Draws::drawCalls>},
        {"Instancing", "Instancing", frame<&Frame::instanced, &Draws::drawCalls>},
        {"ShadowCasters", "Shadow casters", frame<&Frame::shadowCasters>},
        {"DrawcallNum", "Draw calls", [](auto&) { return std::string("-"); }, "(500)"},
        {"luaTick", "Script tick", scriptTime<&All::luaTickTime>, "(3ms)"},
        {"luaTrigger", "Script trigger", scriptTime<&All::luaTriggerTime>, "(3ms)"},
        {"luaAverage", "Script average", scriptTime<&All::luaAverage>, "(3ms)"},
    };
    return figures;
}

// Where a row shows a standard in brackets, that text is separate from the limit that turns the
// figure red. For textures the 200 stands both as a template argument of partOf and in "(200)",
// and the two must be changed together.
const std::vector<ProfilerSection>& profilerSections() {
    // Members must be named in the order in which ProfilerSection declares them, and one left out
    // takes its default. Only the frame statistics and the network have an ask; the other five
    // sections read nothing but data.all, so that has to be filled before their texts are made.
    static const std::vector<ProfilerSection> sections{
        {.name = "ProfilerCpuUsageView",
         .title = "CPU usage",
         .height = 152.6f,
         .figures = {{"physicsUpdate", "Physics update", updateTime<&All::physicsUpdateTime>, "(2ms)"},
                     {"characterUpdate", "Character update", updateTime<&All::characterUpdateTime>, "(2ms)"}},
         .ofGame = 2},
        {.name = "ProfilerFrameStatsView",
         .title = "Frame statistics",
         .height = 839.527f,
         .figures =
             {
                 {"CpuMain", "CPU main (ms)", [](auto& data) { return toText(data.times.client * 1000, "N2"); }},
                 {"SetPassCalls", "Set-pass calls", frame<&Frame::setPassCalls>},
                 {"TotoalBatches", "Batches", frame<&Frame::all, &Draws::batches>},
                 {"Triangles", "Triangles", [](auto& data) { return grouped(data.totalTriangles); }},
                 {"Vertices", "Vertices", [](auto& data) { return grouped(data.totalVertices); }},
                 {"DynamicBatchedDC", "Dynamic: draw calls", frame<&Frame::dynamicBatched, &Draws::drawCalls>},
                 {"DynamicBatches", "Dynamic: batches", frame<&Frame::dynamicBatched, &Draws::batches>},
                 {"DynamicTriangles", "Dynamic: triangles", frame<&Frame::dynamicBatched, &Draws::triangles>},
                 {"DynamicVertices", "Dynamic: vertices", frame<&Frame::dynamicBatched, &Draws::vertices>},
                 {"StaticBatchedDC", "Static: draw calls", frame<&Frame::staticBatched, &Draws::drawCalls>},
                 {"StaticBatches", "Static: batches", frame<&Frame::staticBatched, &Draws::batches>},
                 {"StaticTriangles", "Static: triangles", frame<&Frame::staticBatched, &Draws::triangles>},
                 {"StaticVertices", "Static: vertices", frame<&Frame::staticBatched, &Draws::vertices>},
                 {"InstanceBatchedDC", "Instanced: draw calls", frame<&Frame::instanced, &Draws::drawCalls>},
                 {"InstanceBatches", "Instanced: batches", frame<&Frame::instanced, &Draws::batches>},
                 {"InstanceTriangles", "Instanced: triangles", frame<&Frame::instanced, &Draws::triangles>},
                 {"InstanceVertices", "Instanced: vertices", frame<&Frame::instanced, &Draws::vertices>},
                 {"RenderTextureSwitches", "Render texture switches", frame<&Frame::targetChanges>},
                 {"RenderTextureCount", "Render textures",
                  [](auto&) { return grouped(stage::memoryTotals().renderTargets.count); }},
                 {"RenderTexutreByte", "Render texture memory", memory<&VideoMemory::renderTextures>},
                 {"UsedTextureCount", "Used textures", frame<&Frame::usedTextures>},
                 {"UsedTextureByte", "Used texture memory", memory<&VideoMemory::usedTextures>},
                 {"ScreenByte", "Screen memory", memory<&VideoMemory::screen>},
                 {"VRAMUsage", "Video memory", [](auto&) { return formatBytes(videoMemory().all()); }},
                 {"VBOTotal", "Vertex buffers",
                  [](auto&) { return grouped(stage::memoryTotals().vertexBuffers.count); }},
                 {"VBUploads", "Vertex buffer uploads", frame<&Frame::vertexBufferUploads>},
                 {"IBUploads", "Index buffer uploads", frame<&Frame::indexBufferUploads>},
             },
         .ask = askFrame},
        {.name = "ProfilerMemoryView",
         .title = "Memory",
         .height = 250.9f,
         .figures =
             {
                 {"TextureCount", "Textures", partOf<&All::textureCount, &All::totalTextureCount, 200>, "(200)"},
                 {"ImageCountTotal", "UI images", partOf<&All::imageCount, &All::totalImageCount, 400>, "(400)"},
                 {"ImageCountFree", "Free-standing images",
                  partOf<&All::singleImageCount, &All::totalSingleImageCount, 40>, "(40)"},
                 {"ImageCountAtlas", "Atlases", partOf<&All::atlasCount, &All::totalAtlasCount, 20>, "(20)"},
                 {"MeshCount", "Meshes", partOf<&All::memoryMeshCount, &All::totalMemoryMeshCount, 2000>, "(2000)"},
                 {"particalEmitCount", "Particle emitters",
                  partOf<&All::particalEmitCount, &All::totalParticalEmitCount, 100>, "(100)"},
             }},
        {.name = "ProfilerNetworkView",
         .title = "Network",
         .height = 250.9f,
         .figures = {{"UploadSpeed", "Upload", rate<&ProfilerData::upload>, "(50KB/s)"},
                     {"DownloadSpeed", "Download", rate<&ProfilerData::download>, "(1MB/s)"},
                     {"HttpuploadSpeed", "HTTP upload", rate<&ProfilerData::httpUpload>, "(10MB/s)"},
                     {"HttpdownloadSpeed", "HTTP download", rate<&ProfilerData::httpDownload>, "(10MB/s)"},
                     {"FlowStats", "All traffic", [](auto& data) { return formatBytes(data.traffic); }}},
         .bars = true,
         .ofGame = 5,
         .ask = askNetwork},
        {.name = "ProfilerPhysicsView",
         .title = "Physics",
         .height = 250.9f,
         .figures =
             {
                 {"physicsFPS", "Physics FPS", physicsRate, "(60)", 10},
                 {"staticRigidbody", "Static bodies", plain<&All::staticObjectNum>, "(16000)"},
                 {"dynamicRigidbody", "Dynamic bodies", plain<&All::dynamicObjectNum>, "(400)"},
                 {"characterControllers", "Character controllers", plain<&All::characterControllerNum>, "(8)"},
                 {"constraint", "Constraints", plain<&All::constraintNum>, "(20)"},
                 {"ropes", "Ropes", plain<&All::softbodyNum>, "(5)"},
                 {"objectCollisionEvents", "Object collisions", plain<&All::collisioneventNum>, "(500)"},
                 {"callbackCollisionEvents", "Callback collisions", plain<&All::callbackcCollisioneventNum>, "(500)"},
             },
         .bars = true,
         .ofGame = 1},
        {.name = "ProfilerRenderingView",
         .title = "Rendering",
         .height = 152.643f,
         .figures = {{"VerticesTotal", "Vertices in all", grouped<&All::totalVertexCount>},
                     {"TriangleTotal", "Triangles in all", grouped<&All::totalTriangleCount>}}},
        {.name = "ProfilerScriptView",
         .title = "Scripts",
         .height = 250.9f,
         .figures = {{"waitingScripts", "Waiting", grouped<&All::waitingScripts>},
                     {"invokeScripts", "Invoked", grouped<&All::invokeScripts>},
                     {"ConnectScripts", "Connected", grouped<&All::connectScripts>},
                     {"LoadedScripts", "Loaded", grouped<&All::createScripts>},
                     {"CustomEvents", "Custom events", grouped<&All::customEvents>}},
         .ofGame = 5},
    };
    // As with the headline figures, callers share one constant table, and a pointer or reference
    // to a section in it stays valid between calls.
    return sections;
}

} // namespace diagnostics
