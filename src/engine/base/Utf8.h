#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Quillory {

/// Removes and returns the first character. The text must not be empty. An invalid character is returned as U+FFFD.
char32_t TakeCharacter(std::string_view& text);
/// Appends a character, encoded as UTF-8.
void AppendCharacter(std::string& text, char32_t code);

}  // namespace Quillory
