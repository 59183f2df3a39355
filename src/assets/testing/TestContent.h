#pragma once

#include <fstream>

#include "assets/BuiltBundle.h"
#include "assets/Utility.h"
#include "assets/bundle/BundleWriter.h"
#include "engine/files/Files.h"

namespace Quillory {

/// Writes bundles into the folder of installed files:
/// `TestContent().Bundle("ui.vessand").Text("Data/Words", "a b").Write();`
class TestContent {
public:
    /// Reads a template file and clears the names of its sprites, which only exist in packed content.
    static std::string WithoutSpriteNames(const std::string& file) {
        constexpr std::string_view kSprite = R"("sprite": ")";
        std::string text = Files::Read(file).value();
        for (size_t at = 0; (at = text.find(kSprite, at)) != text.npos;) {
            at += kSprite.size();
            text.erase(at, text.find('"', at) - at);
        }
        return text;
    }

    /// Starts a new bundle. The assets added next belong to it.
    TestContent& Bundle(const std::string& name, std::vector<std::string> needs = {}) {
        mBundles.push_back({{.name = name, .needs = std::move(needs)}, {}});
        return *this;
    }
    TestContent& Add(const std::string& relativePath, const std::string& kind, const std::string& bytes) {
        mBundles.back().built.assetPaths.push_back(relativePath);
        mBundles.back().built.relativePaths.push_back(relativePath);
        return AddHidden(relativePath, kind, bytes);
    }
    TestContent& Text(const std::string& relativePath, const std::string& text) {
        return Add(relativePath, "text", text);
    }
    /// Adds an asset without a path. It can only be loaded from its bundle.
    TestContent& AddHidden(const std::string& name, const std::string& kind, const std::string& bytes) {
        mBundles.back().writer.Add(name, kind, bytes);
        return *this;
    }

    /// Writes the bundles and their manifests. Adds an empty shader bundle and atlas if the test has none, because the
    /// game doesn't start without them.
    void Write() {
        if (!Has("shaders.vessand")) Bundle("shaders.vessand");
        if (!Has("atlas.vessand")) Bundle("atlas.vessand").Add("Atlas/runtime_atlas_config_test", "data", "{}");
        std::vector<BuiltBundle> built;
        const auto write = [&](BuiltBundle bundle, const std::string& file) {
            bundle.SetChecksums(file);
            Put(bundle.name, file);
            built.push_back(std::move(bundle));
        };
        for (Content& bundle : mBundles) write(bundle.built, bundle.writer.Write());
        Put(Utility::GetPlatformName(), BuiltBundle::WriteManifest(built));
        write({.name = "manifest.vessand"}, BuiltBundle::WritePaths(built));
        Put("filelist.txt", BuiltBundle::WriteChecksums(built));
    }

private:
    struct Content {
        BuiltBundle built;
        BundleWriter writer;
    };

    bool Has(const std::string& bundle) const {
        return std::any_of(mBundles.begin(), mBundles.end(),
                           [&](const Content& own) { return own.built.name == bundle; });
    }
    /// Unlike `Files::Write`, doesn't wait until the data is on the disk.
    static void Put(const std::string& name, const std::string& bytes) {
        const std::string path = Utility::realStreamingAssetsPath() + name;
        Files::CreateFolder(path.substr(0, path.rfind('/')));
        std::ofstream(path, std::ios::binary) << bytes;
    }

    std::vector<Content> mBundles;
};

}  // namespace Quillory
