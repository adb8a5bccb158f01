// The monitor over an engine whose figures are the test's.
#pragma once
#include "diagnostics/monitor/monitor_manager.h"
#include "diagnostics/monitor/window.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"
#include "support/picture.h"
#include "support/test_engine.h"
#include "support/ui.h"
#include <gmock/gmock.h>

// Gives a test an opened monitor window, its manager and an engine that answers what the test has
// set. The engine is a member and so exists before the constructor's body opens the window.
class MonitorTest : public UiOn<PictureTest> {
protected:
    MonitorTest() {
        platform.clock.setRealTime(0);
        diagnostics::addPerformanceMonitor();
        window = open();
        monitor = window->component<diagnostics::MonitorManager>();
    }

    // Each call makes another copy of the template, so a test can open a second window beside the
    // first.
    static stage::Ref<stage::SceneObject> open() {
        return stage::copy(stage::loadAsset<stage::Template>("PerformanceMonitorCanvas")->root.get());
    }
    template <class T> stage::Ref<T> find(const char* path) const {
        const auto object = window->find(path);
        return object ? object->component<T>() : nullptr;
    }
    // The path must exist, as there is no check for null here, unlike in find().
    bool shows(const char* path) const { return window->find(path)->active(); }
    // The texts below an object that show, from the first on.
    static std::string texts(const stage::Ref<stage::SceneObject>& object) {
        std::string all;
        // An empty text still adds its separating space once something precedes it. That is where
        // the double and trailing spaces in expected rows come from.
        for (const auto& text : object->componentsBelow<stage::Text>()) all += (all.empty() ? "" : " ") + text->text();
        return all;
    }
    // What an entry answers: records one after the other.
    template <class Record> static stage::Bytes records(const std::vector<Record>& all) {
        // The records go over as raw memory, so Record must have the very layout that the reader
        // expects.
        const auto bytes = reinterpret_cast<const std::uint8_t*>(all.data());
        return {bytes, bytes + all.size() * sizeof(Record)};
    }
    void pass(double seconds) {
        // Time moves in whole frames, and the clock is set before the step so that the frame sees
        // its new time. Any positive duration runs at least one frame.
        for (; seconds > 0; seconds -= frame) {
            platform.clock.setRealTime(platform.clock.realTime() + frame);
            step();
        }
    }

    TestEngine engine;
    stage::Ref<stage::SceneObject> window;
    stage::Ref<diagnostics::MonitorManager> monitor;
};
