#include "assets/BundleVariants.h"

#include "assets/Bundles.h"
#include "engine/base/Debug.h"

namespace Quillory {

BundleVariants::BundleVariants(const std::vector<std::string>& bundlesWithVariant) {
    for (const char* variant : {Bundles::TEXTURE_VARIANT_HIGH, Bundles::TEXTURE_VARIANT_LOW, Bundles::VARIANT_HIGH,
                                Bundles::VARIANT_LOW}) {
        mNames[variant];
    }
    for (const std::string& name : bundlesWithVariant) {
        const auto variant = mNames.find(name.substr(name.rfind('.') + 1));
        if (variant == mNames.end()) {
            Debug::LogError("Found Invalid Bundle Variant Type:{0}", name);
        } else {
            variant->second[name.substr(0, name.find('.'))] = name;
        }
    }
}

const std::string* BundleVariants::Find(const std::string& name, const std::string& variant) const {
    const auto names = mNames.find(variant);
    const size_t dot = name.find('.');
    if (names == mNames.end() || dot == name.npos) return nullptr;
    const auto found = names->second.find(name.substr(0, dot));
    return found == names->second.end() ? nullptr : &found->second;
}

}  // namespace Quillory
