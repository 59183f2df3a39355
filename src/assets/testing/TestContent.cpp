/*
 * Collects bundles in memory and writes them as installed game files, together with the lists that
 * describe them. Calls are chained: `Bundle` opens a bundle, `Add` and `AddHidden` fill the one
 * opened last, and `Write` comes at the end.
 */
#include "assets/testing/TestContent.h"

#include <fstream>

#include "assets/Utility.h"
#include "engine/files/Files.h"

namespace Quillory {

namespace {

/// Does not wait for the disk, as `Files::Write` would.
void WriteFast(const std::string& path, const std::string& bytes) {
    // An output stream doesn't create missing folders.
    Files::CreateFolder(path.substr(0, path.rfind('/')));
    std::ofstream(path, std::ios::binary) << bytes;
}

}  // namespace

TestContent& TestContent::Bundle(const std::string& name, std::vector<std::string> needs) {
    mBundles.push_back({{.name = name, .needs = std::move(needs)}, {}});
    return *this;
}

// Needs an earlier call of `Bundle`, because `back` requires at least one element.
TestContent& TestContent::Add(const std::string& relativePath, const std::string& kind, const std::string& bytes) {
    mBundles.back().built.assetPaths.push_back(relativePath);
    mBundles.back().built.relativePaths.push_back(relativePath);
    return AddHidden(relativePath, kind, bytes);
}

TestContent& TestContent::AddHidden(const std::string& name, const std::string& kind, const std::string& bytes) {
    mBundles.back().writer.Add(name, kind, bytes);
    return *this;
}

bool TestContent::Has(const std::string& bundle) const {
    return std::any_of(mBundles.begin(), mBundles.end(), [&](const Content& own) { return own.built.name == bundle; });
}

void TestContent::Write() {
    if (!Has("shaders.vessand")) Bundle("shaders.vessand");
    if (!Has("atlas.vessand")) Bundle("atlas.vessand").Add("Atlas/runtime_atlas_config_test", "data", "{}");
    const std::string folder = Utility::realStreamingAssetsPath();
    std::vector<BuiltBundle> built;
    // Works on a copy of the description. The sums need the final bytes, so they are set before
    // the description joins `built`, from which the lists are made.
    const auto write = [&](BuiltBundle bundle, const std::string& file) {
        bundle.Sum(file);
        WriteFast(folder + bundle.name, file);
        built.push_back(std::move(bundle));
    };
    for (Content& bundle : mBundles) write(bundle.built, bundle.writer.Write());
    WriteFast(folder + Utility::GetPlatformName(), BuiltBundle::WriteManifest(built));
    // The paths are collected before `write` appends this bundle, so it doesn't list itself. With
    // one bundle from the test and two added ones, `built` grows here from 3 to 4 entries, and the
    // file list below covers all 4.
    write({.name = "manifest.vessand"}, BuiltBundle::WritePaths(built));
    WriteFast(folder + "filelist.txt", BuiltBundle::WriteCheckValues(built));
}

}  // namespace Quillory
