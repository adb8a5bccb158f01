// A shader that shows plain colours: of the property _MainColor times the texture _MainTex.
#pragma once
#include "stage/graphics/material.h"

stage::Asset<stage::Material> flatMaterial(const stage::Color& color = stage::Color::white);
