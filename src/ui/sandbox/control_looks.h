// How the engine's ways of showing a control and of scrolling are those of the toolkit, which counts them otherwise.
#pragma once
#include "engine_api/records.h"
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

} // namespace ui
