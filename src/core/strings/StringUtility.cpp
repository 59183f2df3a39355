/*
 * Operations on byte buffers and UTF-8 text that keep no state between calls. Decoding first cuts
 * the buffer at its terminator with strlen, then goes through UTF-16 and back, which replaces
 * invalid bytes. The remaining functions check, copy, hash or convert the bytes directly. A view
 * whose data pointer is null counts as a null buffer, which the comparing and copying functions
 * tell apart from an empty one.
 */
#include "core/strings/StringUtility.h"

#include "core/strings/Md5.h"
#include "core/strings/StringFunctions.h"
#include "core/strings/Utf16.h"
#include "engine/base/Error.h"

namespace Quillory {

size_t StringUtility::strlen(std::string_view str, char endFlag) {
    // Without a terminator, find returns npos, the largest size_t, so the minimum is the size of
    // the buffer.
    return std::min(str.find(endFlag), str.size());
}

// Returns true for a match, unlike the C function, which returns 0. A null buffer matches only
// another null buffer, but an empty one matches each buffer that isn't null, because no bytes are
// compared.
bool StringUtility::strcmp(std::string_view srcbuf1, std::string_view srcbuf2) {
    if (!srcbuf1.data() || !srcbuf2.data()) return srcbuf1.data() == srcbuf2.data();
    const size_t shorter = std::min(srcbuf1.size(), srcbuf2.size());
    return srcbuf1.substr(0, shorter) == srcbuf2.substr(0, shorter);
}

bool StringUtility::strcpy(std::string& destbuf, std::string_view srcbuf) {
    // A null source leaves the destination as it was, whereas an empty one clears it.
    if (srcbuf.data()) destbuf = srcbuf;
    return srcbuf.data() != nullptr;
}

std::string StringUtility::UTF8BytesToString(std::string_view str, bool replaceInvalid) {
    return UTF8BytesToString(str, '\0', replaceInvalid);
}

std::string StringUtility::UTF8BytesToString(std::string_view str, char endFlag, bool replaceInvalid) {
    const std::string text = ToUtf8(ToUtf16(str.substr(0, strlen(str, endFlag))));
    return replaceInvalid ? ReplaceInvalidChar(text) : text;
}

std::string StringUtility::AutoCJK936_UTF8BytesToString(std::string_view str) {
    return UTF8BytesToString(str);
}

bool StringUtility::IsUTF8(std::string_view buffer) {
    // The number of leading 1 bits shows what a byte is. 0: an ASCII character. 1: a continuation byte. More: the first
    // byte of a character that has this number of bytes.
    int missingBytes = 0;  // Number of continuation bytes that the current character still needs.
    // Plain ASCII is refused at the end, so a false result doesn't mean that the bytes are
    // invalid.
    bool onlyAscii = true;
    for (const char byte : buffer) {
        const int ones = std::countl_one(static_cast<uint8_t>(byte));
        const bool isContinuation = ones == 1, needsContinuation = missingBytes > 0;
        if (isContinuation != needsContinuation) return false;
        if (isContinuation) {
            --missingBytes;
        } else {
            // "é" is C3 A9: C3 has two leading ones, so one byte is missing, and A9 brings the
            // count back to 0. The maximum keeps ASCII, with no leading ones, from giving -1.
            missingBytes = std::max(0, ones - 1);
        }
        onlyAscii = onlyAscii && ones == 0;
    }
    return missingBytes == 0 && !onlyAscii;
}

size_t StringUtility::StringToUTF8Bytes(std::string_view str, std::span<char> buffer) {
    if (!str.data() || buffer.empty()) return 0;
    if (str.ends_with('\0')) str.remove_suffix(1);  // It is added below in any case.
    // Leaves room for the NUL. The check for an empty buffer above keeps this subtraction from
    // wrapping. The cut counts bytes, not characters.
    const size_t copied = std::min(str.size(), buffer.size() - 1);
    std::copy_n(str.data(), copied, buffer.data());
    buffer[copied] = 0;
    buffer.back() = 0;
    // This can exceed the buffer size, which tells the caller that the text was truncated.
    return str.size() + 1;
}

size_t StringUtility::GetStringLength(std::string_view src) {
    return ToUtf16(src).size();
}

std::string StringUtility::ByteArrayToHexString(std::string_view bytes, int32_t len) {
    return HexText(len >= 0 ? bytes.substr(0, len) : bytes, "0123456789ABCDEF");
}

static int HexDigit(char digit) {
    if (digit >= 'a' && digit <= 'f') return digit - 'a' + 10;
    if (digit >= 'A' && digit <= 'F') return digit - 'A' + 10;
    if (digit >= '0' && digit <= '9') return digit - '0';
    // Accept the characters between '9' and 'A' in ASCII, such as ':', as 0.
    if (digit > '9' && digit < 'A') return 0;
    throw Error(std::string("Not a hexadecimal digit: ") + digit);
}

std::string StringUtility::HexStringToByteArray(std::string_view hex) {
    // The loop below reads two digits at a time, so an even length also keeps hex[i + 1] in range.
    if (hex.size() % 2) throw Error("Odd number of hexadecimal digits");
    std::string bytes;
    for (size_t i = 0; i < hex.size(); i += 2) {
        bytes += static_cast<char>(HexDigit(hex[i]) << 4 | HexDigit(hex[i + 1]));
    }
    return bytes;
}

std::string StringUtility::GetMD5(std::string_view input) {
    return Md5::Of(input);
}

uint32_t StringUtility::GetHashCode(std::string_view input) {
    uint32_t hash = 0;
    // Unsigned arithmetic wraps on overflow. For "ab", the hash is 97 * 33 + 98 = 3299.
    for (const uint8_t byte : input) hash = hash * 33 + byte;
    return hash;
}

std::string StringUtility::PathSeparator(std::string path) {
    std::replace(path.begin(), path.end(), '\\', '/');
    return path;
}

}  // namespace Quillory
