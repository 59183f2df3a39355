/*
 * Checks the helper functions for paths, files, times, stored integers, conversions, texts,
 * downloads, lists and geometry by comparing their results with fixed values. The tests run in a
 * fixture that first sets the time zone to UTC and the application folder to "/app", so that
 * expected dates and paths don't depend on the machine. Tests that need a service, such as assets,
 * translations or web requests, put a lambda or function into `CoreServices` and often check the
 * behaviour without it first. Where a helper logs its failure, the test picks the message up with
 * `TakeErrors`.
 */
#include "core/managers/SimpleMgrContainer.h"
#include "core/tasks/CoroutineManager.h"
#include "core/util/Conversions.h"
#include "core/util/FileFunctions.h"
#include "core/util/Fixed64.h"
#include "core/util/Geometry.h"
#include "core/util/HashFunctions.h"
#include "core/util/ListFunctions.h"
#include "core/util/PathFunctions.h"
#include "core/util/StoredStrings.h"
#include "core/util/TextFunctions.h"
#include "core/util/TimeFunctions.h"
#include "core/util/WebRequests.h"
#include "engine/application/Application.h"
#include "engine/base/Error.h"
#include "engine/files/Preferences.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

using namespace ::testing;
using namespace std::string_literals;

// The time zone belongs to the process and not to the fixture. The constructor and the destructor
// both set it to UTC, so a test may change it without affecting those that follow.
class UtilTest : public GameTest {
protected:
    UtilTest() {
        SetZone("UTC0");
        Folders::SetApplicationData("/app");
    }
    ~UtilTest() override { SetZone("UTC0"); }

    // Setting the variable isn't enough: `tzset` makes the C library read it again. In this
    // notation, a positive number lies west of Greenwich, so "TEST5" is five hours behind UTC and
    // "TEST-3" three hours ahead.
    static void SetZone(const char* zone) {
        ::setenv("TZ", zone, 1);
        ::tzset();
    }

    /// Converts a number to the 8 bytes in which scripts store it.
    static std::string Fixed(uint64_t value) { return Util::Int64ToFixed64String(value); }

    // Members are initialized before the constructor's body runs, so this path is read before
    // `SetApplicationData` is called there.
    const std::string folder = Folders::PersistentData();
};

// Dots in a name separate folders. The extension is recognized in capitals too, but the resulting
// path has it in small letters.
TEST_F(UtilTest, FindsFileByDottedName) {
    // A name without the extension ".lua" is that of a text file.
    EXPECT_EQ(Util::GetFilePath("Logic.Main.LUA", /*relative=*/false), "/app/Res/Logic/Main.lua");
    EXPECT_EQ(Util::GetFilePath("cfg.list", /*relative=*/false), "/app/Res/cfg/list.txt");
    // The relative form keeps the dots of the name and only appends the extension.
    EXPECT_EQ(Util::GetFilePath("cfg.list", /*relative=*/true), "cfg.list.txt");
}

TEST_F(UtilTest, ShortensPathsOfAssets) {
    EXPECT_EQ(Util::GetResourcePath("Assets/Resources/UI/Icon.png"), "UI/Icon");
    // Everything after the first dot of the file name is dropped here, whereas
    // `GetResReactivePath` below only removes the last extension and keeps "Icon.2".
    EXPECT_EQ(Util::GetResourcePath("Resources/UI/Icon.big.png"), "UI/Icon");
    // The result starts at the folder "Assets", wherever it is in the path. Without such a folder
    // there is nothing to return, hence the error two lines below.
    EXPECT_EQ(Util::GetAssetPath("/home/Assets/Res/a.png"), "Assets/Res/a.png");
    EXPECT_EQ(Util::GetAssetPath("Assets/Res/a.png"), "Assets/Res/a.png");
    EXPECT_THROW(Util::GetAssetPath("a/b.png"), Error);
    EXPECT_EQ(Util::GetResReactivePath("Assets/Res/UI/Icon.2.png"), "UI/Icon.2");
    EXPECT_THROW(Util::GetResReactivePath("Res/b"), Error);
    EXPECT_EQ(Util::GetFileNameWithoutExtension("a.b/c.d.txt"), "c.d");
    // The dot belongs to a folder here, so it must not be taken for the start of an extension.
    EXPECT_EQ(Util::GetFileNameWithoutExtension("a.b/c"), "c");
}

TEST_F(UtilTest, FindsContentOfApplication) {
    EXPECT_EQ(Util::StreamingAssetsPath("v.xml"), "/app/StreamingAssets/v.xml");
    EXPECT_EQ(Util::AppContentPath(), "/app/StreamingAssets/");
    // On Android, the content lies inside the application's package, so its address is a URL into
    // an archive and not a folder.
    Application::Current().platform = Platform::Android;
    EXPECT_EQ(Util::AppContentPath(), "jar:file:///app!/assets/");
}

TEST_F(UtilTest, CreateRoutineCreatesFolders) {
    // Both kinds of slashes separate names. Of "a", "b.c" and "d", the second is left out, and "d"
    // is created directly in "a".
    Util::CreateRoutine("a/b.c\\d", folder);
    EXPECT_TRUE(Files::FolderExists(folder + "/a/d")) << "should skip names with a dot, which belong to files";
}

TEST_F(UtilTest, ReadsAndWritesWholeFiles) {
    const std::string file = folder + "/new/file";
    // The three readers treat a missing file differently: an empty text, no list, or an exception.
    EXPECT_EQ(ReadAllText(file), "");
    EXPECT_EQ(ReadAllTextList(file), std::nullopt);
    EXPECT_THROW(ReadAllBytes(file), Error);

    // Texts are written in UTF-8, after a byte order mark.
    EXPECT_TRUE(WriteAllText(file, "a\r\n\nb\rc\n"));
    // `ReadAllBytes` returns the mark and the line breaks unchanged, while the line reader below
    // removes both.
    EXPECT_EQ(ReadAllBytes(file),
              "\xEF\xBB\xBF"
              "a\r\n\nb\rc\n");
    // "\r\n", "\n" and "\r" each end a line. The break at the end of the text doesn't start
    // another, empty line, so there are four lines and not five.
    EXPECT_THAT(*ReadAllTextList(file), ElementsAre("a", "", "b", "c"));

    // "é" in UTF-16 and UTF-32, in both byte orders. Each text begins with its byte order mark.
    const std::string texts[] = {"\xFF\xFE\xE9\0"s, "\xFE\xFF\0\xE9"s, "\xFF\xFE\0\0\xE9\0\0\0"s,
                                 "\0\0\xFE\xFF\0\0\0\xE9"s};
    // The mark of UTF-32 with the lowest byte first, FF FE 00 00, begins with that of UTF-16, FF
    // FE. A reader has to look for the longer one first, or it would take the third text for
    // UTF-16.
    for (const std::string& bytes : texts) {
        WriteAllBytes(file, bytes);
        EXPECT_EQ(ReadAllText(file), "é");
    }
    // `file` is a file and can't serve as a folder, so this write has to fail. It reports that by
    // its result and an error line, not by an exception.
    EXPECT_FALSE(WriteAllBytes(file + "/below", "x"));
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr(file)));
}

TEST_F(UtilTest, ReadsAssetsAsBytes) {
    // No service provides assets yet, which counts as a missing asset.
    EXPECT_THROW(ProfileLoadBytes("Data/a"), Error);
    Runtime::State<CoreServices>().assetBytes = [](const std::string& path) {
        return path == "Data/a" ? std::optional("bytes"s) : std::nullopt;
    };
    EXPECT_EQ(ProfileLoadBytes("Data/a"), "bytes");
    EXPECT_EQ(LoadByteFile("Data/a"), "bytes");
    EXPECT_THROW(LoadByteFile("Data/b"), Error);
    // `LoadByteFile` logs the path in addition to throwing. The list has one element, so the
    // failed `ProfileLoadBytes` above added no line.
    EXPECT_THAT(TakeErrors(), ElementsAre("Data/b not found! "));
}

TEST_F(UtilTest, MergesStoredSettingsWithDefaults) {
    // Moves the application folder into the persistent one, where the test can write the file with
    // the defaults.
    Folders::SetApplicationData(folder + "/app");
    EXPECT_EQ(InitFileHandler::Load("Init"), std::nullopt);
    Files::Write(folder + "/app/Resources/Init.txt", "a = 1\nb = 2\nc = 3");
    // An empty stored value counts as not set: "a" keeps its default "1" below, while "b" is
    // replaced by "two" and "c" was never stored.
    Util::SetPersistenceString("a", "");
    InitFileHandler::Save({{"b", "two"}});
    EXPECT_THAT(*InitFileHandler::Load("Init"), ElementsAre(Pair("a", "1"), Pair("b", "two"), Pair("c", "3")));
    EXPECT_EQ(Util::GetPersistenceString("d", "none"), "none");
}

TEST_F(UtilTest, WritesTextFilesOnlyToExistingFolders) {
    FileDataManager& files = FileDataManager::sharedInstance();
    // `WriteFile` doesn't create the folder. It logs an error and writes nothing, so reading still
    // finds no file once the folder exists.
    files.WriteFile(folder + "/layouts", "Default", "json", "{}");
    EXPECT_THAT(TakeErrors(), ElementsAre(EndsWith("as the directory " + folder + "/layouts does not exist")));
    Files::CreateFolder(folder + "/layouts");
    EXPECT_EQ(files.ReadFile(folder + "/layouts", "Default", "json"), std::nullopt);
    files.WriteFile(folder + "/layouts", "Default", "json", "{}");
    EXPECT_EQ(files.ReadFile(folder + "/layouts", "Default", "json"), "{}");
    EXPECT_EQ(Files::Read(folder + "/layouts/Default.json"), "{}");
}

TEST_F(UtilTest, ReadsClock) {
    SetZone("TEST-3");                 // The local time is three hours ahead of UTC, which must not matter.
    clock.SetWall(1'709'683'199'999);  // The last millisecond of a day in UTC.
    EXPECT_EQ(Util::GetTime(), 1'709'683'199'999);
    // The milliseconds are cut off, not rounded: 1709683199.999 becomes 1709683199.
    EXPECT_EQ(Util::GetTimeSeconds(), 1'709'683'199u);
    const int32_t today = Util::GetCurrentDays();
    const int64_t before = Util::GetCurSystemTimeInMs();
    EXPECT_TRUE(Util::CheckSameDay(today));
    clock.SetWall(1'709'683'200'000);
    // One millisecond later, 1709683200 / 86400 is exactly 19788, the number of the next day. In
    // the local zone, midnight was already three hours ago, so a check by local days would still
    // find the same day.
    EXPECT_FALSE(Util::CheckSameDay(today));
    EXPECT_EQ(Util::GetCurSystemTimeInMs() - before, 1);
}

TEST_F(UtilTest, FormatsDatesInLocalTime) {
    EXPECT_EQ(Util::GetDateStrYMD(0), "1970-01-01");
    SetZone("TEST5");  // The local time is five hours behind UTC.
    // The same moment is 19:00 on the previous day in this zone.
    EXPECT_EQ(Util::GetDateStrYMD(0), "1969-12-31");
    const int64_t time = 1'709'650'000;  // 2024-03-05
    EXPECT_EQ(Util::GetDateStrMD(time), "03-05");
    // Space before the number is ignored, but a letter after the digits makes the next text
    // invalid.
    EXPECT_EQ(Util::GetDateStrYMDByString(" 1709650000"), "2024-03-05");
    EXPECT_EQ(Util::GetDateStrYMDByString("17x"), "");
    EXPECT_EQ(Util::GetDateStrYMDByString1("1709650000"), "2024.03.05");
    EXPECT_EQ(Util::GetDateStrYMDByPoint(time), "2024.3.5");
    EXPECT_THROW(Util::GetDateStrYMD(INT64_MAX), Error);

    // Hundredths are cut off, so 9.9999 doesn't become 10 seconds. The float 0.29f is slightly
    // less than 0.29 and must still show 29, not 28. Minutes don't carry over into hours: 3600
    // seconds are "60:00.00".
    const std::pair<float, const char*> records[] = {
        {0.29f, "00:00.29"}, {9.9999f, "00:09.99"}, {75.28f, "01:15.28"}, {3600, "60:00.00"}};
    for (const auto& [seconds, text] : records) EXPECT_EQ(Util::GetRecordTimeString(seconds), text);
}

TEST_F(UtilTest, StoresInt64AsBytes) {
    EXPECT_EQ(Fixed(0x0102030405060708), "\x08\x07\x06\x05\x04\x03\x02\x01") << "should begin with the lowest byte";
    // Only the first eight bytes are read and the rest is ignored, but fewer than eight are an
    // error.
    EXPECT_EQ(Util::Fixed64StringToInt64(Fixed(UINT64_MAX) + "more"), UINT64_MAX);
    EXPECT_THROW(Util::Fixed64StringToInt64("1234567"), Error);
}

TEST_F(UtilTest, ConvertsStoredInt64ToAndFromText) {
    // With all 64 bits set, the value is the largest unsigned number, or -1 when read as signed.
    EXPECT_EQ(Util::Fixed64StringToString(Fixed(UINT64_MAX)), "-1") << "should print a signed number";
    EXPECT_EQ(Util::StringToFixed64String("-1"), Fixed(0)) << "should only read unsigned numbers";
    // Spaces around the number and a plus sign are accepted. This is the largest value that fits
    // into 64 bits.
    EXPECT_EQ(Util::StringToFixed64String(" +18446744073709551615 "), Fixed(UINT64_MAX));
}

TEST_F(UtilTest, StoredInt64IsPreciseIfDoubleCanRepresentIt) {
    constexpr uint64_t kLastWithoutGaps = 1ull << 53;
    // A double holds 53 significant bits, so integers up to 2^53 have no gaps. 2^53 + 1 would need
    // 54 bits and is rounded.
    EXPECT_TRUE(Util::IsFixed64StringPrecise(Fixed(kLastWithoutGaps)));
    EXPECT_FALSE(Util::IsFixed64StringPrecise(Fixed(kLastWithoutGaps + 1)));
    // Size alone doesn't matter: 2^63 has a single significant bit and is exact, whereas the
    // largest value has 64 and is rounded to 2^64.
    EXPECT_TRUE(Util::IsFixed64StringPrecise(Fixed(1ull << 63)));
    EXPECT_FALSE(Util::IsFixed64StringPrecise(Fixed(UINT64_MAX)));
}

TEST_F(UtilTest, AddsDaysToStoredTime) {
    constexpr uint64_t kDay = 86'400;
    // 86401 seconds minus one day leave 1. In the next line, 86399 minus one day would be -1.
    EXPECT_EQ(Util::GetFinishDataTime(Fixed(kDay + 1), -1), Fixed(1));
    EXPECT_THROW(Util::GetFinishDataTime(Fixed(kDay - 1), -1), Error) << "should reject times before 1970";
    // Unsigned addition would wrap around here and give 86399, a valid time early in 1970. The
    // range must therefore be checked without relying on the wrapped sum.
    EXPECT_THROW(Util::GetFinishDataTime(Fixed(UINT64_MAX), 1), Error) << "should reject times after 9999";
}

TEST_F(UtilTest, PeriodIsLongIfItExceedsOneYear) {
    constexpr uint64_t kYear = 365 * 86'400;
    // A period of exactly 365 days isn't long yet; one more second makes it so.
    EXPECT_FALSE(Util::IsLongTimeValidWithFix64(Fixed(5), Fixed(5 + kYear)));
    EXPECT_TRUE(Util::IsLongTimeValidWithFix64(Fixed(5), Fixed(6 + kYear)));
    // The end lies before the beginning. Subtracting 6 from 5 without a sign would give a huge
    // period, which must not count as long.
    EXPECT_FALSE(Util::IsLongTimeValid(6, 5));
}

TEST_F(UtilTest, HashesAndEncodes) {
    Files::Write(folder + "/file", std::string(200'000, 'x'));
    EXPECT_EQ(Util::md5file(folder + "/file"), Util::md5(std::string(200'000, 'x')));
    // A folder can't be hashed either and fails with the same kind of message as a missing file.
    for (const std::string& missing : {folder + "/none", folder}) {
        EXPECT_THAT([&] { Util::md5file(missing); }, ThrowsMessage<Error>(StartsWith("md5file() fail, error:")));
    }
    EXPECT_EQ(Util::Encode("fooba"), "Zm9vYmE=");
    // The sizes 0 to 8 cover each remainder of a division by three, and with it no, one and two
    // padding characters. Space around the text is ignored.
    for (size_t size = 0; size < 9; ++size) {
        EXPECT_EQ(Util::Decode(" " + Util::Encode(std::string(size, '\xFF')) + "\r\n"), std::string(size, '\xFF'));
    }
    // Rejected are an incomplete group of four, padding in the middle, a group that is only
    // padding, characters outside the standard alphabet, and three padding characters in a row.
    for (const char* bad : {"Zm9", "Z=9v", "Zm9v====", "Zm9-", "Zm9v----", "Z==="}) {
        EXPECT_THROW(Util::Decode(bad), Error) << bad;
    }
}

TEST_F(UtilTest, ConvertsToIntegers) {
    EXPECT_EQ(Util::Int(2.5), 2) << "should round halves to even numbers";
    EXPECT_EQ(Util::Int(3.5), 4);
    EXPECT_EQ(Util::Int(" -7 "), -7);
    EXPECT_EQ(Util::Int(true), 1);
    // This lies halfway between two integers and is rounded to the even one, -2147483648, which
    // still fits. The range thus applies to the rounded number.
    EXPECT_EQ(Util::Int(-2147483648.5), INT32_MIN);
    // No double has the value 9007199254740993, so the literal itself is already rounded to the
    // even neighbour before the call.
    EXPECT_EQ(Util::Long(9007199254740993.0), 9007199254740992);
    // A text is converted without going through a double, which couldn't hold this number exactly.
    EXPECT_EQ(Util::Long("9223372036854775807"), INT64_MAX);
}

TEST_F(UtilTest, RejectsNumbersThatDoNotFitIntegers) {
    // 2147483647.5 is rounded to the even 2147483648, one more than the largest `int32_t`.
    for (const double bad : {2147483647.5, 1e300, std::nan("")}) EXPECT_THROW(Util::Int(bad), Error) << bad;
    EXPECT_THROW(Util::Long(9223372036854775808.0), Error);
    EXPECT_THROW(Util::Int("7.5"), Error);
}

TEST_F(UtilTest, FloatRoundsToTwoDecimals) {
    // 0.125 is exact in binary and therefore a real tie, which goes to the even digit 2 and not up
    // to 0.13.
    EXPECT_EQ(Util::Float(0.125), 0.12f);
    EXPECT_EQ(Util::Float(" +1.239"), 1.24f);
    for (const char* bad : {"1,2", "+-1"}) EXPECT_THROW(Util::Float(bad), Error) << bad;
}

TEST_F(UtilTest, IsNumericAcceptsNumeralsInAnyWritingSystem) {
    // The text consists of a digit, an Arabic three, a Roman eight and a half. The point in the
    // next text isn't a numeral.
    EXPECT_TRUE(Util::IsNumeric("1٣Ⅷ½"));
    EXPECT_FALSE(Util::IsNumeric("1.5"));
    EXPECT_FALSE(Util::IsNumeric(""));
}

TEST_F(UtilTest, IsNumberAcceptsOnlyDigitsFromZeroToNine) {
    EXPECT_FALSE(Util::IsNumber("٣"));
    // An empty text passes here, unlike in `IsNumeric`, so callers that need at least one digit
    // must check for that themselves.
    EXPECT_TRUE(Util::IsNumber(""));
}

TEST_F(UtilTest, PrintsPlusSignOnlyForPositiveNumbers) {
    EXPECT_EQ(Util::PrintIntWithSign(7), "+7");
    EXPECT_EQ(Util::PrintIntWithSign(-7), "-7");
    EXPECT_EQ(Util::PrintIntWithSign(0), "-0");
}

TEST_F(UtilTest, ShiftsBits) {
    // The sign is kept when shifting to the right, so this halves the number.
    EXPECT_EQ(Util::RShift(-8, 1), -4);
    // 33 & 31 is 1, so the number is shifted by one place.
    EXPECT_EQ(Util::LShift(1, 33), 1 << 1) << "should only use the lowest five bits of the second argument";
}

TEST_F(UtilTest, SplitsAndFormatsTexts) {
    // Empty parts at both ends are dropped, and the single hyphen in "b-c" doesn't separate
    // anything.
    EXPECT_THAT(*Util::GetSplit("--a--b-c--", "--"), ElementsAre("a", "b-c"));
    EXPECT_EQ(Util::Uid("a_b_7"), "7") << "should return the text after the last underscore";
    EXPECT_EQ(Util::Uid("a7"), "a7");
    EXPECT_EQ(Util::ReplaceStr("a\\nb/nc"), "a\nb\nc") << "should replace both spellings of a line break";
    // Numbers have at most seven significant digits, large ones are written with an exponent, and
    // negative zero loses its sign.
    EXPECT_EQ(Util::Vector3ToString({1.0f / 3, 1e8f, -0.0f}), "(0.3333333,1E+08,0)");

    // `GetText` translates a key with the given table, which is "Common" by default.
    EXPECT_EQ(Util::GetText("Key"), "Key");
    Runtime::State<CoreServices>().localText = [](const std::string& key, const std::string& table) {
        return table + "." + key;
    };
    EXPECT_EQ(Util::GetText("Key"), "Common.Key");
    EXPECT_EQ(Util::GetText("Key", "Shop"), "Shop.Key");
}

// Takes the place of the web request service. It waits for a frame, so that the answer arrives
// after the call has returned. The parameters are values because the coroutine continues after the
// caller's own arguments may be gone.
static Routine Answer(TextCallback callback, TextCallback errCallback, std::string path) {
    co_await NextFrame{};
    path.empty() ? errCallback("no address") : callback("page of " + path);
}

TEST_F(UtilTest, DownloadsPagesOnceCoroutineManagerExists) {
    std::vector<std::string> heard;
    const TextCallback hear([&](const std::string& text) { heard.push_back(text); });
    Runtime::State<CoreServices>().webRequest = &Answer;
    // Without a `CoroutineManager`, nothing happens.
    Util::StartCoroutine(hear, hear, "early");
    auto& container = SceneObject::Create("Launcher").AddComponent<SimpleMgrContainer>();
    Manager::RegisterManager<CoroutineManager>("global");
    Manager::Init();
    Util::StartCoroutine(hear, hear, "a");
    Util::StartCoroutine(hear, hear, "");
    RunFrames(2);
    // "page of early" is absent, so the request made before there was a manager was dropped and
    // not kept for later.
    EXPECT_THAT(heard, ElementsAre("page of a", "no address"));
    container.Object().DestroyImmediate();
}

TEST_F(UtilTest, RemovesFromListsAndShufflesThem) {
    std::vector<std::string> bytes = {"a", "b", "", "b"};
    // Only the first "b" is removed; the one at the end stays.
    Util::ListRemove(bytes, "b");
    Util::ListRemove(bytes, {});  // Nil, which isn't the same as an empty text.
    EXPECT_THAT(bytes, ElementsAre("a", "", "b"));
    Util::ListRemove(bytes, "");
    EXPECT_THAT(bytes, ElementsAre("a", "b"));

    std::vector<int64_t> numbers(100);
    for (size_t i = 0; i < numbers.size(); ++i) numbers[i] = i;
    const auto sorted = numbers;
    Util::ListRandom(numbers);
    // A fair shuffle of 100 different numbers leaves them in order with a chance of 1 in 100!, so
    // this doesn't fail by accident in practice.
    EXPECT_NE(numbers, sorted);
    EXPECT_THAT(numbers, UnorderedElementsAreArray(sorted));
}

TEST_F(UtilTest, FindsOutWhetherSegmentsTouch) {
    // Two segments, from `a` to `b` and from `c` to `d`.
    const struct {
        Vector2 a, b, c, d;
        bool touch;
    } segments[] = {
        {{0, 0}, {2, 2}, {0, 2}, {2, 0}, true},   // They cross.
        {{0, 0}, {2, 2}, {2, 0}, {0, 2}, true},   // The same with the ends swapped.
        {{0, 0}, {1, 1}, {1, 1}, {2, 0}, true},   // They have a common end.
        {{0, 0}, {1, 0}, {2, 0}, {3, 0}, false},  // They are on the same line, but apart.
        {{0, 0}, {1, 1}, {2, 0}, {2, 9}, false},  // The first one is too short.
    };
    // In the last case, the line through `a` and `b` would meet the second segment at (2, 2), but
    // the first segment already ends at (1, 1).
    for (const auto& [a, b, c, d, touch] : segments) {
        EXPECT_EQ(Util::FasterLineSegmentIntersection(a, b, c, d), touch);
    }
}

TEST_F(UtilTest, VectorsAreSimilarWithinOneMillionthOfTheirValues) {
    // The allowed difference grows with the values: 0.0000005 at 1 and 0.0005 at 1000 are the same
    // fraction. Two equal zeros also pass.
    EXPECT_TRUE(Util::IsSimilarity(Vector3{1, 0, 1000}, Vector3{1.0000005f, 0, 1000.0005f}));
    EXPECT_FALSE(Util::IsSimilarity(Vector2{0, 0}, Vector2{0, 1e-7f})) << "nothing should be similar to 0";
}

TEST_F(UtilTest, FindsGridCellOfPosition) {
    // A cell of the grid is a single number. Rows are counted downwards from the top left corner.
    constexpr float kLeft = 0, kTop = 0;
    constexpr int32_t kColumn = 3, kRow = 2;
    // 3.5 lies in column 3, and 2.2 below the top is row 2, which gives 3 * 65536 + 2 = 196610.
    // The third coordinate has no influence.
    EXPECT_EQ(Util::WorldPositionToGrid({3.5f, -2.2f, 9}, kLeft, kTop), kColumn * 65536 + kRow);
}

TEST_F(UtilTest, CreatesMatrixFromTwelveHundredths) {
    // The list contains three values for each row.
    const auto matrix = Util::MatrixConstructor({100, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 1200});
    // The values are hundredths, so 100 becomes 1 and 2 becomes 0.02. The fourth element of the
    // row isn't in the list and is 0.
    EXPECT_THAT(matrix[0], ElementsAre(1, 0.02f, 0.03f, 0));
    EXPECT_THAT(matrix[3], ElementsAre(0.1f, 0.11f, 12, 0));

    const auto identity = Util::MatrixConstructor(std::vector<int32_t>(11));
    EXPECT_EQ(identity[3][3], 1) << "should return the identity for any other number of values";
    EXPECT_THAT(TakeErrors(), ElementsAre("Matrix Construcotr Error input is not match"));
}

}  // namespace Quillory
