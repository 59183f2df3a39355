#include "actions/tree/TreePart.h"

#include "engine/base/Debug.h"

namespace Quillory {

namespace {

/// Returns the registered classes by name. They are registered before `main` starts.
std::unordered_multimap<std::string_view, const NodeClass*>& NodeClasses() {
    static std::unordered_multimap<std::string_view, const NodeClass*> classes;
    return classes;
}

}  // namespace

std::string_view TreePart::ClassName() const {
    return mClass ? mClass->Name() : "";
}

NodeClass::NodeClass(const char* name, TreePart* (*make)(), const FieldList& (*fields)(), void* (*address)(TreePart&))
    : mName(name), mMake(make), mFields(fields), mAddress(address) {
    NodeClasses().emplace(name, this);
}

const NodeClass* NodeClass::Find(std::string_view name) {
    const size_t count = NodeClasses().count(name);
    if (count > 1) Debug::LogError("Two classes of tree nodes are called {0}", name);
    return count == 1 ? NodeClasses().find(name)->second : nullptr;
}

std::unique_ptr<TreePart> NodeClass::Make() const {
    std::unique_ptr<TreePart> part(mMake());
    part->mClass = this;
    return part;
}

std::unique_ptr<TreePart> NodeClass::Create() const {
    auto part = Make();
    part->OnCreate();
    return part;
}

std::unique_ptr<TreePart> NodeClass::Copy(const TreePart& original) const {
    auto part = Make();
    Fields().Copy(Address(*part), Address(original));
    return part;
}

}  // namespace Quillory
