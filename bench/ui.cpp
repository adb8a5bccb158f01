// What the UI itself takes of a frame with 5,000 graphics, half of them text, without what the GPU does: at most a
// quarter when nothing has changed of what it takes when all have changed their colour.
#include "stage/graphics/command_list.h"
#include "stage/graphics/start.h"
#include "stage/scene/app.h"
#include "stage/scene/resources.h"
#include "stage/ui/canvas.h"
#include "stage/ui/canvas_frame.h"
#include "stage/ui/image.h"
#include "stage/ui/text.h"
#include <benchmark/benchmark.h>

using namespace stage;

namespace {

void frameOfGraphics(benchmark::State& state) {
    Platform platform;
    App app(platform);
    startGraphics(app);
    addFonts();
    const auto font = loadAsset<Font>("Arial.ttf");
    const auto canvas = newObject("canvas");
    canvas->add<Canvas>();
    std::vector<Ref<Graphic>> graphics;
    for (int i = 0; i < 2500; ++i) {
        const auto cell = newObject("cell", canvas);
        const auto image = cell->add<Image>();
        image->rect().setAnchoredPosition({float(i % 50 * 25 - 625), float(i / 50 * 14 - 350)});
        image->rect().setSizeDelta({24, 13});
        const auto text = newObject("text", cell)->add<Text>();
        text->setSettings({.font = font, .size = 9});
        text->setText("Go " + std::to_string(i));
        text->rect().stretch();
        graphics.push_back(image);
        graphics.push_back(text);
    }
    float shade = 0;
    for (auto _ : state) {
        if (state.range()) {
            shade = shade > 0.5f ? 0 : shade + 0.01f;
            for (const auto& graphic : graphics) graphic->setColor({shade, shade, shade, 1});
        }
        prepareCanvases();
        CommandList list;
        drawOverlays(list);
    }
}
BENCHMARK(frameOfGraphics)->ArgName("changed")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

} // namespace
