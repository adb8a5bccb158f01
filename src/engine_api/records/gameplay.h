// Enumerations of values, teams and characters.
#pragma once
#include "engine_api/records/values.h"

namespace kestrevan::sandbox::binding {} // namespace kestrevan::sandbox::binding
