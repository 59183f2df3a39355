#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Quillory {

/// The text without the white space at both ends.
std::string_view Trim(std::string_view text);
std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to);
/// The text in lower case; only the letters of ASCII change.
std::string LowerCase(std::string text);
/// The bytes as text: two digits a byte, out of the given sixteen.
std::string HexText(std::string_view bytes, std::string_view digits = "0123456789abcdef");
/// The pieces between the separators, without empty ones.
std::vector<std::string> SplitText(std::string_view text, std::string_view separator);

/// All pieces between the separators, also empty ones, as parts of the text.
std::vector<std::string_view> SplitFields(std::string_view text, char separator);

}  // namespace Quillory
