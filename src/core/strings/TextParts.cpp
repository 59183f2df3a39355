/*
 * Helpers that trim, replace, convert and split text without shared state. The two split functions
 * differ in what they return: SplitText copies the parts that aren't empty, while SplitFields
 * returns views of all fields, which are valid only as long as the text.
 */
#include "core/strings/TextParts.h"

namespace Quillory {

std::string_view Trim(std::string_view text) {
    constexpr std::string_view kSpace = " \t\n\v\f\r";
    const size_t first = std::min(text.find_first_not_of(kSpace), text.size());
    // For " ab ", first is 1 and the last letter is at 2, so the count is 2 + 1 - 1 = 2.
    return text.substr(first, text.find_last_not_of(kSpace) + 1 - first);
}

std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to) {
    std::string result;
    for (size_t found; !from.empty() && (found = text.find(from)) != text.npos;) {
        result.append(text.substr(0, found)).append(to);
        text.remove_prefix(found + from.size());
    }
    return result.append(text);
}

std::string LowerCase(std::string text) {
    // The unsigned parameter matters because std::tolower is undefined for negative values other
    // than EOF.
    std::transform(text.begin(), text.end(), text.begin(), [](unsigned char c) { return std::tolower(c); });
    return text;
}

std::string HexText(std::string_view bytes, std::string_view digits) {
    std::string text;
    for (const uint8_t byte : bytes) {
        // The high half comes first, so digits needs at least 16 characters.
        text += digits[byte >> 4];
        text += digits[byte & 15];
    }
    return text;
}

std::vector<std::string> SplitText(std::string_view text, std::string_view separator) {
    std::vector<std::string> pieces;
    while (!text.empty()) {
        const size_t end = separator.empty() ? text.size() : std::min(text.find(separator), text.size());
        if (end > 0) pieces.emplace_back(text.substr(0, end));
        // After the last part no separator follows, so the sum can exceed the size, which
        // remove_prefix doesn't allow.
        text.remove_prefix(std::min(end + separator.size(), text.size()));
    }
    return pieces;
}

std::vector<std::string_view> SplitFields(std::string_view text, char separator) {
    std::vector<std::string_view> fields;
    // Start may equal the size, so that "a|" and an empty text still yield their last, empty
    // field.
    for (size_t start = 0; start <= text.size();) {
        const size_t end = std::min(text.find(separator, start), text.size());
        fields.push_back(text.substr(start, end - start));
        start = end + 1;
    }
    return fields;
}

}  // namespace Quillory
