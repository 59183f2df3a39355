#pragma once

#include <string>
#include <unordered_map>
#include <vector>

namespace Quillory {

/// Which bundles come in variants: "NAME.vessand.VARIANT" stands in for every name with the same text before its first
/// dot.
class BundleVariants {
public:
    /// "a/b.vessand.high" has one, and is "a/b" without its endings. Dots in the names of folders mean nothing.
    static bool HasVariant(const std::string& name);
    static std::string BaseName(const std::string& name);

    /// An unknown variant is an error line, and left out.
    explicit BundleVariants(const std::vector<std::string>& bundlesWithVariant);

    /// The bundle of that variant; none when there is no such one.
    const std::string* Find(const std::string& name, const std::string& variant) const;

private:
    /// By variant, then by base name.
    std::unordered_map<std::string, std::unordered_map<std::string, std::string>> mNames;
};

}  // namespace Quillory
