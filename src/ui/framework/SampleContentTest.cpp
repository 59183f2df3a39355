#include "assets/update/VersionUpdateLocalizationConfig.h"
#include "core/lua/ScriptTest.h"
#include "core/managers/SimpleMgrContainer.h"
#include "engine/files/Folders.h"
#include "ui/framework/localization/LocalizationManager.h"
#include "ui/framework/stages/StageManager.h"
#include "ui/framework/windows/UIManager.h"

namespace Quillory {

using ::testing::HasSubstr;

/// Base class for tests that load the real sample content from `content/`.
class SampleContentTest : public GameTest {
protected:
    SampleContentTest() {
        Folders::SetApplicationData("content");
        Runtime::State<CoreServices>().assetBytes = [](const std::string& path) {
            return Files::Read("content/" + path + (path.starts_with("TLua/") ? ".lua" : ".xml"));
        };
    }
};

TEST_F(SampleContentTest, UpdateTextsExistInEveryLanguage) {
    constexpr const char* kKeys[] = {"Text_Detection",
                                     "decompression",
                                     "Check_The_File",
                                     "Ready_To_update",
                                     "To_load",
                                     "To_update",
                                     "Download_Error_Content",
                                     "TestingFileError_Content",
                                     "decompression_Error",
                                     "Btn_Retry",
                                     "Button_Sure",
                                     "Traffic_Update_Tips",
                                     "Testing_Version_Content",
                                     "DownLoad_Apk_Title",
                                     "Reload",
                                     "DownLoad_Apk_Content",
                                     "Button_cancel_download"};
    // `GetValue` returns the key if there is no text for it. The text "To_update" has three placeholders.
    VersionUpdateLocalizationConfig texts;
    texts.Init();
    for (const char* language : {"English", "Chinese", "TraditionalChinese", "Vietnamese", "Korean"}) {
        ASSERT_TRUE(texts.SetLanguage(language)) << language;
        for (const char* key : kKeys) EXPECT_NE(texts.GetValue(key, "VersionUpdate"), key) << language;
        EXPECT_THAT(Format(texts.GetValue("To_update", "VersionUpdate"), 11, 22, 33),
                    ::testing::AllOf(HasSubstr("11"), HasSubstr("22"), HasSubstr("33")));
    }
}

TEST_F(SampleContentTest, WindowTableOnlyNamesExistingTemplates) {
    auto& windows = SceneObject::Create("UI").AddComponent<UIManager>();
    windows.LoadWindowXML("Profile/Window");
    EXPECT_TRUE(windows.GetWndProfs().contains("NotifyPopup"));
    for (const auto& [name, prof] : windows.GetWndProfs()) {
        EXPECT_TRUE(Files::Exists("content/" + prof.prefab + ".prefab")) << name;
    }
}

}  // namespace Quillory
