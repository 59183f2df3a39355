#include "core/strings/ParseNumber.h"
#include "core/strings/StringUtility.h"
#include "engine/base/Error.h"

namespace Quillory {

std::vector<std::string> StringUtility::StringSplit(std::string_view str, std::string_view sChars) {
    std::vector<std::string> pieces;
    std::string piece;
    const auto endPiece = [&] {
        if (!piece.empty()) pieces.push_back(std::exchange(piece, {}));
    };
    bool quoted = false;
    for (const char letter : str) {
        if (letter == '"') {
            if (quoted) endPiece();
            quoted = !quoted;
        } else if (!quoted && sChars.find(letter) != sChars.npos) {
            endPiece();
        } else {
            piece += letter;
        }
    }
    endPiece();
    return pieces;
}

/// Cuts off and returns what stands before the next separator.
static std::string_view TakePart(std::string_view& rest, char separator) {
    const size_t end = std::min(rest.find(separator), rest.size());
    const std::string_view part = rest.substr(0, end);
    rest.remove_prefix(std::min(end + 1, rest.size()));
    return part;
}

std::unordered_map<int32_t, int32_t> StringUtility::ByteToDictionary(std::string_view context) {
    std::unordered_map<int32_t, int32_t> values;
    for (const std::string& pair : StringSplit(context.substr(0, strlen(context)), ";")) {
        std::string_view rest = pair;
        const auto key = ParseInteger<int32_t>(TakePart(rest, '|'));
        const auto value = ParseInteger<int32_t>(TakePart(rest, '|'));
        if (key && value) values[*key] = *value;
    }
    return values;
}

std::vector<int32_t> StringUtility::ByteToIntList(std::string_view context) {
    std::vector<int32_t> values;
    for (std::string_view rest = context.substr(0, strlen(context)); !rest.empty();) {
        const std::string_view part = TakePart(rest, '|');
        if (part.empty()) continue;
        const auto value = ParseInteger<int32_t>(part);
        if (!value) throw Error("Not a whole number: " + std::string(part));
        values.push_back(*value);
    }
    return values;
}

}  // namespace Quillory
