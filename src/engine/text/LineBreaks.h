#pragma once

namespace Quillory {

/// White space at which a line may end, and which then takes no room.
bool IsBreakingSpace(char32_t character);
/// Whether a line may end between two characters: after spaces and hyphens, and around Chinese and Japanese characters
/// unless that parts punctuation from its word. Korean is written with spaces and breaks at them.
bool MayBreakBetween(char32_t before, char32_t after);

}  // namespace Quillory
