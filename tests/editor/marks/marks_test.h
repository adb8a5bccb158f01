// A world that somebody edits: no game runs, and the engine marks what it likes.
#pragma once
#include "editor/marks/draw_utility.h"
#include "editor/start.h"
#include "graphics/instancing/world_picture.h"
#include "host/sandbox_manager.h"
#include "host/start.h"
#include "stage/ui/start.h"

// The tests call the engine's own callbacks to make marks and step the app to have them drawn.
// They then look at pixels, at log lines or at the object behind a mark.
class MarksTest : public WorldPicture {
protected:
    using Vector3 = stage::Vector3;
    using Type = standin::eGizmoType;

    // The first step runs with all three parts started. Clearing the log after it means that
    // said() finds only lines that the test itself caused.
    MarksTest() {
        stage::startUi(app);
        host::startHost(app);
        editor::startEditor(app);
        camera->background = stage::Color::black;
        step();
        log.lines.clear(); // of the start
    }

    // After one step of the engine.
    std::vector<stage::Color> picture() {
        step();
        return copyOf(camera->target)->pixels();
    }

    struct Gizmo {
        void* entity;
        int id;
        standin::sGuid guid;
        Type type;
    };
    // Makes the engine's entity first, since createGizmo takes it together with the id. The result
    // keeps both, for later calls by either.
    Gizmo gizmo(Type type, Vector3 place = {}, Vector3 degrees = {}, Vector3 size = Vector3::one,
                const char* prefab = nullptr) {
        void* const entity = standin::createEntity(engine, standin::kType_cGizmoEx, "gizmo");
        standin::addComponent(engine, entity, standin::kType_sGizmoComponentEx);
        const Gizmo made{entity, ++lastId, engine->get(entity, "guid").as<standin::sGuid>(), type};
        call.createGizmo(nullptr, entity, made.id, prefab, int(type), 0, standin::record(place),
                         standin::record(stage::Quaternion::euler(degrees)), standin::record(size));
        return made;
    }
    void color(const Gizmo& gizmo, int number, bool highlighted = false) {
        call.updateGizmoColor(nullptr, gizmo.id, int(gizmo.type), number, highlighted, true);
    }
    // Looks for the text as a part of a line, in all lines since the start.
    bool said(std::string_view text) const {
        return std::ranges::any_of(log.lines,
                                   [&](const std::string& line) { return line.find(text) != std::string::npos; });
    }
    // Finds by id alone the object that stands for the mark.
    static render_host::Object objectOf(const Gizmo& gizmo) { return render_host::tryGetRenderGameObject(gizmo.id); }

    const stage::Ref<host::SandboxManager> manager = stage::newObject("host")->add<host::SandboxManager>();
    const standin::ssMirelApiCallbacks& host = engine->callbacks().ssMirelApi;
    // Counted up before use, so the first mark gets 1001.
    int lastId = 1000;
};
