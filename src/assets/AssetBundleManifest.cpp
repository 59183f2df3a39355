/*
 * Answers lookups by bundle name with a binary search, which relies on the order set up by the
 * constructor. The dependency and hash getters share `Find` and return references, so their
 * results are valid only as long as the list is unchanged.
 */
#include "assets/AssetBundleManifest.h"

#include "assets/BundleVariants.h"

namespace Quillory {

AssetBundleManifest::AssetBundleManifest(std::vector<BundleInfo> bundles) : mBundles(std::move(bundles)) {
    std::sort(mBundles.begin(), mBundles.end(), [](const auto& a, const auto& b) { return a.name < b.name; });
}

std::vector<std::string> AssetBundleManifest::GetAllAssetBundlesWithVariant() const {
    std::vector<std::string> names;
    for (const BundleInfo& bundle : mBundles) {
        if (BundleVariants::HasVariant(bundle.name)) names.push_back(bundle.name);
    }
    return names;
}

const std::vector<std::string>& AssetBundleManifest::GetAllDependencies(const std::string& name) const {
    return Find(name).dependencies;
}

const std::string& AssetBundleManifest::GetAssetBundleHash(const std::string& name) const {
    return Find(name).hash;
}

const BundleInfo& AssetBundleManifest::Find(const std::string& name) const {
    // Static because the getters return references into this record after the call has ended.
    static const BundleInfo unknown;
    const auto found =
        std::lower_bound(mBundles.begin(), mBundles.end(), name,
                         [](const BundleInfo& bundle, const std::string& key) { return bundle.name < key; });
    // With bundles "a" and "c", the search for "b" stops at "c", so the name must be compared
    // again.
    return found != mBundles.end() && found->name == name ? *found : unknown;
}

}  // namespace Quillory
