#include "assets/bundle/AssetObject.h"

namespace Quillory {

namespace {

/// Filled before `main`, constant from then on.
std::vector<const AssetClass*>& Classes() {
    static std::vector<const AssetClass*> classes;
    return classes;
}

}  // namespace

const AssetClass* AssetClass::OfKind(std::string_view kind) {
    for (const AssetClass* type : Classes()) {
        if (type->kind == kind) return type;
    }
    return nullptr;
}

AssetRegistration::AssetRegistration(const AssetClass& type) {
    Classes().push_back(&type);
}

}  // namespace Quillory
