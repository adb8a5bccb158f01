#pragma once

namespace ui {

// Whether a UTF-16 unit is half of a pair, an accent of its own, or a symbol that is neither money nor mathematics:
// games do not let players write these.
bool isEmoji(char16_t unit);

} // namespace ui
