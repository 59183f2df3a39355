#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <typeinfo>

#include "core/managers/IManager.h"

namespace Quillory {

class SimpleMgrContainer;

/// The way to the global managers. Looking one up is a walk over all of them: whoever needs one often keeps it.
class Manager {
public:
    /// None until the launcher has made it.
    static SimpleMgrContainer* GetMgrContainer();

    /// The first active manager of the class, or one derived from it; else the first that waits for its start.
    template <class T>
    static T* Get() {
        return dynamic_cast<T*>(Find([](IManager& mgr) { return dynamic_cast<T*>(&mgr) != nullptr; }));
    }
    /// By the name of its class.
    static IManager* Get(std::string_view name);

    // These do as the container's own; without one they throw.

    /// Whoever calls it includes "core/managers/SimpleMgrContainer.h".
    template <class T>
    static void RegisterManager(const std::string& group);
    static void RegisterManager(IManager& mgr, const std::string& group);
    template <class T>
    static void UnRegisterManager(const std::string& group) {
        UnRegisterManager(typeid(T), group);
    }
    static bool Init(const std::optional<std::string>& group = {});
    static void Terminate(const std::optional<std::string>& group = {});

private:
    static IManager* Find(const std::function<bool(IManager&)>& test);
    static void UnRegisterManager(const std::type_info& type, const std::string& group);
};

}  // namespace Quillory
