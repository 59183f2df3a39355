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

class UtilTest : public GameTest {
protected:
    UtilTest() {
        SetZone("UTC0");
        Folders::SetApplicationData("/app");
    }
    ~UtilTest() override { SetZone("UTC0"); }

    static void SetZone(const char* zone) {
        ::setenv("TZ", zone, 1);
        ::tzset();
    }

    const std::string folder = Folders::PersistentData();
};

TEST_F(UtilTest, BuildsAndSplitsPaths) {
    // The application's data folder is "/app".
    const std::pair<std::string, const char*> cases[] = {
        // Dots separate folders. A name without the extension ".lua" is that of a text file.
        {Util::GetFilePath("Logic.Main.LUA", /*relative=*/false), "/app/Res/Logic/Main.lua"},
        {Util::GetFilePath("cfg.list", /*relative=*/false), "/app/Res/cfg/list.txt"},
        {Util::GetFilePath("cfg.list", /*relative=*/true), "cfg.list.txt"},
        {Util::GetResourcePath("Assets/Resources/UI/Icon.png"), "UI/Icon"},
        {Util::GetResourcePath("Resources/UI/Icon.big.png"), "UI/Icon"},
        {Util::GetAssetPath("/home/Assets/Res/a.png"), "Assets/Res/a.png"},
        {Util::GetAssetPath("Assets/Res/a.png"), "Assets/Res/a.png"},
        {Util::GetResReactivePath("Assets/Res/UI/Icon.2.png"), "UI/Icon.2"},
        {Util::GetFileNameWithoutExtension("a.b/c.d.txt"), "c.d"},
        {Util::GetFileNameWithoutExtension("a.b/c"), "c"},
        {Util::StreamingAssetsPath("v.xml"), "/app/StreamingAssets/v.xml"},
        {Util::AppContentPath(), "/app/StreamingAssets/"},
    };
    for (const auto& [path, expected] : cases) EXPECT_EQ(path, expected);
    EXPECT_THROW(Util::GetAssetPath("a/b.png"), Error);
    EXPECT_THROW(Util::GetResReactivePath("Res/b"), Error);

    Application::Current().platform = Platform::Android;
    EXPECT_EQ(Util::AppContentPath(), "jar:file:///app!/assets/");

    // `CreateRoutine` creates folders. It skips names with a dot, which are assumed to be files.
    Util::CreateRoutine("a/b.c\\d", folder);
    EXPECT_TRUE(Files::FolderExists(folder + "/a/d"));
}

TEST_F(UtilTest, ReadsAndWritesWholeFiles) {
    const std::string file = folder + "/new/file";
    EXPECT_EQ(ReadAllText(file), "");
    EXPECT_EQ(ReadAllTextList(file), std::nullopt);
    EXPECT_THROW(ReadAllBytes(file), Error);

    // Texts are written in UTF-8, after a byte order mark.
    EXPECT_TRUE(WriteAllText(file, "a\r\n\nb\rc\n"));
    EXPECT_EQ(ReadAllBytes(file),
              "\xEF\xBB\xBF"
              "a\r\n\nb\rc\n");
    EXPECT_THAT(*ReadAllTextList(file), ElementsAre("a", "", "b", "c"));

    // "é" in UTF-16 and UTF-32, in both byte orders. Each text begins with its byte order mark.
    const std::string texts[] = {"\xFF\xFE\xE9\0"s, "\xFE\xFF\0\xE9"s, "\xFF\xFE\0\0\xE9\0\0\0"s,
                                 "\0\0\xFE\xFF\0\0\0\xE9"s};
    for (const std::string& bytes : texts) {
        WriteAllBytes(file, bytes);
        EXPECT_EQ(ReadAllText(file), "é");
    }
    EXPECT_FALSE(WriteAllBytes(file + "/below", "x"));
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr(file)));
}

TEST_F(UtilTest, ReadsAssetsAsBytes) {
    EXPECT_THROW(ProfileLoadBytes("Data/a"), Error);
    Runtime::State<CoreServices>().assetBytes = [](const std::string& path) {
        return path == "Data/a" ? std::optional("bytes"s) : std::nullopt;
    };
    EXPECT_EQ(ProfileLoadBytes("Data/a"), "bytes");
    EXPECT_EQ(LoadByteFile("Data/a"), "bytes");
    EXPECT_THROW(LoadByteFile("Data/b"), Error);
    EXPECT_THAT(TakeErrors(), ElementsAre("Data/b not found! "));
}

TEST_F(UtilTest, MergesStoredSettingsWithDefaults) {
    Folders::SetApplicationData(folder + "/app");
    EXPECT_EQ(InitFileHandler::Load("Init"), std::nullopt);
    Files::Write(folder + "/app/Resources/Init.txt", "a = 1\nb = 2\nc = 3");
    Util::SetPersistenceString("a", "");
    InitFileHandler::Save({{"b", "two"}});
    EXPECT_THAT(*InitFileHandler::Load("Init"), ElementsAre(Pair("a", "1"), Pair("b", "two"), Pair("c", "3")));
    EXPECT_EQ(Util::GetPersistenceString("d", "none"), "none");
}

TEST_F(UtilTest, WritesTextFilesOnlyToExistingFolders) {
    FileDataManager& files = FileDataManager::sharedInstance();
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
    EXPECT_EQ(Util::GetTimeSeconds(), 1'709'683'199u);
    const int32_t today = Util::GetCurrentDays();
    const int64_t before = Util::GetCurSystemTimeInMs();
    EXPECT_TRUE(Util::CheckSameDay(today));
    clock.SetWall(1'709'683'200'000);
    EXPECT_FALSE(Util::CheckSameDay(today));
    EXPECT_EQ(Util::GetCurSystemTimeInMs() - before, 1);
}

TEST_F(UtilTest, FormatsDatesInLocalTime) {
    EXPECT_EQ(Util::GetDateStrYMD(0), "1970-01-01");
    SetZone("TEST5");  // The local time is five hours behind UTC.
    EXPECT_EQ(Util::GetDateStrYMD(0), "1969-12-31");
    const int64_t time = 1'709'650'000;  // 2024-03-05
    EXPECT_EQ(Util::GetDateStrMD(time), "03-05");
    EXPECT_EQ(Util::GetDateStrYMDByString(" 1709650000"), "2024-03-05");
    EXPECT_EQ(Util::GetDateStrYMDByString("17x"), "");
    EXPECT_EQ(Util::GetDateStrYMDByString1("1709650000"), "2024.03.05");
    EXPECT_EQ(Util::GetDateStrYMDByPoint(time), "2024.3.5");
    EXPECT_THROW(Util::GetDateStrYMD(INT64_MAX), Error);

    const std::pair<float, const char*> records[] = {
        {0.29f, "00:00.29"}, {9.9999f, "00:09.99"}, {75.28f, "01:15.28"}, {3600, "60:00.00"}};
    for (const auto& [seconds, text] : records) EXPECT_EQ(Util::GetRecordTimeString(seconds), text);
}

TEST_F(UtilTest, StoresInt64AsBytes) {
    const auto fixed = [](uint64_t value) { return Util::Int64ToFixed64String(value); };
    EXPECT_EQ(fixed(0x0102030405060708), "\x08\x07\x06\x05\x04\x03\x02\x01") << "should begin with the lowest byte";
    EXPECT_EQ(Util::Fixed64StringToInt64(fixed(UINT64_MAX) + "more"), UINT64_MAX);
    EXPECT_THROW(Util::Fixed64StringToInt64("1234567"), Error);
    EXPECT_EQ(Util::Fixed64StringToString(fixed(UINT64_MAX)), "-1") << "should print a signed number";
    EXPECT_EQ(Util::StringToFixed64String("-1"), fixed(0)) << "should only read unsigned numbers";
    EXPECT_EQ(Util::StringToFixed64String(" +18446744073709551615 "), fixed(UINT64_MAX));

    // A value is precise if a `double`, and so a number in a script, can represent it.
    const std::pair<uint64_t, bool> precise[] = {
        {1ull << 53, true}, {(1ull << 53) + 1, false}, {1ull << 63, true}, {UINT64_MAX, false}};
    for (const auto& [value, is] : precise) EXPECT_EQ(Util::IsFixed64StringPrecise(fixed(value)), is) << value;

    // `GetFinishDataTime` adds a number of days to a time, which must not be before 1970 or after 9999.
    constexpr uint64_t kDay = 86'400, kYear = 365 * kDay;
    EXPECT_EQ(Util::GetFinishDataTime(fixed(kDay + 1), -1), fixed(1));
    EXPECT_THROW(Util::GetFinishDataTime(fixed(kDay - 1), -1), Error);
    EXPECT_THROW(Util::GetFinishDataTime(fixed(UINT64_MAX), 1), Error);

    // A period is valid if it is longer than a year.
    EXPECT_FALSE(Util::IsLongTimeValidWithFix64(fixed(5), fixed(5 + kYear)));
    EXPECT_TRUE(Util::IsLongTimeValidWithFix64(fixed(5), fixed(6 + kYear)));
    EXPECT_FALSE(Util::IsLongTimeValid(6, 5));
}

TEST_F(UtilTest, HashesAndEncodes) {
    Files::Write(folder + "/file", std::string(200'000, 'x'));
    EXPECT_EQ(Util::md5file(folder + "/file"), Util::md5(std::string(200'000, 'x')));
    for (const std::string& missing : {folder + "/none", folder}) {
        EXPECT_THAT([&] { Util::md5file(missing); }, ThrowsMessage<Error>(StartsWith("md5file() fail, error:")));
    }
    EXPECT_EQ(Util::Encode("fooba"), "Zm9vYmE=");
    for (size_t size = 0; size < 9; ++size) {
        EXPECT_EQ(Util::Decode(" " + Util::Encode(std::string(size, '\xFF')) + "\r\n"), std::string(size, '\xFF'));
    }
    for (const char* bad : {"Zm9", "Z=9v", "Zm9v====", "Zm9-", "Zm9v----", "Z==="}) {
        EXPECT_THROW(Util::Decode(bad), Error) << bad;
    }
}

TEST_F(UtilTest, ConvertsNumbers) {
    // Halves are rounded to even numbers. Numbers outside the range are errors.
    EXPECT_EQ(Util::Int(2.5), 2);
    EXPECT_EQ(Util::Int(3.5), 4);
    EXPECT_EQ(Util::Int(" -7 "), -7);
    EXPECT_EQ(Util::Int(true), 1);
    EXPECT_EQ(Util::Int(-2147483648.5), INT32_MIN);
    EXPECT_EQ(Util::Long(9007199254740993.0), 9007199254740992);
    EXPECT_EQ(Util::Long("9223372036854775807"), INT64_MAX);
    for (const double bad : {2147483647.5, 1e300, std::nan("")}) EXPECT_THROW(Util::Int(bad), Error) << bad;
    EXPECT_THROW(Util::Long(9223372036854775808.0), Error);
    EXPECT_THROW(Util::Int("7.5"), Error);

    // `Float` rounds to two decimals.
    EXPECT_EQ(Util::Float(0.125), 0.12f);
    EXPECT_EQ(Util::Float(" +1.239"), 1.24f);
    for (const char* bad : {"1,2", "+-1"}) EXPECT_THROW(Util::Float(bad), Error) << bad;

    // `IsNumeric` accepts numerals in any writing system, `IsNumber` only the digits 0 to 9.
    EXPECT_FALSE(Util::IsNumeric(""));
    EXPECT_TRUE(Util::IsNumeric("1٣Ⅷ½"));
    EXPECT_FALSE(Util::IsNumeric("1.5"));
    EXPECT_TRUE(Util::IsNumber(""));
    EXPECT_FALSE(Util::IsNumber("٣"));

    EXPECT_EQ(Util::PrintIntWithSign(0), "-0") << "only positive numbers should have a plus sign";
    EXPECT_EQ(Util::PrintIntWithSign(7), "+7");
    EXPECT_EQ(Util::PrintIntWithSign(-7), "-7");
    EXPECT_EQ(Util::RShift(-8, 1), -4);
    EXPECT_EQ(Util::LShift(1, 33), 1 << 1) << "should only use the lowest five bits of the second argument";
}

TEST_F(UtilTest, SplitsAndFormatsTexts) {
    EXPECT_THAT(*Util::GetSplit("--a--b-c--", "--"), ElementsAre("a", "b-c"));
    EXPECT_EQ(Util::Uid("a_b_7"), "7") << "should return the text after the last underscore";
    EXPECT_EQ(Util::Uid("a7"), "a7");
    EXPECT_EQ(Util::ReplaceStr("a\\nb/nc"), "a\nb\nc") << "should replace both spellings of a line break";
    EXPECT_EQ(Util::Vector3ToString({1.0f / 3, 1e8f, -0.0f}), "(0.3333333,1E+08,0)");

    // `GetText` translates a key with the given table, which is "Common" by default.
    EXPECT_EQ(Util::GetText("Key"), "Key");
    Runtime::State<CoreServices>().localText = [](const std::string& key, const std::string& table) {
        return table + "." + key;
    };
    EXPECT_EQ(Util::GetText("Key"), "Common.Key");
    EXPECT_EQ(Util::GetText("Key", "Shop"), "Shop.Key");
}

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
    EXPECT_THAT(heard, ElementsAre("page of a", "no address"));
    container.Object().DestroyImmediate();
}

TEST_F(UtilTest, RemovesFromListsAndShufflesThem) {
    std::vector<std::string> bytes = {"a", "b", "", "b"};
    Util::ListRemove(bytes, "b");
    Util::ListRemove(bytes, {});  // Nil, which isn't the same as an empty text.
    EXPECT_THAT(bytes, ElementsAre("a", "", "b"));
    Util::ListRemove(bytes, "");
    EXPECT_THAT(bytes, ElementsAre("a", "b"));

    std::vector<int64_t> numbers(100);
    for (size_t i = 0; i < numbers.size(); ++i) numbers[i] = i;
    const auto sorted = numbers;
    Util::ListRandom(numbers);
    EXPECT_NE(numbers, sorted);
    EXPECT_THAT(numbers, UnorderedElementsAreArray(sorted));
}

TEST_F(UtilTest, ComputesGeometry) {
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
    for (const auto& [a, b, c, d, touch] : segments) {
        EXPECT_EQ(Util::FasterLineSegmentIntersection(a, b, c, d), touch);
    }

    // The tolerance is relative: one millionth of the values, and nothing for 0.
    EXPECT_TRUE(Util::IsSimilarity(Vector3{1, 0, 1000}, Vector3{1.0000005f, 0, 1000.0005f}));
    EXPECT_FALSE(Util::IsSimilarity(Vector2{0, 0}, Vector2{0, 1e-7f}));

    // A cell of the grid is a single number. Rows are counted downwards from the top left corner.
    constexpr float kLeft = 0, kTop = 0;
    constexpr int32_t kColumn = 3, kRow = 2;
    EXPECT_EQ(Util::WorldPositionToGrid({3.5f, -2.2f, 9}, kLeft, kTop), kColumn * 65536 + kRow);

    // A matrix is created from 12 values in hundredths, three for each row. Any other number of values is an error, and
    // results in the identity.
    EXPECT_EQ(Util::MatrixConstructor(std::vector<int32_t>(11))[3][3], 1);
    EXPECT_THAT(TakeErrors(), ElementsAre("Matrix Construcotr Error input is not match"));
    const auto matrix = Util::MatrixConstructor({100, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 1200});
    EXPECT_THAT(matrix[0], ElementsAre(1, 0.02f, 0.03f, 0));
    EXPECT_THAT(matrix[3], ElementsAre(0.1f, 0.11f, 12, 0));
}

}  // namespace Quillory
