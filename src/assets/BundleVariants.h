#pragma once

#include <string>
#include <unordered_map>
#include <vector>

namespace Quillory {

/// Finds the variants of bundles: the variant "high" of "NAME.vessand" is "NAME.vessand.high".
class BundleVariants {
public:
    /// Returns whether a bundle's name includes a variant, such as "high" in "a/b.vessand.high". Dots in folder names
    /// don't count.
    static bool HasVariant(const std::string& name);
    /// Returns the name without its extensions: "a/b" for "a/b.vessand.high".
    static std::string BaseName(const std::string& name);

    /// Logs an error for each bundle with an unknown variant, and ignores the bundle.
    explicit BundleVariants(const std::vector<std::string>& bundlesWithVariant);

    /// Returns the full name of a bundle in the given variant. Null if the bundle has no such variant. `name` may
    /// already include another variant.
    const std::string* Find(const std::string& name, const std::string& variant) const;

private:
    /// Full names of bundles, by variant and then by base name.
    std::unordered_map<std::string, std::unordered_map<std::string, std::string>> mNames;
};

}  // namespace Quillory
