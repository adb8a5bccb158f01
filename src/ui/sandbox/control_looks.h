// How the engine's ways of showing a control or a picture, and of scrolling, are those of the toolkit.
#pragma once
#include "engine_api/records.h"
#include "stage/ui/image.h"
#include "stage/ui/scroll_view.h"

namespace ui {

constexpr stage::Transition toTransition(native::eUITransition transition) {
    using enum native::eUITransition;
    return transition == kColor   ? stage::Transition::tint
           : transition == kImage ? stage::Transition::spriteSwap
                                  : stage::Transition::none;
}

constexpr stage::ScrollMovement toMovement(native::eScrollViewMovementType type) {
    using enum native::eScrollViewMovementType;
    return type == Elastic   ? stage::ScrollMovement::elastic
           : type == Clamped ? stage::ScrollMovement::clamped
                             : stage::ScrollMovement::unrestricted;
}
constexpr stage::ScrollMovement toMovement(native::eScrollMovementType type) {
    return type == native::eScrollMovementType::Clamped ? stage::ScrollMovement::clamped
                                                        : stage::ScrollMovement::elastic;
}

// How a picture fills its rectangle. The components of pictures and of text fields have the same members for it.
void setFillMode(stage::Image& image, const auto& component) {
    image.setType(stage::ImageType(component._imageType()));
    image.setPreserveAspect(component._preserveAspect());
    image.setFillMethod(stage::FillMethod(component._fillMethod()));
    image.setFillAmount(component._fillAmount());
    image.setFillClockwise(component._clockwise());
    image.setFillOrigin(component.api_getFillOrigin());
    image.setFillCenter(component._fillCenter());
}

} // namespace ui
