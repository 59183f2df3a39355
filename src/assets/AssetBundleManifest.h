#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// What the packer tells of one bundle.
struct BundleInfo {
    std::string name;
    /// The hash of the bundle's content, 32 hexadecimal digits.
    std::string hash;
    /// All bundles that this one needs, also what those need.
    std::vector<std::string> dependencies;

    FIELDS(BundleInfo, name, hash, dependencies)
};

/// All bundles of a build, by their names.
class AssetBundleManifest {
public:
    static constexpr std::string_view kAssetKind = "manifest";

    AssetBundleManifest() = default;
    explicit AssetBundleManifest(std::vector<BundleInfo> bundles);

    const std::vector<BundleInfo>& All() const { return mBundles; }
    std::vector<std::string> GetAllAssetBundlesWithVariant() const;
    /// The bundles that a bundle needs; empty for one that the build does not know.
    const std::vector<std::string>& GetAllDependencies(const std::string& name) const;
    const std::string& GetAssetBundleHash(const std::string& name) const;

    FIELDS(AssetBundleManifest, mBundles)

private:
    const BundleInfo& Find(const std::string& name) const;

    /// All bundles, sorted by name.
    std::vector<BundleInfo> mBundles;
};

}  // namespace Quillory
