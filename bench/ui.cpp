// What the UI itself takes of a frame with 5,000 graphics, half of them text, without what the GPU does: at most a
// quarter when nothing has changed of what it takes when all have changed their colour. And with a list of players, ten
// of whom are on the screen, while something moves beside it: 2,000 take at most five times as long as 500.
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

struct Page {
    Platform platform;
    App app{platform};
    Ref<SceneObject> canvas;
    Asset<Font> font;
    std::vector<Ref<Graphic>> graphics;

    Page() {
        startGraphics(app);
        addFonts();
        font = loadAsset<Font>("Arial.ttf");
        canvas = newObject("canvas");
        canvas->add<Canvas>();
    }
    // With its name on it.
    void add(Vector2 place, Vector2 size, const std::string& name) {
        const auto cell = newObject("cell", canvas);
        const auto image = cell->add<Image>();
        image->rect().setAnchoredPosition(place);
        image->rect().setSizeDelta(size);
        const auto text = newObject("text", cell)->add<Text>();
        text->setSettings({.font = font, .size = 9});
        text->setText(name);
        text->rect().stretch();
        graphics.push_back(image);
        graphics.push_back(text);
    }
    static void draw() {
        prepareCanvases();
        CommandList list;
        drawOverlays(list);
    }
};

void frameOfGraphics(benchmark::State& state) {
    Page page;
    for (int i = 0; i < 2500; ++i)
        page.add({float(i % 50 * 25 - 625), float(i / 50 * 14 - 350)}, {24, 13}, "Go " + std::to_string(i));
    float shade = 0;
    for (auto _ : state) {
        if (state.range()) {
            shade = shade > 0.5f ? 0 : shade + 0.01f;
            for (const auto& graphic : page.graphics) graphic->setColor({shade, shade, shade, 1});
        }
        page.draw();
    }
}
BENCHMARK(frameOfGraphics)->ArgName("changed")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void frameBesideAList(benchmark::State& state) {
    Page page;
    page.add({-400, 0}, {40, 40}, "It moves");
    for (int i = 0; i < state.range(); ++i)
        page.add({0, 300 - 70 * float(i)}, {400, 64}, "Player " + std::to_string(i));
    for (auto _ : state) {
        RectTransform& moving = page.graphics[0]->rect();
        moving.setAnchoredPosition({-400, moving.anchoredPosition().y == 0 ? 1.f : 0.f});
        page.draw();
    }
}
BENCHMARK(frameBesideAList)->ArgName("players")->Arg(500)->Arg(2000)->Unit(benchmark::kMicrosecond);

} // namespace
