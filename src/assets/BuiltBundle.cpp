#include "assets/BuiltBundle.h"

#include <set>

#include "assets/AssetBundleManifest.h"
#include "assets/BundleCRC.h"
#include "assets/RuntimeManifest.h"
#include "assets/bundle/BundleFile.h"
#include "assets/bundle/BundleWriter.h"
#include "core/strings/Md5.h"

namespace Quillory {

namespace {

using BundlesByName = std::map<std::string, const BuiltBundle*>;

/// Adds the names of all bundles that a bundle depends on, directly or indirectly.
void AddDependencies(const BundlesByName& bundles, const std::string& name, std::set<std::string>& dependencies) {
    const auto found = bundles.find(name);
    if (found == bundles.end()) return;
    for (const std::string& needed : found->second->needs) {
        const bool isNew = dependencies.insert(needed).second;
        if (isNew) AddDependencies(bundles, needed, dependencies);
    }
}

}  // namespace

void BuiltBundle::SetChecksums(std::string_view file) {
    hash = Md5::Of(file);
    check = BundleFile::Checksum(file);
}

std::string BuiltBundle::WriteManifest(const std::vector<BuiltBundle>& bundles) {
    BundlesByName bundlesByName;
    for (const BuiltBundle& bundle : bundles) bundlesByName[bundle.name] = &bundle;

    std::vector<BundleInfo> infos;
    for (const auto& [name, bundle] : bundlesByName) {
        std::set<std::string> dependencies;
        AddDependencies(bundlesByName, name, dependencies);
        // Bundles can depend on each other, and therefore on themselves. The manifest doesn't list that.
        dependencies.erase(name);
        infos.push_back({name, bundle->hash, {dependencies.begin(), dependencies.end()}});
    }

    // The manifest is a bundle, too. This list is its only asset.
    const AssetBundleManifest manifest(std::move(infos));
    BundleWriter writer;
    writer.Add("AssetBundleManifest", std::string(AssetBundleManifest::kAssetKind), PrintRecord(manifest));
    return writer.Write();
}

std::string BuiltBundle::WritePaths(const std::vector<BuiltBundle>& bundles) {
    RuntimeManifestFile file;
    // All shaders are in one bundle. Their paths are also stored as a separate list.
    RuntimeShaderPathList shaders;
    for (const BuiltBundle& bundle : bundles) {
        if (bundle.name == "shaders.vessand") shaders.paths = bundle.relativePaths;
        if (bundle.assetPaths.empty()) continue;
        file.bundleAssetPathList.push_back({bundle.name, bundle.assetPaths, bundle.relativePaths});
        file.totalAssetCount += static_cast<int>(bundle.assetPaths.size());
    }
    BundleWriter writer;
    writer.Add("Manifest.asset", "data", PrintRecord(file));
    writer.Add("ShaderPaths.asset", "data", PrintRecord(shaders));
    return writer.Write();
}

std::string BuiltBundle::WriteChecksums(const std::vector<BuiltBundle>& bundles) {
    BundleCRC list;
    for (const BuiltBundle& bundle : bundles) {
        list.bundleName.push_back(bundle.name);
        list.crc.push_back(bundle.check);
    }
    return PrintRecord(list);
}

}  // namespace Quillory
