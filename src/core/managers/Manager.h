#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <typeinfo>

#include "core/managers/IManager.h"
#include "engine/base/Life.h"

namespace Quillory {

class SimpleMgrContainer;

/// The way to the global managers. Main thread only.
class Manager {
public:
    /// The container of all managers; none until the launcher has made it.
    static SimpleMgrContainer* GetMgrContainer();

    /// The first active manager of the class, or one derived from it; else the first that waits for its start.
    template <class T>
    static T* Get() {
        Known& known = sKnown<T>;
        if (known.changes != sChanges || !known.life.Alive()) {
            known = Look([](IManager& mgr) -> void* { return dynamic_cast<T*>(&mgr); });
        }
        return static_cast<T*>(known.manager);
    }
    /// The manager whose class has that name.
    static IManager* Get(std::string_view name);

    // These do as the container's own; without one they throw.

    /// Makes a manager of the group. Whoever calls it includes "core/managers/SimpleMgrContainer.h".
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
    friend class SimpleMgrContainer;

    /// What the last look for a class found; holds while the manager lives and the container's lists stay as they are.
    struct Known {
        void* manager;
        Life life;
        uint64_t changes;
    };
    template <class T>
    static inline Known sKnown{};
    static inline uint64_t sChanges = 0;

    static Known Look(void* (*cast)(IManager&));
    static IManager* Find(const std::function<bool(IManager&)>& test);
    static void UnRegisterManager(const std::type_info& type, const std::string& group);
};

}  // namespace Quillory
