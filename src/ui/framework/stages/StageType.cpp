#include "ui/framework/stages/StageType.h"

namespace Quillory {

namespace {

std::map<std::string, const StageType& (*)()>& Types() {
    static std::map<std::string, const StageType& (*)()> types;
    return types;
}

}  // namespace

StageRegistration::StageRegistration(const char* fullName, const StageType& (*type)()) {
    Types().emplace(fullName, type);
}

const StageType* StageType::Find(const std::string& fullName) {
    const auto found = Types().find(fullName);
    return found == Types().end() ? nullptr : &found->second();
}

}  // namespace Quillory
