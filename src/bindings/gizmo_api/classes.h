/*
 * Passes gizmo_api.def to declare.h, with no other class header before it.
 */
#pragma once
#define ENGINE_LIST "engine_api/classes/gizmo_api.def"
#include "bindings/declare.h"
