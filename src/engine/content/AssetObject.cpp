#include "engine/content/AssetObject.h"

namespace Quillory {

namespace {

/// Filled before `main` starts, and constant from then on.
std::vector<const AssetClass*>& KnownAssetClasses() {
    static std::vector<const AssetClass*> classes;
    return classes;
}

}  // namespace

const AssetClass* AssetClass::OfKind(std::string_view kind) {
    for (const AssetClass* type : KnownAssetClasses()) {
        if (type->kind == kind) return type;
    }
    return nullptr;
}

AssetRegistration::AssetRegistration(const AssetClass& type) {
    KnownAssetClasses().push_back(&type);
}

AssetSource AssetSource::Of(std::string bytes, std::string_view name) {
    const auto kept = std::make_shared<const std::string>(std::move(bytes));
    return {name, name.substr(name.rfind('/') + 1), *kept, kept};
}

}  // namespace Quillory
