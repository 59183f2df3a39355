#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Quillory {

/// Removes white space from both ends.
std::string_view Trim(std::string_view text);
std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to);
/// Converts ASCII letters to lower case. Leaves all other characters unchanged.
std::string LowerCase(std::string text);
/// Converts each byte to two hexadecimal digits, which are taken from `digits`.
std::string HexText(std::string_view bytes, std::string_view digits = "0123456789abcdef");
/// Splits the text at each separator. Drops empty parts.
std::vector<std::string> SplitText(std::string_view text, std::string_view separator);

/// Splits the text at each separator. Keeps empty parts. The results point into `text`.
std::vector<std::string_view> SplitFields(std::string_view text, char separator);

}  // namespace Quillory
