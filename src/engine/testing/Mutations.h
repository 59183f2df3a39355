#pragma once

#include <string>
#include <vector>

namespace Quillory {

/// Returns malformed variants of a valid JSON text: truncated at many positions, and with each number and string
/// replaced by hostile values.
inline std::vector<std::string> MutationsOf(const std::string& text) {
    std::vector<std::string> all;
    for (size_t length = 0; length < text.size(); length += 13) all.push_back(text.substr(0, length));
    for (size_t at = 0; at < text.size(); ++at) {
        const size_t end = text[at] == '"' ? text.find('"', at + 1) + 1 : text.find_first_not_of("-.0123456789", at);
        const bool isStringOrNumber = end > at && end != text.npos;
        if (!isStringOrNumber) continue;
        // The name of a member can only be replaced by another string.
        const bool isName = text[end] == ':';
        for (const char* value : {"-1", "0", "1e-40", "3e38", "1e300", "null", "\"\"", "[]", "{}", "[[]]"}) {
            if (!isName || value[0] == '"') all.push_back(text.substr(0, at) + value + text.substr(end));
        }
        at = end - 1;
    }
    return all;
}

}  // namespace Quillory
