#include "core/strings/ParseNumber.h"
#include "core/strings/StringUtility.h"
#include "engine/base/Error.h"

namespace Quillory {

/// Returns the C string in a byte buffer, without its terminator. The buffer may also be completely filled.
static std::string_view UpToTerminator(std::string_view buffer) {
    return buffer.substr(0, buffer.find('\0'));
}

std::vector<std::string> StringUtility::StringSplit(std::string_view str, std::string_view sChars) {
    std::vector<std::string> pieces;
    std::string piece;
    const auto endPiece = [&] {
        if (!piece.empty()) pieces.push_back(std::exchange(piece, {}));
    };
    bool quoted = false;
    for (const char letter : str) {
        if (letter == '"') {
            if (quoted) endPiece();  // A closing quote also ends a part.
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

// For example, "1|2;3|4" becomes {1: 2, 3: 4}. Despite the function's name, the bytes are a text.
std::unordered_map<int32_t, int32_t> StringUtility::ByteToDictionary(std::string_view context) {
    std::unordered_map<int32_t, int32_t> values;
    for (const std::string& pair : StringSplit(UpToTerminator(context), ";")) {
        const auto fields = SplitFields(pair, '|');
        const auto key = ParseInteger<int32_t>(fields[0]);
        const auto value = fields.size() > 1 ? ParseInteger<int32_t>(fields[1]) : std::nullopt;
        if (key && value) values[*key] = *value;
    }
    return values;
}

std::vector<int32_t> StringUtility::ByteToIntList(std::string_view context) {
    std::vector<int32_t> values;
    for (const std::string& field : SplitText(UpToTerminator(context), "|")) {
        const auto value = ParseInteger<int32_t>(field);
        if (!value) throw Error("Not an integer: " + field);
        values.push_back(*value);
    }
    return values;
}

}  // namespace Quillory
