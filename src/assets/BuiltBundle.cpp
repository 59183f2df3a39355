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

void AddNeeds(const BundlesByName& all, const std::string& name, std::set<std::string>& complete) {
    const auto found = all.find(name);
    if (found == all.end()) return;
    for (const std::string& needed : found->second->needs) {
        if (complete.insert(needed).second) AddNeeds(all, needed, complete);
    }
}

}  // namespace

void BuiltBundle::SetChecksums(std::string_view file) {
    hash = Md5::Of(file);
    check = BundleFile::Checksum(file);
}

std::string BuiltBundle::WriteManifest(const std::vector<BuiltBundle>& bundles) {
    BundlesByName all;
    for (const BuiltBundle& bundle : bundles) all[bundle.name] = &bundle;
    std::vector<BundleInfo> infos;
    for (const auto& [name, bundle] : all) {
        std::set<std::string> complete;
        AddNeeds(all, name, complete);
        complete.erase(name);
        infos.push_back({name, bundle->hash, {complete.begin(), complete.end()}});
    }
    BundleWriter writer;
    writer.Add("AssetBundleManifest", std::string(AssetBundleManifest::kAssetKind),
               PrintRecord(AssetBundleManifest(std::move(infos))));
    return writer.Write();
}

std::string BuiltBundle::WritePaths(const std::vector<BuiltBundle>& bundles) {
    RuntimeManifestFile file;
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
