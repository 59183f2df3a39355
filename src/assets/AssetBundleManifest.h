#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Describes one bundle in the manifest.
struct BundleInfo {
    std::string name;
    /// Hash of the bundle file, 32 hexadecimal digits.
    std::string hash;
    /// Names of all bundles that this bundle depends on, directly or indirectly.
    std::vector<std::string> dependencies;

    FIELDS(BundleInfo, name, hash, dependencies)
};

/// Lists all bundles of a build with their hashes and dependencies.
class AssetBundleManifest {
public:
    static constexpr std::string_view kAssetKind = "manifest";

    AssetBundleManifest() = default;
    explicit AssetBundleManifest(std::vector<BundleInfo> bundles);

    const std::vector<BundleInfo>& All() const { return mBundles; }
    std::vector<std::string> GetAllAssetBundlesWithVariant() const;
    /// Returns all direct and indirect dependencies of a bundle. Empty for an unknown bundle.
    const std::vector<std::string>& GetAllDependencies(const std::string& name) const;
    const std::string& GetAssetBundleHash(const std::string& name) const;

    FIELDS(AssetBundleManifest, mBundles)

private:
    const BundleInfo& Find(const std::string& name) const;

    /// Sorted by name.
    std::vector<BundleInfo> mBundles;
};

}  // namespace Quillory
