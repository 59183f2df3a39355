#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Quillory {

class Label;

/// Helpers for texts and for byte buffers that hold texts. Byte buffers are strings of any bytes; one without data is
/// absent.
class StringUtility {
public:
    // Byte buffers as C strings.

    /// The length up to the terminator, or of the whole buffer.
    static size_t strlen(std::string_view str, char endFlag = 0);
    /// Whether two buffers are equal as far as the shorter one reaches.
    static bool strcmp(std::string_view srcbuf1, std::string_view srcbuf2);
    static bool strcpy(std::string& destbuf, std::string_view srcbuf);

    /// The same bytes as numbers with a sign, and back.
    static std::vector<int8_t> BytesArrayToSByte(std::span<const uint8_t> str) { return {str.begin(), str.end()}; }
    static std::vector<uint8_t> SByteArrayToByte(std::span<const int8_t> str) { return {str.begin(), str.end()}; }

    // UTF-8 and its checks.

    /// The text before the terminator, with U+FFFD for what is no UTF-8.
    static std::string UTF8BytesToString(std::string_view str, bool replaceInvalid = false);
    static std::string UTF8BytesToString(std::string_view str, char endFlag, bool replaceInvalid = false);
    /// The text of a buffer whose encoding is not known; every text that reaches us is UTF-8.
    static std::string AutoCJK936_UTF8BytesToString(std::string_view str);
    /// The text with a box for each character beyond U+FFFF.
    static std::string ReplaceInvalidChar(std::string_view text);
    /// Whether the bytes are well-formed UTF-8 with at least one character that is not ASCII.
    static bool IsUTF8(std::string_view buffer);
    /// Puts the text and a NUL into the buffer, cut to its size. Returns the size that the whole needs.
    static size_t StringToUTF8Bytes(std::string_view str, std::span<char> buffer);
    /// The length of the text in UTF-16 units.
    static size_t GetStringLength(std::string_view src);

    // Durations and dates. Times are seconds, dates count them since 1970.

    /// A duration as "01 : 02 : 05"; whole days are dropped.
    static std::string GetFormatTime(float time, std::string_view spliter = " : ");
    /// A duration as "01:02:05"; whole days are dropped.
    static std::string GetCloseFormatTime(float time);
    /// A duration as "100:00:00"; the hours go on beyond a day.
    static std::string GetFormatTimeString(int32_t timeInSeconds);
    static std::string GetFormatDate(double time, std::string_view spliter);
    /// Date and time as "2024-03-05 07:08:9" in local time.
    static std::string GetFormatDate(int32_t time);
    static std::string GetFormatDateUTC(int32_t time);
    static std::string GetFormatDateWithTime(double time, std::string_view spliter);
    static std::string GetFormatDayNum(uint64_t time);

    // Hexadecimal.

    /// The first `len` bytes as digits. A length that is negative or too large means the whole buffer.
    static std::string ByteArrayToHexString(std::string_view bytes, int32_t len);
    /// The bytes behind hexadecimal digits. Throws `Error` for an odd length and for what is no digit.
    static std::string HexStringToByteArray(std::string_view hex);

    // Lists inside a text.

    /// Splits at any of the characters, but not inside double quotes, which are dropped. Gives no empty pieces.
    static std::vector<std::string> StringSplit(std::string_view str, std::string_view sChars);
    /// The pairs of a text like "1|2;3|4"; those that are no numbers are left out.
    static std::unordered_map<int32_t, int32_t> ByteToDictionary(std::string_view context);
    /// The numbers of a text like "1|2|3"; throws `Error` for what is no number.
    static std::vector<int32_t> ByteToIntList(std::string_view context);

    // Texts as the UI shows them. ASCII characters are one unit wide, others two.

    static int GetByteLength(char16_t ch) { return ch < 0x80 ? 1 : 2; }
    static std::string GetDisplayName(const std::string& str, const Label* textComp, int32_t limitNum = 16);
    static std::string GetLimitStr(const std::string& str, int32_t limitCharNum);
    static bool CanDisplay(char16_t c, const Label* textComp);
    /// The text with a box for each UTF-16 unit that the component's font lacks; two boxes side by side become one.
    static std::string ReplaceCantDisplayChar(const std::string& str, const Label* textComp);
    static std::string ReplaceEmoji(const std::string& str);
    /// How many units the emoji at that place takes: 2, or 0 when there is none.
    static int IsEmoji(std::u16string_view str, size_t idx);
    /// The text up to its first U+FFFD.
    static std::string CutOffDisableChar(const std::string& str);
    /// The number as a text, with one decimal if that is not 0.
    static std::string ClipFloatString(float number);

    static std::string GetMD5(std::string_view input);
    static uint32_t GetHashCode(std::string_view input);
    static std::string PathSeparator(std::string path);
};

}  // namespace Quillory
