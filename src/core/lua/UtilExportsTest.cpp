#include <filesystem>

#include "core/CoreServices.h"
#include "core/lua/ScriptPaths.h"
#include "core/lua/ScriptTest.h"
#include "core/strings/WordSearch.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/files/Preferences.h"

namespace Quillory {

using UtilExportsTest = ScriptTest;

TEST_F(UtilExportsTest, ConvertsValues) {
    ExpectValues({{"Util.Int(2.5)", "2"},
                  {"Util.Int('12')", "12"},
                  {"Util.Int(true)", "1"},
                  {"Util.Int(nil)", "0"},
                  {"Util.Float(0.5)", "0.5"},
                  {"Util.Long(5) + 1", "6"},
                  {"pcall(Util.IsNumber, nil)", "false"},
                  {"Util.IsNumber('')", "true"}});
}

TEST_F(UtilExportsTest, HandlesTextsAndMissingValues) {
    ExpectValues({{"Util.md5('')", "d41d8cd98f00b204e9800998ecf8427e"},
                  {"table.concat(Util.GetSplit('a||b', '|'), ',')", "a,b"},
                  {"Util.GetSplit(nil, '|')", "nil"},
                  {"Util.ReadAllTextList(Util.StreamingAssetsPath('none'))", "nil"},
                  {"Util.GetPersistenceString('none', 'x')", "x"},
                  {"Util.GetPersistenceString('none', nil)", "nil"},
                  {"Util.ReplaceStr(nil)", "nil"},
                  {"Util.PathSeparator(nil)", "nil"},
                  {"pcall(Util.Uid)", "false"},
                  {"Util.GetComponentsInChildrenForLua(nil)", "nil"}});
}

TEST_F(UtilExportsTest, AcceptsInt64AsBytesOrNumber) {
    // Scripts store a 64-bit integer as a string of 8 bytes. Most functions also accept a number. Above 2^53, numbers
    // are no longer precise.
    ExpectValues({{"type(Util.GetTime())", "number"},
                  {"Util.Fixed64StringToInt64(Util.GetTime()) == Util.GetTime()", "true"},
                  {"Util.Fixed64StringToInt64(Util.Int64ToFixed64String(2 ^ 40)) / 2 ^ 40", "1"},
                  {"Util.Fixed64StringToString(12345678)", "12345678"},
                  {"Util.Fixed64StringToString('12345678')", "4050765991979987505"},
                  {"Util.IsFixed64StringPrecise(-5)", "true"},
                  {"Util.IsFixed64StringPrecise(Util.StringToFixed64String('9007199254740993'))", "false"},
                  {"Util.IsLongTimeValidWithFix64(1, Util.Int64ToFixed64String(2 ^ 30))", "true"}});
    // `GetFinishDataTime` adds a number of days, here one, to a time in seconds.
    ExpectValues({{"Util.Fixed64StringToString(Util.GetFinishDataTime(10, 1))", "86410"},
                  {"Util.Fixed64StringToString(Util.GetFinishDataTime(Util.Int64ToFixed64String(10), 1))", "86410"}});
}

TEST_F(UtilExportsTest, CombinesBitsOf32BitIntegers) {
    ExpectValues({{"Util.BAnd(0x80000010, 0xFF)", "16"},
                  {"Util.BXor(0x80000000, 1)", "-2147483647"},
                  {"Util.BNot(0xFFFFFFFF)", "0"},
                  {"Util.RShift(-8, 1)", "-4"}});
}

TEST_F(UtilExportsTest, CalculatesWithVectors) {
    // Missing coordinates are 0.
    ExpectValues({{"Util.Vector3ToString(Vector3.New(1, 2.5, 3))", "(1,2.5,3)"},
                  {"Util.Vector3ToString(-(Vector3.New(1, 2, 3) * 2 - 4 * Vector3.New(1) + Vector3.New(0, 2) / 2))",
                   "(2,-5,-6)"},
                  {"Vector2.New(3, 4):Normalized() == Vector2.New(0.6, 0.8)", "true"},
                  {"Vector3.New():Normalized().x", "0"},
                  {"Vector3.Cross(Vector3.New(1), Vector3.New(0, 1)).z", "1"},
                  {"Util.IsSimilarity(Vector2.New(1), Vector2.New(1))", "true"},
                  {"Util.IsSimilarity({x = 1, y = 2}, {x = 1, y = 2})", "true"},
                  {"Util.IsSimilarity({x = 1, y = 2, z = 3}, {x = 1, y = 2, z = 99})", "false"},
                  {"Util.MatrixConstructor({100, 0, 0, 0, 100, 0, 0, 0, 100, 0, 0, 250})[4][3]", "2.5"}});
}

TEST_F(UtilExportsTest, ProvidesConstantsAndSettings) {
    // A script can't set the quality to an invalid value.
    ExpectValues({{"EventDefine.Quillory_ECS_UI_OnApplicationPause", "43"},
                  {"QualityEnum.HIGH", "8"},
                  {"AppParams.IsDebug", "false"},
                  {"GlobalConst.user", "gameCoreTest"},
                  {"GlobalConst.Language", "nil"},
                  {"GlobalConst.LobbyStage == GlobalConst.LobbyStage", "true"},
                  {"pcall(function() GlobalConst.CurQuality = 12345 end)", "false"},
                  {"GlobalConst.CurQuality", "2"}});
}

TEST_F(UtilExportsTest, CallWithoutResultReturnsNil) {
    InitManagers<LuaManager>();
    Start();
    ExpectValues({{"Util.CallMethod('No', 'Such')", "nil"},
                  {"Util.CallMethod('Util', 'SetPersistenceString', {'a', 'b'})", "nil"},
                  {"Util.CallMethod('math', 'max', {1, 2})[1]", "2"}});
}

TEST_F(UtilExportsTest, ScriptsReadNumbersInPreferences) {
    Preferences::SetInt("whole", -3);
    Preferences::SetFloat("part", 0.8f);
    // Scripts read exactly 0.8, not 0.8f, which is slightly more. The product shows the difference.
    ExpectValues(
        {{"Util.GetPersistenceString('whole', '')", "-3"}, {"Util.GetPersistenceString('part', '') * 10", "8"}});
}

TEST_F(UtilExportsTest, GameReadsNumbersThatScriptsHaveStored) {
    Eval("Util.SetPersistenceString('own', 2.5) Util.SetPersistenceString('service', '12')");
    constexpr int kDefault = 7;
    EXPECT_EQ(Preferences::GetFloat("own"), 2.5f);
    EXPECT_EQ(Preferences::GetInt("own", kDefault), kDefault) << "2.5 is no integer";
    EXPECT_EQ(Preferences::GetInt("service"), 12);
    EXPECT_EQ(Preferences::GetFloat("service"), 12);
    for (const char* text : {"", "x", "1x", "nan", "99999999999"}) {
        Preferences::SetString("text", text);
        EXPECT_EQ(Preferences::GetInt("text", kDefault), kDefault) << text;
    }
}

TEST_F(UtilExportsTest, ScriptsFilterWords) {
    Eval("words = WordSearch.Instance");
    ExpectValues({{"words.bOpenCheckDirty", "false"}, {"words:Filter('bad')", "bad"}});

    // The filter is only active in China.
    Runtime::State<CoreServices>().loginIfInChina = [] { return true; };
    const DirtyWordsList list{.keywords = {"bad"}};
    WordSearch::Instance().StartUp(&list);
    ExpectValues({{"words.bOpenCheckDirty", "true"},
                  {"words:Filter('a BAD one')", "a *** one"},
                  {"words:CheckDirty('bad')", "true"},
                  {"words:CheckDirty('good')", "false"}});
}

TEST_F(UtilExportsTest, ListFunctionsKeepTypesOfItems) {
    // `ListRemove` removes the first "a". The list doesn't contain 5.
    Eval(
        "t = {} list = {1, 'a', t, 'a'} "
        "Util.ListRemove(list, 'a') Util.ListAdd(list, 2) Util.ListRemove(list, 5)");
    ExpectValues({{"#list", "4"}, {"list[1]", "1"}, {"list[2] == t", "true"}, {"list[3]", "a"}, {"list[4]", "2"}});
    EXPECT_EQ(Eval("local list = {1, 2, 3} Util.ListRandom(list) table.sort(list) return table.concat(list)"), "123");
    EXPECT_EQ(Eval("local list = {1, 2, 3} Util.ListClear(list) return #list, next(list)"), "0 nil");
}

/// Scripts may read and write files in "data", and read those in "installed". They may read "data/update", too, but not
/// write to it, because the game loads code from it.
class FileAccessTest : public ScriptTest {
protected:
    FileAccessTest() {
        Folders::SetPersistentData(root + "/data");
        Folders::SetApplicationData(root + "/installed");
        for (const char* file : {"/secret", "/installed/own", "/data/own", "/data/update/own", "/data2/own"})
            Files::Write(root + file, "text");
        std::filesystem::create_directory_symlink(root, root + "/data/link");
        ScriptPaths::Reserve("update");
        Start();
        SetGlobal("root", root);
    }
    ~FileAccessTest() override { Folders::SetPersistentData(root); }

    /// Tries five functions that read a file and three that write it. Returns how many of them succeed.
    std::string AccessTo(const std::string& path) {
        return Eval("local path = root .. '" + path + R"('
            local count = {read = 0, write = 0}
            local function try(kind, ...) if pcall(...) then count[kind] = count[kind] + 1 end end
            for _, name in ipairs{'ReadAllBytes', 'ReadAllText', 'ReadAllTextList', 'md5file'} do
                try('read', Util[name], path)
            end
            Util.AddLuaPath(root) try('read', Util.SearchLuaPath, path:sub(#root + 2))
            try('write', Util.WriteAllText, path, 'new') try('write', Util.WriteAllBytes, path, 'new')
            -- Creates the folder a/b next to the file.
            try('write', Util.CreateRoutine, 'a/b', path .. '/..')
            return count.read .. ' read, ' .. count.write .. ' write')");
    }

    const std::string root = Folders::PersistentData();
};

TEST_F(FileAccessTest, ScriptsReadAndWriteFilesOfGame) {
    EXPECT_EQ(AccessTo("/data/own"), "5 read, 3 write");
    EXPECT_EQ(AccessTo("/data/new/../own"), "5 read, 3 write");
    EXPECT_EQ(Files::Read(root + "/data/own"), "new");
    EXPECT_TRUE(Files::FolderExists(root + "/data/a/b"));
}

TEST_F(FileAccessTest, ScriptsOnlyReadInstalledAndDownloadedFiles) {
    EXPECT_EQ(AccessTo("/installed/own"), "5 read, 0 write");
    EXPECT_EQ(AccessTo("/data/update/own"), "5 read, 0 write");
}

TEST_F(FileAccessTest, ScriptsHaveNoAccessToOtherFiles) {
    for (const char* path :
         {"/secret", "/data2/own", "/data/../secret", "/data/link/secret", "/data/none/../link/secret",
          // As a C string, this path ends before the zero byte.
          "/secret\\0/../data/own"}) {
        EXPECT_EQ(AccessTo(path), "0 read, 0 write") << path;
    }
    EXPECT_EQ(Eval("return (pcall(Util.CreateRoutine, 'link/made', root .. '/data'))"), "false");
    EXPECT_EQ(Files::Read(root + "/secret"), "text");
}

TEST_F(UtilExportsTest, ScriptsAccessSceneObjects) {
    Eval(
        "root = SceneObject.Create('Root') leaf = SceneObject.Create('Leaf', root.transform) "
        "root.transform.position = Vector3.New(1) leaf.transform.localPosition = Vector3.New(1, 2, 3)");
    ExpectValues({{"Util.GetFullPath(leaf)", "Root/Leaf"},
                  {"Util.Child(root, 'Leaf') == leaf", "true"},
                  {"root.transform:GetChild(0).gameObject == leaf", "true"},
                  {"leaf.transform.position.x", "2"}});  // The sum of both positions.
    Eval("t = SceneObject.Find('Root/Leaf'):GetComponent('Transform')");
    ExpectValues({{"Util.GetFullPath(t)", "Root/Leaf"},
                  {"t.name", "Leaf"},
                  {"t:GetComponent('Transform') == t", "true"},
                  {"t:GetComponent('None')", "nil"}});
    EXPECT_EQ(Eval("root.transform:GetChild(5)"), "Eval:1: Transform.GetChild: no child 5");
    EXPECT_EQ(Eval("Util.DestroyImmediate(root) return IsNull(root)"), "true");
}

}  // namespace Quillory
