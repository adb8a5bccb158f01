// The sandbox UI of a world. A page is 2000 units wide, the height goes by the screen; a sign in the world has 250 for
// each unit of that.
//
//     auto& card = picture(world, page(world), {40, 40, 500, 800}, rgb(0xffffff));
//     label(world, card, {20, 700, 460, 60}, "Ice cream", 40, rgb(0x333333));
#pragma once
#include "native/engine/builders/world.h"

namespace standin {

// The world keeps its things in a deque, so this reference, like those of the other builders here,
// stays valid while more are added.
inline Thing& page(World& world, std::string name = "page") {
    return world.widget(kType_cUiScreenUiObject, kType_sUiScreenUiComponent, std::move(name)).set("api_getScale", 1);
}

// Place it before the world is shown: its pose goes to our side when it is created, and
// `tellMoved` passes over all widgets.
inline Thing& sign(World& world, stage::Vector2 size, std::string name = "sign") {
    return world.widget(kType_cUiSurfaceUiObject, kType_sUiSurfaceUiComponent, std::move(name))
        .set("api_getSize", sVector2{size.x, size.y})
        .set("api_getScale", 1);
}

// The texture's id is stored as it is at the call. A `Resource` has -1 until the world is shown,
// so an id read from it earlier stays -1 here.
inline Thing& picture(World& world, const Thing& parent, stage::Rect place, Color color, int texture = -1) {
    return world.widget(kType_cUiImageObject, kType_sUiImageComponent, "picture")
        .on(parent)
        .frame(place)
        .set("_imageColor", record(color))
        .set("api_getPlatformId", texture)
        .set("image_ready", true)
        .set("_fillAmount", 1)
        .set("_fillCenter", true);
}

// The parent is kept by its address and must live as long as the figure; the place counts from its
// lower left corner.
inline Thing& figure(World& world, const Thing& parent, stage::Rect place, eUiFigureShape shape, Color color,
                     Color border, float borderSize) {
    return world.widget(kType_cUiFigureObject, kType_sUiFigureComponent, "figure")
        .on(parent)
        .frame(place)
        .set("api_getShape", shape)
        .set("api_getBgColor", record(color))
        .set("api_getBorderColor", record(border))
        .set("api_getBorderSize", borderSize);
}

// What the caller cannot choose here is a fixed answer. Another `set` on the returned thing
// replaces it; once the world is shown, `World::changed` has to tell our side of that.
inline Thing& label(World& world, const Thing& parent, stage::Rect place, std::string text, int size, Color color) {
    return world.widget(kType_cUiTextObject, kType_sUiTextComponent, "label")
        .on(parent)
        .frame(place)
        .set("api_getText", std::move(text))
        .set("api_getTextColor", record(color))
        .set("api_getFontSize", size)
        .set("_fontType", eFontType::kPoppins_Regular)
        .set("_textFontStyle", eTextFontStyle::Normal)
        .set("api_getXAlignment", eHorzionReleation::kLeft)
        .set("api_getYAlignment", eVerticalReleaion::kMiddle)
        .set("_wrap", true)
        .set("_textDirection", eTextDirection::LeftToRight)
        .set("api_getAdaptType", eTextAdaptType::None)
        .set("_decorationMode", eDecorationMode::None)
        .set("_decorationRatio", 1)
        .set("_decorationThickness", 3)
        .set("_lineSpacing", 1);
}

// Shows things of the world alone, as a camera sees them.
inline Thing& meshView(World& world, const Thing& parent, stage::Rect place, const Thing& camera,
                       std::vector<const Thing*> seen) {
    // The list needs at least one thing, as the first is asked for its id as the target. Ids of
    // the camera and the things are read late, since they are 0 until shown; both must therefore
    // outlive the view. The picture is rendered in the size of its frame, so the proportions
    // agree.
    return world.meshView(camera, std::move(seen))
        .on(parent)
        .frame(place)
        .set("api_getRenderSize", sVector2{place.width, place.height});
}

// Shows a copy of a thing, seen from a place before it.
inline Thing& monitor(World& world, const Thing& parent, stage::Rect place, const Thing& watched, float distance) {
    // Names the watched thing by its guid, which it has from the start, while its id is still 0
    // before the world is shown. The camera stands on the side of negative z: a distance of 4 puts
    // it at (0, 0, -4).
    return world.widget(kType_cUiMonitorObject, kType_sUiMonitorComponent, "monitor")
        .on(parent)
        .frame(place)
        .set("api_getMeshObjectGuid", watched.guid())
        .set("api_getMeshSize", sVector3{1, 1, 1})
        .set("api_getCameraPosition", sVector3{0, 0, -distance})
        .set("api_getRenderSize", sVector2{place.width, place.height})
        .set("api_getImageColor", record(Color::white));
}

// The address is handed on as it is; nothing here opens it or checks that it can be played.
inline Thing& video(World& world, const Thing& parent, stage::Rect place, std::string url) {
    return world.widget(kType_cUiVideoPlayerObject, kType_sUiVideoPlayerComponent, "video")
        .on(parent)
        .frame(place)
        .set("api_getVideoUrl", std::move(url))
        .set("_color", record(Color::white))
        .set("_playSpeed", 1)
        .set("_volume", 1)
        .set("_resolution", eVideoResolution::Level1)
        .set("api_getAspectRatio", eVideoAspectRatio::Stretch);
}

} // namespace standin
