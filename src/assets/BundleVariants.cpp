/*
 * Finds a bundle's full name in a variant through a two-level map, which the constructor fills and
 * `Find` reads with the same `BaseName` keys.
 */
#include "assets/BundleVariants.h"

#include "assets/Bundles.h"
#include "engine/base/Debug.h"

namespace Quillory {

bool BundleVariants::HasVariant(const std::string& name) {
    // For "a/b.vessand.high", the search starts at index 4, behind the first dot, and finds the
    // dot at 11.
    return name.find('.', BaseName(name).size() + 1) != name.npos && !name.ends_with(".vessand");
}

std::string BundleVariants::BaseName(const std::string& name) {
    const size_t ending = name.rfind(".vessand");
    // Without ".vessand", the name is cut at the first dot after the last slash. If there is no
    // slash, `npos + 1` wraps to 0.
    return name.substr(0, ending != name.npos ? ending : name.find('.', name.rfind('/') + 1));
}

BundleVariants::BundleVariants(const std::vector<std::string>& bundlesWithVariant) {
    // Start with an empty list for each variant that exists.
    for (const char* variant :
         {Bundles::TEXTURE_VARIANT_HIGH, Bundles::TEXTURE_VARIANT_LOW, Bundles::VARIANT_HIGH, Bundles::VARIANT_LOW}) {
        // These keys also decide which variants are accepted below.
        mNames.try_emplace(variant);
    }
    for (const std::string& name : bundlesWithVariant) {
        const auto variant = mNames.find(name.substr(name.rfind('.') + 1));
        if (variant == mNames.end()) {
            Debug::LogError("Found Invalid Bundle Variant Type:{0}", name);
        } else {
            // For example, "icons.vessand.high" is the variant "high" of "icons".
            variant->second[BaseName(name)] = name;
        }
    }
}

const std::string* BundleVariants::Find(const std::string& name, const std::string& variant) const {
    const auto names = mNames.find(variant);
    const std::string base = BaseName(name);
    // A name without an extension never matches, even if its base name is listed.
    if (names == mNames.end() || base == name) return nullptr;
    const auto found = names->second.find(base);
    return found == names->second.end() ? nullptr : &found->second;
}

}  // namespace Quillory
