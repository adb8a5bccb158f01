/*
 * Dispatches each kernel of each compute shader found below the shaders folder and expects none of
 * them to throw.
 */
#include "stage/graphics/compute.h"
#include "stage/graphics/start.h"
#include "stage/scene/resources.h"
#include "support/app.h"

using namespace stage;

class Kernels : public AppTest {};

TEST_F(Kernels, Compile) {
    startGraphics(app);
    const auto paths = assetsBelow(typeid(ComputeShader), "shaders");
    // With no shaders found the loop would check nothing and the test would still pass.
    EXPECT_GE(paths.size(), 5u);
    for (const std::string& path : paths) {
        const auto shader = loadAsset<ComputeShader>(path);
        for (int kernel = 0; kernel < shader->kernelCount(); ++kernel)
            EXPECT_NO_THROW(shader->dispatch(kernel, 0)) << path << ", " << kernel;
    }
}
