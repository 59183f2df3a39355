#include "ui/framework/localization/LocalizationManager.h"

#include "core/testing/FilesTest.h"
#include "engine/application/Application.h"
#include "engine/files/Preferences.h"
#include "protocol/codec/Codec.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::SizeIs;

class LocalizationManagerTest : public FilesTest {
protected:
    LocalizationManagerTest() {
        for (const char* name : {"Weapon", "Actor", "Ingame", "ErrorCode", "UnionLog", "Mail", "Task"}) {
            files[std::string("Profile/") + name + "Lang"] = "";
        }
        files["Profile/LanguageConfig"] =
            "<config><Languages><a name='English' text='English' font='Arial'/><a name='Korean' text='한국어'/>"
            "<a name='English' text='again'/></Languages>"
            "<Files><a name='Common'/><a name='Item'/><a name='Common'/></Files></config>";
        PbProtocol::CommonLang common, item;
        common.infos = {
            {.key = "Sure", .English = "Yes", .Chinese = "確定", .Chinese_Simple = "确定", .VI = "Có", .KR = "네"},
            {.key = "Sure", .English = "a later one"},
            {.key = "Lines", .English = "a\\nb"},
            {.key = "Blank", .KR = "x"}};
        item.infos = {{.key = "Sure", .English = "Item"}};
        files["Profile/CommonLang"] = Encode(common);
        files["Profile/ItemLang"] = Encode(item);
    }

    LocalizationManager texts;
};

TEST_F(LocalizationManagerTest, ReturnsTextOrKey) {
    ASSERT_TRUE(texts.Init());
    EXPECT_EQ(texts.Get("Sure", "Common"), "Yes");
    EXPECT_EQ(texts.Get("Sure", "Item"), "Item");
    EXPECT_EQ(texts.Get("Lines", "Common"), "a\nb") << "should replace \"\\n\" in the table with a line feed";
    EXPECT_EQ(texts.Get("Blank", "Common"), "");
    EXPECT_EQ(texts.Get("Missing", "Common"), "Missing");
    EXPECT_EQ(texts.Get("Sure", "Weapon"), "Sure") << "the list of files doesn't contain this table";
    texts.Terminate();
    EXPECT_EQ(texts.Get("Lines", "Common"), "Lines");
}

TEST_F(LocalizationManagerTest, ReturnsTextsOfSelectedLanguage) {
    ASSERT_TRUE(texts.Init());
    // Each language, its text for "Sure", and the index of its text in notices from the server, where most languages
    // share the last one. There are no Japanese texts, so the key is returned.
    const std::tuple<const char*, const char*, int> languages[] = {{"Chinese", "确定", 0},
                                                                   {"TraditionalChinese", "確定", 1},
                                                                   {"Vietnamese", "Có", 2},
                                                                   {"Korean", "네", 2},
                                                                   {"Japanese", "Sure", 2}};
    for (const auto& [language, text, index] : languages) {
        texts.SwitchLanguage(language);
        EXPECT_EQ(texts.Get("Sure", "Common"), text);
        EXPECT_EQ(texts.GetLanguageIndex(), index) << language;
    }
}

TEST_F(LocalizationManagerTest, PlayerCanChooseEachLanguageOfListOnce) {
    ASSERT_TRUE(texts.Init());
    ASSERT_THAT(texts.GetOptions(), SizeIs(2)) << "should be English and Korean";
    EXPECT_EQ(texts.GetOptions()[0].text, "English");
}

TEST_F(LocalizationManagerTest, DeviceLanguageOnlyCountsInFirstRun) {
    Application::Current().language = SystemLanguage::ChineseTraditional;
    texts.Init();
    EXPECT_EQ(texts.CurrentLanguage(), "TraditionalChinese");

    // The first run has saved this language, so a new setting of the device has no effect.
    Application::Current().language = SystemLanguage::Korean;
    texts.Init();
    EXPECT_EQ(texts.Get("Sure", "Common"), "確定");

    // If the saved language is unknown, English is used, but not saved.
    Preferences::SetString(LocalizationManager::Pref_Localization_Language, "Klingon");
    texts.Init();
    EXPECT_EQ(texts.CurrentLanguage(), "English");
    EXPECT_EQ(Preferences::GetString(LocalizationManager::Pref_Localization_Language), "Klingon");
}

TEST_F(LocalizationManagerTest, MissingAndMalformedTablesHaveNoTexts) {
    // All tables of the game are loaded, whether the list of files names them or not. Here, one is missing, one is
    // malformed, and the list names one that the game doesn't know.
    files.erase("Profile/MailLang");
    files["Profile/ItemLang"] = "\x0A\xFF";
    files["Profile/LanguageConfig"] =
        "<config><Languages/><Files><a name='Item'/><a name='Nothing'/><a name='Common'/></Files></config>";
    EXPECT_TRUE(texts.Init());
    EXPECT_THAT(TakeErrors(),
                ElementsAre(HasSubstr("\"Nothing\""), HasSubstr("Profile/ItemLang"), HasSubstr("Profile/MailLang")));
    EXPECT_EQ(texts.Get("Sure", "Item"), "Sure") << "should return the key";
    EXPECT_EQ(texts.Get("Sure", "Common"), "Yes") << "the other tables should still work";
}

TEST_F(LocalizationManagerTest, MissingLanguageListLogsOneError) {
    files.erase("Profile/LanguageConfig");
    EXPECT_TRUE(texts.Init());
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("Profile/LanguageConfig")));
    EXPECT_EQ(texts.Get("Sure", "Common"), "Sure");
}

}  // namespace Quillory
