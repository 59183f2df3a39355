#pragma once

namespace Quillory {

/// Returns whether a line may be wrapped at this white space, which then takes up no width.
bool IsBreakingSpace(char32_t character);
/// Returns whether a line may be wrapped between two characters. This is allowed after spaces and hyphens, and next to
/// Chinese and Japanese characters, unless it would separate punctuation from its word. Korean text is only wrapped at
/// spaces.
bool MayBreakBetween(char32_t before, char32_t after);

}  // namespace Quillory
