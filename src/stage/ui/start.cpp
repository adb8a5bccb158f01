#include "stage/ui/start.h"
#include "stage/graphics/pipeline.h"
#include "stage/scene/app.h"
#include "stage/ui/canvas_frame.h"
#include "stage/ui/font.h"

namespace stage {

void startUi(App& app) {
    addFonts();
    app.at(Moment::layout, prepareCanvases);
    pipelineHooks().drawOverlays.add(drawOverlays);
}

} // namespace stage
