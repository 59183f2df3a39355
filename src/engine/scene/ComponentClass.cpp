#include "engine/scene/ComponentClass.h"

namespace Quillory {

namespace {

std::unordered_map<std::string_view, ComponentClass::Factory>& Classes() {
    static std::unordered_map<std::string_view, ComponentClass::Factory> classes;
    return classes;
}

}  // namespace

ComponentClass::ComponentClass(const char* name, Factory factory) {
    Classes().emplace(name, factory);
}

std::unique_ptr<Component> ComponentClass::Make(std::string_view name) {
    const auto found = Classes().find(name);
    return found == Classes().end() ? nullptr : found->second();
}

bool ComponentClass::Known(std::string_view name) {
    return Classes().contains(name);
}

}  // namespace Quillory
