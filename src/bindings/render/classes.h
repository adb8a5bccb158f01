/*
 * Passes render.def to declare.h once the resources and scene classes are included.
 */
#pragma once
#include "bindings/resources/classes.h"
#include "bindings/scene/classes.h"

#define ENGINE_LIST "engine_api/classes/render.def"
#include "bindings/declare.h"
