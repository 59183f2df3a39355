#pragma once

#include <string>
#include <unordered_map>
#include <vector>

namespace Quillory {

/// Which bundles come in variants: "NAME.vessand.VARIANT" stands in for every name with the same text before its first
/// dot.
class BundleVariants {
public:
    /// Whether a name has a variant: "a/b.vessand.high" has one; its base name is "a/b". Dots of folders don't count.
    static bool HasVariant(const std::string& name);
    static std::string BaseName(const std::string& name);

    /// Sorts the bundles by their variants. An unknown variant is an error line, and left out.
    explicit BundleVariants(const std::vector<std::string>& bundlesWithVariant);

    /// The bundle of that variant; none when there is no such one.
    const std::string* Find(const std::string& name, const std::string& variant) const;

private:
    /// Names of bundles, by variant and then by base name.
    std::unordered_map<std::string, std::unordered_map<std::string, std::string>> mNames;
};

}  // namespace Quillory
