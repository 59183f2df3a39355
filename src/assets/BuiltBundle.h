#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Describes a bundle that was written by a build.
struct BuiltBundle {
    std::string name;
    std::string hash;
    uint32_t check = 0;
    /// Names of the assets inside the bundle.
    std::vector<std::string> assetPaths;
    /// Paths by which the game loads the assets, in the same order as `assetPaths`.
    std::vector<std::string> relativePaths;
    /// Names of the other bundles that the assets in this bundle refer to.
    std::vector<std::string> needs;

    FIELDS(BuiltBundle, name, hash, check, assetPaths, relativePaths, needs)

    /// Sets `hash` and `check` to the checksums of the file's content.
    void SetChecksums(std::string_view file);

    /// Returns the content of the manifest bundle, which lists the dependencies and hashes of all bundles. Its file is
    /// named after the platform.
    static std::string WriteManifest(const std::vector<BuiltBundle>& bundles);
    /// Returns the content of "manifest.vessand", which maps asset paths to bundles.
    static std::string WritePaths(const std::vector<BuiltBundle>& bundles);
    /// Returns the content of "filelist.txt", which lists the checksums of all bundles.
    static std::string WriteChecksums(const std::vector<BuiltBundle>& bundles);
};

}  // namespace Quillory
