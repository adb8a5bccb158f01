/*
 * Passes particles.def to declare.h once the render and scene classes are included.
 */
#pragma once
#include "bindings/render/classes.h"
#include "bindings/scene/classes.h"

#define ENGINE_LIST "engine_api/classes/particles.def"
#include "bindings/declare.h"
