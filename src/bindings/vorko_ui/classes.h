/*
 * Passes vorko_ui.def to declare.h once the scene classes are included.
 */
#pragma once
#include "bindings/scene/classes.h"

#define ENGINE_LIST "engine_api/classes/vorko_ui.def"
#include "bindings/declare.h"
