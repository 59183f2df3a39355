#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <typeinfo>

#include "core/managers/IManager.h"
#include "engine/base/LifeHandle.h"

namespace Quillory {

class SimpleMgrContainer;

/// Access to the global managers. Main thread only.
class Manager {
public:
    /// Returns the container of all managers. Null until the launcher has created it.
    static SimpleMgrContainer* GetMgrContainer();

    /// Returns the first active manager that is a T. If there is none, returns the first one that is registered but not
    /// active yet, or null.
    template <class T>
    static T* Get() {
        Cached& cached = sCached<T>;
        if (cached.changes != sChanges || !cached.life.Alive()) {
            cached = Search([](IManager& mgr) -> void* { return dynamic_cast<T*>(&mgr); });
        }
        return static_cast<T*>(cached.manager);
    }
    /// Returns the manager whose class has this name, or null.
    static IManager* Get(std::string_view name);

    // The following functions call the container's functions of the same names. They throw `Error` if there is no
    // container.

    /// Creates a manager and adds it to a group. Callers must include "core/managers/SimpleMgrContainer.h".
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

    /// The last result of `Get` for a class. Valid as long as the manager lives and the container's lists don't change.
    struct Cached {
        void* manager;
        LifeHandle life;
        uint64_t changes;
    };
    template <class T>
    static inline Cached sCached{};
    static inline uint64_t sChanges = 0;

    static Cached Search(void* (*cast)(IManager&));
    static IManager* Find(const std::function<bool(IManager&)>& test);
    static void UnRegisterManager(const std::type_info& type, const std::string& group);
};

}  // namespace Quillory
