/*
 * Tests for the string helpers and for the neighbouring readers, checksums and buffer functions.
 * Most cases pass a literal and compare the result, with the edge cases next to the plain ones.
 * The fixture sets the time zone around each test, since formatted dates depend on it. Where a
 * function reports an error without throwing, the test collects it with TakeErrors.
 */
#include "core/strings/StringUtility.h"

#include <gmock/gmock.h>

#include "core/strings/ByteReader.h"
#include "core/strings/Crc32.h"
#include "core/strings/NoAllocStrings.h"
#include "core/strings/StringFunctions.h"
#include "core/strings/Utf16.h"
#include "engine/base/Error.h"
#include "engine/testing/GameTest.h"
#include "engine/text/InstalledFonts.h"
#include "engine/text/Text.h"

namespace Quillory {

using namespace ::testing;
using namespace std::string_literals;
using Strings = StringUtility;

// The time zone belongs to the whole process, so it is set to UTC before each test and again after
// it. A test can then change it without affecting the next one.
class StringUtilityTest : public GameTest {
protected:
    StringUtilityTest() { SetZone("UTC0"); }
    ~StringUtilityTest() override { SetZone("UTC0"); }

    // The C library may keep using the previous zone until tzset reads the variable again.
    static void SetZone(const char* zone) {
        ::setenv("TZ", zone, 1);
        ::tzset();
    }
};

// Converts all characters up to U+0FFF, and every 257th after them.
TEST_F(StringUtilityTest, ConvertsAllCharactersBetweenUtf8AndUtf16) {
    std::u16string all;
    // From U+1000 on, a step of 257 changes the lowest byte and the one above it together, so the
    // sample varies in both without visiting each character.
    for (char32_t code = 0; code < 0x110000; code += code < 0x1000 ? 1 : 257) {
        const bool isSurrogate = code >= 0xD800 && code < 0xE000;
        // A lone surrogate isn't a character. It would come back as U+FFFD and break the
        // comparison below.
        if (isSurrogate) continue;
        if (code < 0x10000) {
            all += static_cast<char16_t>(code);
        } else {
            // Characters beyond U+FFFF consist of two surrogates.
            all += static_cast<char16_t>(0xD7C0 + (code >> 10));
            // 0xD7C0 is 0xD800 less 0x40, which takes off the 0x10000 that the encoding subtracts.
            // For U+1F600, the first half is 0xD7C0 + 0x7D = 0xD83D, and the second is 0xDC00 |
            // 0x200 = 0xDE00.
            all += static_cast<char16_t>(0xDC00 | (code & 0x3FF));
        }
    }
    EXPECT_EQ(ToUtf16(ToUtf8(all)), all);
}

TEST_F(StringUtilityTest, ReplacesInvalidCharacters) {
    // A correct beginning that breaks off, such as E2 82, gives a single U+FFFD. Where the first
    // or second byte already rules out a valid character, as in ED A0 80, each byte gives its own.
    const std::pair<std::string, std::u16string> broken[] = {
        {"a\x80z", u"a\uFFFDz"},                            // continuation byte without a first byte
        {"\xE2\x82z", u"\uFFFDz"},                          // truncated in the middle of the text
        {"\xE2\x82", u"\uFFFD"},                            // truncated at the end of the text
        {"\xC0\x80", u"\uFFFD\uFFFD"},                      // overlong encoding
        {"\xED\xA0\x80", u"\uFFFD\uFFFD\uFFFD"},            // surrogate
        {"\xF4\x90\x80\x80", u"\uFFFD\uFFFD\uFFFD\uFFFD"},  // beyond U+10FFFF
    };
    for (const auto& [bytes, units] : broken) EXPECT_EQ(ToUtf16(bytes), units);
    constexpr char16_t kFirstHalfOfPair = 0xD83D;
    EXPECT_EQ(ToUtf8(std::u16string{u'a', kFirstHalfOfPair}), "a\uFFFD");
}

TEST_F(StringUtilityTest, FindsLengthOfNullTerminatedString) {
    // The s suffix keeps the characters after the embedded null. A plain literal would end there
    // when it is converted to a view.
    EXPECT_EQ(Strings::strlen("ab\0c"s), 2u);
    EXPECT_EQ(Strings::strlen("ab"), 2u);
    EXPECT_EQ(Strings::strlen("ab;c", /*endFlag=*/';'), 2u);
}

TEST_F(StringUtilityTest, ComparesBuffersUpToLengthOfShorterOne) {
    EXPECT_TRUE(Strings::strcmp("abc", "abcdef"));
    // Without the check for null, zero bytes would be compared and the two would count as equal.
    EXPECT_FALSE(Strings::strcmp({}, "abc")) << "a null buffer should differ from all others";
}

TEST_F(StringUtilityTest, ReadsNullTerminatedUtf8) {
    EXPECT_EQ(Strings::UTF8BytesToString("a\xFF\0b"s), "a\uFFFD") << "should replace invalid bytes";
    // Each emoji gives one box here, although it has two UTF-16 units, and the boxes aren't
    // merged.
    EXPECT_EQ(Strings::UTF8BytesToString("a😀😀;b", /*endFlag=*/';', /*replaceInvalid=*/true), "a□□")
        << "should replace characters beyond U+FFFF on request";
}

TEST_F(StringUtilityTest, DistinguishesUtf8FromAsciiAndInvalidBytes) {
    EXPECT_TRUE(Strings::IsUTF8("é"));
    // In order: only ASCII, a first byte without its continuation, a continuation byte without a
    // first byte, and no bytes at all.
    for (const char* bytes : {"abc", "\xC3", "\x80", ""}) EXPECT_FALSE(Strings::IsUTF8(bytes)) << bytes;
}

// `StringToUTF8Bytes` returns the size of the whole text with its terminator.
TEST_F(StringUtilityTest, WritesNullTerminatedUtf8) {
    // The question marks reveal which bytes were written. After "a", the third byte still holds
    // its mark.
    std::array<char, 4> buffer = {'?', '?', '?', '?'};
    EXPECT_EQ(Strings::StringToUTF8Bytes("a", buffer), 2u);
    EXPECT_EQ(std::string(buffer.data(), 4), "a\0?\0"s) << "should always clear the last byte, too";
    // The text's own NUL is not counted twice: 6 letters and one terminator make 7.
    EXPECT_EQ(Strings::StringToUTF8Bytes("abcdef\0"s, buffer), 7u);
    EXPECT_STREQ(buffer.data(), "abc") << "should truncate the text";
}

TEST_F(StringUtilityTest, FormatsDurations) {
    EXPECT_EQ(Strings::GetFormatTime(3725), "01 : 02 : 05");
    // 90000 seconds are 25 hours, and 25 % 24 leaves 1.
    EXPECT_EQ(Strings::GetFormatTime(90000), "01 : 00 : 00") << "should drop whole days";
    EXPECT_EQ(Strings::GetCloseFormatTime(59.9996f), "00:01:00");
    EXPECT_EQ(Strings::GetFormatTimeString(3725), "01:02:05");
    EXPECT_EQ(Strings::GetFormatTimeString(360000), "100:00:00") << "this format has no days";
    // One second before three full days, only two days have passed.
    EXPECT_EQ(Strings::GetFormatDayNum(86400 * 3 - 1), "2");
}

TEST_F(StringUtilityTest, FormatsDatesInLocalTime) {
    // In POSIX zone strings the offset is what must be added to local time to get UTC, hence the
    // minus sign.
    SetZone("TEST-2");  // The local time is two hours ahead of UTC.
    // The seconds have no leading zero.
    EXPECT_EQ(Strings::GetFormatDateUTC(0), "1970-01-01 00:00:0");
    // With a single argument, the overload for whole seconds is chosen, which prints the time as
    // well. A separator selects the one that prints only the date.
    EXPECT_EQ(Strings::GetFormatDate(9), "1970-01-01 02:00:9");

    // Single precision would round the last second of a day up to the next day.
    constexpr int64_t kMidnight = 1'709'676'000;
    // kMidnight is 22:00 in UTC, so the day changes here only in the zone set above.
    EXPECT_EQ(Strings::GetFormatDate(kMidnight - 1, "/"), "2024/03/05");
    EXPECT_EQ(Strings::GetFormatDate(kMidnight, "/"), "2024/03/06");
    EXPECT_EQ(Strings::GetFormatDateWithTime(kMidnight - 1, "."), "2024.03.05   23 : 59");
    EXPECT_THROW(Strings::GetFormatDate(1e18, "-"), Error);
}

TEST_F(StringUtilityTest, ReadsAndWritesHexadecimalDigits) {
    EXPECT_EQ(Strings::ByteArrayToHexString("\x0A\xFF", 1), "0A");
    EXPECT_EQ(Strings::ByteArrayToHexString("\x0A\xFF", -1), "0AFF");
    EXPECT_EQ(Strings::HexStringToByteArray("0aFf"), "\x0A\xFF");
    // These fail for different reasons: an odd length, a letter after F, and the character just
    // before '0' in ASCII. "é" has two bytes, so it passes the length check and fails at its first
    // byte.
    for (const char* bad : {"0af", "0g", "/0", "é"}) EXPECT_THROW(Strings::HexStringToByteArray(bad), Error) << bad;
}

TEST_F(StringUtilityTest, SplitFieldsKeepsEmptyFields) {
    // Four separators give five fields, including the empty ones at both ends.
    EXPECT_THAT(SplitFields("|a||b|", '|'), ElementsAre("", "a", "", "b", ""));
    EXPECT_THAT(SplitFields("", '|'), ElementsAre(""));
}

TEST_F(StringUtilityTest, SplitTextSkipsEmptyParts) {
    EXPECT_THAT(SplitText("--a--b-c--", "--"), ElementsAre("a", "b-c"));
    // An empty separator never matches, so the text stays in one piece.
    EXPECT_THAT(SplitText("a|b", ""), ElementsAre("a|b"));
    EXPECT_THAT(SplitText("", "|"), ElementsAre());
}

TEST_F(StringUtilityTest, IgnoresSeparatorsInsideDoubleQuotes) {
    EXPECT_THAT(Strings::StringSplit("a;\"b;c\";;d", ";"), ElementsAre("a", "b;c", "d"));
    // An opening quote doesn't end a part, so "a" is joined with the quoted "b|". The closing
    // quote does, which is why "c" stands alone.
    EXPECT_THAT(Strings::StringSplit("a\"b|\"c|;d", ";|"), ElementsAre("ab|", "c", "d"));
}

TEST_F(StringUtilityTest, ReadsListsOfNumbers) {
    EXPECT_THAT(Strings::ByteToIntList("1||-2|"), ElementsAre(1, -2));
    // The second number doesn't fit into 32 bits, which counts as invalid rather than being cut
    // off.
    EXPECT_THROW(Strings::ByteToIntList("1|99999999999"), Error);
}

TEST_F(StringUtilityTest, ReadsPairsOfNumbers) {
    // Spaces around a number and a plus sign are accepted.
    EXPECT_THAT(Strings::ByteToDictionary("1| 5 ;+6|-6"), UnorderedElementsAre(Pair(1, 5), Pair(6, -6)));
    EXPECT_THAT(Strings::ByteToDictionary("1|2;1|5"), ElementsAre(Pair(1, 5))) << "the last value of a key counts";
    // "4||4" is skipped because its second field is empty. The third field isn't used in its
    // place.
    EXPECT_THAT(Strings::ByteToDictionary("1|5;3|x;4||4"), ElementsAre(Pair(1, 5))) << "invalid pairs are skipped";
    EXPECT_THAT(Strings::ByteToDictionary("1|5\0;7|7"s), ElementsAre(Pair(1, 5))) << "a null character ends the list";
}

TEST_F(StringUtilityTest, TruncatesNamesToWidth) {
    // Each case holds the text, the limit and the expected result. With a limit of 5, the emoji
    // must count as more than 2: otherwise "a😀bc" would have a width of exactly 5 and stay whole.
    const std::tuple<const char*, int, const char*> cases[] = {
        {"abcdef", 4, "abc..."}, {"abcdef", 6, "abcdef"}, {"中文中文中", 6, "中文..."},
        {"中文", 1, "..."},      {"abc", -5, "..."},      {"", 0, ""},
        {"a😀bc", 5, "a..."},
    };
    for (const auto& [text, limit, expected] : cases) EXPECT_EQ(Strings::GetLimitStr(text, limit), expected) << text;
}

TEST_F(StringUtilityTest, ReplacesCharactersMissingInFont) {
    Text& label = SceneObject::Create("Name").AddComponent<Text>();
    EXPECT_EQ(Strings::ReplaceCantDisplayChar("a中", &label), "a中") << "the default font should include Chinese";

    // This font has no Chinese characters, emoji or accents without a letter.
    label.SetFont(std::make_shared<Font>(Font::Faces{InstalledFonts::Open(InstalledFonts::kRegular)}));
    // The emoji gives two boxes, one for each surrogate, and the accent gives a third. The first
    // two merge into one and the third remains, so two are left. The line break is kept.
    EXPECT_EQ(Strings::ReplaceCantDisplayChar("a中b\n😀\u0301c", &label), "a□b\n□□c");
    EXPECT_TRUE(Strings::CanDisplay(u'a', &label));
    EXPECT_FALSE(Strings::CanDisplay(u'\u0301', &label));

    // Names are also shortened to a maximum width. Here, "ab□" has the maximum width of 4, because "□" counts as 2. In
    // a longer name, "..." replaces the last character that would fit.
    EXPECT_EQ(Strings::GetDisplayName("ab中cd", &label, /*limitNum=*/4), "ab...");
}

TEST_F(StringUtilityTest, NameWithoutLabelStaysUnchanged) {
    // The name has a width of 3, so without a label the limit is ignored as well.
    EXPECT_EQ(Strings::GetDisplayName("a中", /*textComp=*/nullptr, /*limitNum=*/1), "a中");
}

TEST_F(StringUtilityTest, ReplacesEmoji) {
    EXPECT_EQ(Strings::ReplaceEmoji("a😀"), "a□");
    // The digit and the combining keycap U+20E3 are replaced together, by a single box.
    EXPECT_EQ(Strings::ReplaceEmoji("a🤔1\u20E3"), "a🤔□") << "should keep U+1F914, which is outside the range";
    EXPECT_EQ(Strings::CutOffDisableChar("ab\uFFFDcd"), "ab...");
}

TEST_F(StringUtilityTest, FormatsNumbersAndHashes) {
    // 0.25 lies halfway and is rounded away from zero. -0.04 is rounded to zero and must not keep
    // its minus sign.
    const std::pair<float, const char*> numbers[] = {{2.0f, "2"},  {2.5f, "2.5"},  {100.0f, "100"},
                                                     {3.04f, "3"}, {0.25f, "0.3"}, {-0.04f, "0"}};
    for (const auto& [number, text] : numbers) EXPECT_EQ(Strings::ClipFloatString(number), text);
    // 97 * 33 + 98 = 3299, and 3299 * 33 + 99 = 108966.
    EXPECT_EQ(Strings::GetHashCode("abc"), 108966u);
    EXPECT_EQ(Strings::GetMD5(""), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(Strings::PathSeparator("a\\b\\\\c"), "a/b//c");
    EXPECT_EQ(GetCRC32::crcMake(""), 0xFFFFFFFF);
    EXPECT_EQ(GetCRC32::crcMake("abc"), 0x262A3D24u);
    EXPECT_EQ(GetCRC32::crcMake("123456789"), 0x8152A388u);
}

TEST_F(StringUtilityTest, ReadsKeysAndValues) {
    ByteReader lines("// comment\r\na = 1\r\n\r\nb=x=y\r\nc=\r\n=e\r\nd = two\\nlines"s);
    // Only the first '=' separates, so "x=y" stays whole. Lines that lack a key or a value add no
    // entry, and a written \n in a value becomes a line break.
    EXPECT_THAT(lines.ReadDictionary(), ElementsAre(Pair("a", "1"), Pair("b", "x=y"), Pair("d", "two\nlines")));
    ByteReader empty("\n\n");
    // With false, an empty line is returned as it is. The default skips the remaining one and
    // reaches the end.
    EXPECT_EQ(empty.ReadLine(false), "");
    EXPECT_EQ(empty.ReadLine(), std::nullopt);
    EXPECT_FALSE(empty.canRead());
    EXPECT_THROW(ByteReader::Open("/no/such/file"), Error);
}

TEST_F(StringUtilityTest, ConcatenatesOnlyUpToMaximumLength) {
    std::string buffer = "before";
    // The result would have 4 characters. It is refused as a whole, and the buffer keeps its old
    // text.
    StringHelper::ConcateNoAlloc("ab", "cd", buffer, /*nBufferSize=*/3);
    EXPECT_EQ(buffer, "before");
    EXPECT_THAT(TakeErrors(), ElementsAre("string buffer overrun!"));
    // Exactly 4 characters fit, so the limit includes no terminator.
    StringHelper::ConcateNoAlloc("ab", "cd", buffer, /*nBufferSize=*/4);
    EXPECT_EQ(buffer, "abcd");
}

TEST_F(StringUtilityTest, CopiesTextBeforeSeparator) {
    std::string buffer = "before";
    constexpr int kMaxLength = 4;
    EXPECT_TRUE(StringHelper::FirstOfNoAlloc("name.ext", '.', buffer, kMaxLength));
    EXPECT_EQ(buffer, "name");
    // Text that is too long leaves the buffer alone, whereas a missing separator clears it below.
    EXPECT_FALSE(StringHelper::FirstOfNoAlloc("longer.ext", '.', buffer, kMaxLength));
    EXPECT_EQ(buffer, "name");
    EXPECT_THAT(TakeErrors(), ElementsAre("string buffer overrun!"));
    EXPECT_FALSE(StringHelper::FirstOfNoAlloc("name", '.', buffer, kMaxLength));
    EXPECT_EQ(buffer, "") << "should be cleared if there is no separator";
    EXPECT_TRUE(StringHelper::FirstOfNoAlloc("", '.', buffer, kMaxLength)) << "an empty text needs no separator";
}

TEST_F(StringUtilityTest, EncodesHeadOfFrameWithLowestByteFirst) {
    std::array<uint8_t, 8> head;
    StringHelper::Encode(head, /*nMsgLen=*/20, /*nMsgId=*/0x10011);
    // The length 20 is 0x14 and fills the first four bytes. The id 0x10011 fills the other four as
    // 11 00 01 00.
    EXPECT_THAT(head, ElementsAre(0x14, 0, 0, 0, 0x11, 0, 1, 0));
}

}  // namespace Quillory
