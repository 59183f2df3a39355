#pragma once

#include <filesystem>

#include "assets/testing/TestContent.h"
#include "assets/update/VersionUpdateUtil.h"
#include "engine/files/Folders.h"
#include "ui/framework/texts/TMPTextPool.h"

namespace Quillory {

/// The sample game, for tests that run it inside the test program. Contains its scripts and lists, the templates that
/// the startup needs, and all its tables, but without any rows. Tests can change everything before they call `Install`.
class SampleGame {
public:
    /// Path of the update screen's bundles, within the folder of all bundles.
    static constexpr const char* kUpdateFolder = "assets/res/prefab/ui2/window/versionupdate/";

    SampleGame() {
        const std::filesystem::path root = "content";
        for (const auto& file : std::filesystem::recursive_directory_iterator(root)) {
            const std::string kind = file.path().extension();
            const std::string path = file.path().lexically_relative(root).replace_extension();
            if (kind == ".lua" || kind == ".xml") texts[path] = *Files::Read(file.path());
            if (kind == ".textproto") texts[path] = "";
        }
        // Leave out the lobby, so that the game stays in its startup stage.
        texts["TLua/Logic/Lobby"] = "";
        for (const auto& [name, source] : {std::pair("versionupdate", "VersionUpdate"), std::pair("entry", "Entry")}) {
            templates[name] = TestContent::WithoutSpriteNames(std::string("content/Prefab/UI2/Window/VersionUpdate/") +
                                                              source + ".prefab");
        }
    }

    /// Writes the game to the folder of installed files.
    void Install() const {
        TestContent content;
        for (const auto& [name, text] : templates) {
            const std::string path = kUpdateFolder + name;
            content.Bundle(path + ".vessand").AddHidden(path + ".prefab", "template", text);
        }
        content.Bundle("texts.vessand");
        for (const auto& [path, text] : texts) content.Text(path, text);
        for (const char* path : TMPTextPool::TXT_PROTO_PATH) content.Add(path, "template", R"({"RichText": {}})");
        for (const auto& file : std::filesystem::directory_iterator("content/Render")) {
            content.Add("Render/" + file.path().stem().string(), "data", *Files::Read(file.path()));
        }
        content.Write();
        Files::Write(VersionUpdateUtil::VersionFileStreamingPath(), texts.at("Version"));
        std::filesystem::copy("content/Resources", Folders::ApplicationData() + "/Resources",
                              std::filesystem::copy_options::recursive);
    }

    /// Text files by asset path.
    std::map<std::string, std::string> texts;
    /// Templates by name: the update screen ("versionupdate"), and the template that starts the game ("entry").
    std::map<std::string, std::string> templates;
};

}  // namespace Quillory
