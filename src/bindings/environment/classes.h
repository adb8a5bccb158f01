/*
 * Passes environment.def to declare.h once the physics, render and scene classes are included.
 */
#pragma once
#include "bindings/physics/classes.h"
#include "bindings/render/classes.h"
#include "bindings/scene/classes.h"

#define ENGINE_LIST "engine_api/classes/environment.def"
#include "bindings/declare.h"
