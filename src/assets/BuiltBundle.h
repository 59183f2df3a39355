#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// What a build tells of one bundle that it wrote.
struct BuiltBundle {
    std::string name;
    std::string hash;
    uint32_t check = 0;
    /// The names of the assets in the bundle and, side by side, the paths under which the game asks for them.
    std::vector<std::string> assetPaths;
    std::vector<std::string> relativePaths;
    /// The bundles that its assets refer to.
    std::vector<std::string> needs;

    FIELDS(BuiltBundle, name, hash, check, assetPaths, relativePaths, needs)

    /// Sets `hash` and `check` to the sums of the file's bytes.
    void Sum(std::string_view file);

    /// Writes the bundle named like the platform: variants, dependencies and hashes of the others.
    static std::string WriteManifest(const std::vector<BuiltBundle>& bundles);
    /// Writes "manifest.vessand": where each asset lies.
    static std::string WritePaths(const std::vector<BuiltBundle>& bundles);
    /// Writes "filelist.txt": the check value of each bundle.
    static std::string WriteCheckValues(const std::vector<BuiltBundle>& bundles);
};

}  // namespace Quillory
