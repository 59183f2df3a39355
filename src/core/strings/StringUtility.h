#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Quillory {

class Label;

/// Helpers for strings, and for byte buffers that contain strings. Byte buffers are passed as strings too; a string
/// without data stands for a null buffer.
class StringUtility {
public:
    // Functions for byte buffers that contain C strings.

    /// Returns the length up to the terminator, or of the whole buffer if there is none.
    static size_t strlen(std::string_view str, char endFlag = 0);
    /// Whether the buffers are equal up to the length of the shorter one.
    static bool strcmp(std::string_view srcbuf1, std::string_view srcbuf2);
    static bool strcpy(std::string& destbuf, std::string_view srcbuf);

    /// Convert between signed and unsigned bytes.
    static std::vector<int8_t> BytesArrayToSByte(std::span<const uint8_t> str) { return {str.begin(), str.end()}; }
    static std::vector<uint8_t> SByteArrayToByte(std::span<const int8_t> str) { return {str.begin(), str.end()}; }

    // Functions for UTF-8 text.

    /// Returns the text before the terminator. Invalid UTF-8 becomes U+FFFD. If `replaceInvalid` is true, characters
    /// beyond U+FFFF are replaced with boxes (□).
    static std::string UTF8BytesToString(std::string_view str, bool replaceInvalid = false);
    static std::string UTF8BytesToString(std::string_view str, char endFlag, bool replaceInvalid = false);
    /// Converts a buffer of unknown encoding. Assumes UTF-8, because the game never receives anything else.
    static std::string AutoCJK936_UTF8BytesToString(std::string_view str);
    /// Replaces each character beyond U+FFFF with a box (□).
    static std::string ReplaceInvalidChar(std::string_view text);
    /// Whether the bytes look like UTF-8 and contain at least one character that is not ASCII.
    static bool IsUTF8(std::string_view buffer);
    /// Copies the text and a terminating NUL to the buffer, truncated to its size. The last byte of the buffer is
    /// always set to 0, too. Returns the size that the whole text needs, including the NUL.
    static size_t StringToUTF8Bytes(std::string_view str, std::span<char> buffer);
    /// Returns the length in UTF-16 units.
    static size_t GetStringLength(std::string_view src);

    // Time formatting. Durations are in seconds, dates in seconds since 1970.

    /// Formats a duration as "01 : 02 : 05". Whole days are dropped.
    static std::string GetFormatTime(float time, std::string_view spliter = " : ");
    /// Formats a duration as "01:02:05". Whole days are dropped.
    static std::string GetCloseFormatTime(float time);
    /// Formats a duration as "100:00:00". Hours can exceed a day.
    static std::string GetFormatTimeString(int32_t timeInSeconds);
    static std::string GetFormatDate(double time, std::string_view spliter);
    /// Formats local date and time as "2024-03-05 07:08:9".
    static std::string GetFormatDate(int32_t time);
    static std::string GetFormatDateUTC(int32_t time);
    static std::string GetFormatDateWithTime(double time, std::string_view spliter);
    static std::string GetFormatDayNum(uint64_t time);

    // Conversions to and from hexadecimal strings.

    /// Converts the first `len` bytes to hexadecimal digits. If `len` is negative or too large, converts all bytes.
    static std::string ByteArrayToHexString(std::string_view bytes, int32_t len);
    /// Throws `Error` if the length is odd or a digit is invalid.
    static std::string HexStringToByteArray(std::string_view hex);

    // Functions that parse lists.

    /// Splits at any of the characters in `sChars`, except inside double quotes. Drops the quotes and empty parts.
    static std::vector<std::string> StringSplit(std::string_view str, std::string_view sChars);
    /// Parses pairs of numbers such as "1|2;3|4". Skips invalid pairs.
    static std::unordered_map<int32_t, int32_t> ByteToDictionary(std::string_view context);
    /// Parses numbers such as "1|2|3". Throws `Error` if one is invalid.
    static std::vector<int32_t> ByteToIntList(std::string_view context);

    // Functions for UI text. In length limits, ASCII characters count as 1 and all others as 2.

    static int GetByteLength(char16_t ch) { return ch < 0x80 ? 1 : 2; }
    static std::string GetDisplayName(const std::string& str, const Label* textComp, int32_t limitNum = 16);
    static std::string GetLimitStr(const std::string& str, int32_t limitCharNum);
    static bool CanDisplay(char16_t c, const Label* textComp);
    /// Replaces each UTF-16 unit that the label's font lacks with a box (□). Two adjacent boxes become one.
    static std::string ReplaceCantDisplayChar(const std::string& str, const Label* textComp);
    static std::string ReplaceEmoji(const std::string& str);
    /// Returns the length of the emoji at `idx` in UTF-16 units: 2, or 0 if there is none. Emoji with a single unit
    /// aren't recognised.
    static int IsEmoji(std::u16string_view str, size_t idx);
    /// Truncates the text at the first U+FFFD and appends "...".
    static std::string CutOffDisableChar(const std::string& str);
    /// Formats the number with one decimal, which is omitted if it is 0.
    static std::string ClipFloatString(float number);

    static std::string GetMD5(std::string_view input);
    static uint32_t GetHashCode(std::string_view input);
    static std::string PathSeparator(std::string path);
};

}  // namespace Quillory
