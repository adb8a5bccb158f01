// The map editor as the client builds it, on a small map.
#pragma once
#include "support/log_recorder.h"
#include "support/picture.h"
#include "support/ui.h"
#include "voxel/editor/cursor_movement.h"
#include "voxel/editor/editor_camera.h"
#include "voxel/editor/prefab_library.h"
#include "voxel/editor/spot_library.h"
#include "voxel/editor/toolbar.h"
#include "voxel/map/voxel_core.h"
#include "voxel/map/voxel_map.h"
#include <gmock/gmock.h>

class EditorTest : public UiOn<PictureTest> {
protected:
    static constexpr int width = 12, height = 8;

    EditorTest();

    voxel::VoxelMap& map() const { return *core->GetCurrentVoxelMap(); }
    int typeAt(stage::Int3 spot) const { return map().GetSpotTypeBySpotCoord(spot); }
    int type(const char* name) const { return map().GetSpotTypeByName(name); }

    void step(int frames = 1) {
        while (frames-- > 0) {
            AppTest::step();
            events->step();
        }
    }
    // Looks down at a spot from straight above, so that the pointer is over it.
    void pointAt(stage::Int3 spot);
    void press(stage::Key key) {
        platform.input.press(key);
        step();
    }
    void release(stage::Key key) {
        platform.input.release(key);
        step(2); // a map hears of edits in its next frame
    }
    void hit(stage::Key key) {
        press(key);
        release(key);
    }
    void click() { hit(stage::Key::leftButton); }

    stage::Ref<stage::EventSystem> events;
    stage::Ref<voxel::VoxelCore> core;
    stage::Ref<voxel::cursorMovement> editor;
    stage::Ref<voxel::Toolbar> toolbar;
    stage::Ref<voxel::SpotLibrary> library;
    stage::Ref<voxel::PrefabLibrary> prefabs;
    LogRecorder log;

private:
    void addPrefabPanel();
};
