// Engine messages as text, for comparing them whole.
#pragma once
#include "stage/core/bytes.h"

// "sOnLanguageChange {"appLanguage": "de"}"; a message without content is only its kind.
std::string messageText(stage::BytesView message);
