/*
 * Helpers that trim, replace, convert and split text. Both public split functions run through
 * SplitAt, which cuts the text at each separator. SplitText then drops the empty fields and copies
 * the others, while SplitFields hands on the views, so its caller must keep the text alive.
 */
#include "core/strings/StringFunctions.h"

namespace Quillory {

std::string_view Trim(std::string_view text) {
    constexpr std::string_view kSpace = " \t\n\v\f\r";
    // If the text is all white space, this is its size, and npos + 1 below wraps to 0, so the
    // result is empty.
    const size_t first = std::min(text.find_first_not_of(kSpace), text.size());
    return text.substr(first, text.find_last_not_of(kSpace) + 1 - first);
}

std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to) {
    std::string result;
    // The inserted text is not searched again: replacing "aa" with "b" turns "aaa" into "ba".
    for (size_t found; !from.empty() && (found = text.find(from)) != text.npos;) {
        result.append(text.substr(0, found)).append(to);
        text.remove_prefix(found + from.size());
    }
    return result.append(text);
}

std::string LowerCase(std::string text) {
    std::transform(text.begin(), text.end(), text.begin(), [](unsigned char c) { return std::tolower(c); });
    return text;
}

std::string HexText(std::string_view bytes, std::string_view digits) {
    std::string text;
    for (const uint8_t byte : bytes) {
        text += digits[byte >> 4];
        text += digits[byte & 15];
    }
    return text;
}

// Returns one field more than it finds separators, so the result is never empty.
static std::vector<std::string_view> SplitAt(std::string_view separator, std::string_view text) {
    std::vector<std::string_view> fields;
    for (size_t end; !separator.empty() && (end = text.find(separator)) != text.npos;) {
        fields.push_back(text.substr(0, end));
        text.remove_prefix(end + separator.size());
    }
    fields.push_back(text);
    return fields;
}

std::vector<std::string> SplitText(std::string_view text, std::string_view separator) {
    std::vector<std::string> pieces;
    for (const std::string_view field : SplitAt(separator, text)) {
        if (!field.empty()) pieces.emplace_back(field);
    }
    return pieces;
}

std::vector<std::string_view> SplitFields(std::string_view text, char separator) {
    return SplitAt({&separator, 1}, text);
}

}  // namespace Quillory
