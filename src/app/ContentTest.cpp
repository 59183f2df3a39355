#include <filesystem>

#include "engine/content/ObjectTemplate.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

class ContentTest : public GameTest {
protected:
    /// Returns all files in content/ with this extension, by path. Leaves out files that include a model, and files
    /// that are included by others: they are incomplete until they are packed. `WholeGameTest` checks the packed files.
    static std::map<std::string, std::string> FilesOf(const std::string& extension) {
        std::map<std::string, std::string> texts;
        for (const auto& file : std::filesystem::recursive_directory_iterator("content")) {
            if (file.path().extension() == extension) texts[file.path()] = *Files::Read(file.path());
        }
        std::erase_if(texts, [](const auto& file) {
            return file.second.find("\"model\":") != std::string::npos || file.second.find("\"./") != std::string::npos;
        });
        return texts;
    }
};

TEST_F(ContentTest, TemplatesAndScenesMatchTheirClasses) {
    const auto templates = FilesOf(".prefab");
    EXPECT_GE(templates.size(), 2u);
    for (const auto& [path, text] : templates) {
        const auto parsed = ObjectTemplate::Parse(text, path);
        ASSERT_TRUE(parsed) << path;
        EXPECT_THAT(parsed->Check(), ::testing::IsEmpty());
    }
    for (const auto& [path, text] : FilesOf(".scene")) {
        const auto parsed = SceneTemplate::Parse(text, path);
        ASSERT_TRUE(parsed) << path;
        EXPECT_THAT(parsed->Check(), ::testing::IsEmpty());
    }
}

}  // namespace Quillory
