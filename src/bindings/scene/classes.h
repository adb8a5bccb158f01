/*
 * Passes scene.def to declare.h, with no other class header before it.
 */
#pragma once
#define ENGINE_LIST "engine_api/classes/scene.def"
#include "bindings/declare.h"
