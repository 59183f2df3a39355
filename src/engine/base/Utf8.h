#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Quillory {

/// Takes the first character off a text that is not empty. A broken one is U+FFFD.
char32_t TakeCharacter(std::string_view& text);
void AppendCharacter(std::string& text, char32_t code);

}  // namespace Quillory
