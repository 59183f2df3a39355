#include "core/managers/Manager.h"

#include "core/managers/SimpleMgrContainer.h"
#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

struct CachedContainer {
    Ref<SimpleMgrContainer> _mgr;
};

SimpleMgrContainer& Container() {
    return need(Manager::GetMgrContainer(), "manager container");
}

}  // namespace

SimpleMgrContainer* Manager::GetMgrContainer() {
    auto& cached = Runtime::State<CachedContainer>()._mgr;
    if (!cached) cached = SceneObject::FindObjectOfType<SimpleMgrContainer>();
    return cached.Get();
}

IManager* Manager::Get(std::string_view name) {
    return Find([&](IManager& mgr) { return TypeName(typeid(mgr)) == name; });
}

Manager::Cached Manager::Search(void* (*cast)(IManager&)) {
    IManager* found = Find([cast](IManager& mgr) { return cast(mgr) != nullptr; });
    if (!found) return {};
    const auto* tracked = dynamic_cast<const Tracked*>(found);
    return {cast(*found), tracked ? tracked->GetLifeHandle() : Container().GetLifeHandle(), sChanges};
}

IManager* Manager::Find(const std::function<bool(IManager&)>& test) {
    SimpleMgrContainer* container = GetMgrContainer();
    return container ? container->GetManager(test) : nullptr;
}

void Manager::RegisterManager(IManager& mgr, const std::string& group) {
    Container().RegisterManager(mgr, group);
}

void Manager::UnRegisterManager(const std::type_info& type, const std::string& group) {
    Container().UnRegisterManager(type, group);
}

bool Manager::Init(const std::optional<std::string>& group) {
    return Container().Init(group);
}

void Manager::Terminate(const std::optional<std::string>& group) {
    Container().Terminate(group);
}

}  // namespace Quillory
