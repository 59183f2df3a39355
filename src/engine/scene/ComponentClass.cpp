#include "engine/scene/ComponentClass.h"

#include "engine/base/Debug.h"

namespace Quillory {

namespace {

std::unordered_map<std::string_view, ComponentClass>& Classes() {
    static std::unordered_map<std::string_view, ComponentClass> classes;
    return classes;
}

}  // namespace

ComponentClass::ComponentClass(const char* name, Factory make, FieldsOf fields, AddressOf address, Test matches)
    : mName(name), mMake(make), mFields(fields), mAddress(address), mMatches(matches) {
    if (!Classes().emplace(name, *this).second) Debug::LogError("Two component classes {0}; the first one holds", name);
}

const ComponentClass* ComponentClass::Find(std::string_view name) {
    const auto found = Classes().find(name);
    return found == Classes().end() ? nullptr : &found->second;
}

}  // namespace Quillory
