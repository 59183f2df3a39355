#pragma once

namespace Quillory {

/// Returns whether a line may end at this white space, which then takes up no width.
bool IsBreakingSpace(char32_t character);
/// Returns whether a line may end between two characters: after spaces and hyphens, and next to Chinese and Japanese
/// characters unless that separates punctuation from its word. Korean only breaks at spaces.
bool MayBreakBetween(char32_t before, char32_t after);

}  // namespace Quillory
