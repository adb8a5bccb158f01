/*
 * Passes physics.def to declare.h once the scene classes are included.
 */
#pragma once
#include "bindings/scene/classes.h"

#define ENGINE_LIST "engine_api/classes/physics.def"
#include "bindings/declare.h"
