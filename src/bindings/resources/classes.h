/*
 * Passes resources.def to declare.h, with no other class header before it.
 */
#pragma once
#define ENGINE_LIST "engine_api/classes/resources.def"
#include "bindings/declare.h"
