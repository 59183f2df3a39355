#pragma once

#include <span>
#include <vector>

#include "engine/base/Runtime.h"

namespace Quillory {

/// The enabled components of a class, in the order in which they were enabled. The class must call `Add` in `OnEnable`
/// and `Remove` in `OnDisable`.
template <class T>
class EnabledList {
public:
    static void Add(T& component) { Runtime::State<EnabledList>().mAll.push_back(&component); }
    static void Remove(T& component) {
        if (Runtime::Has<EnabledList>()) std::erase(Runtime::State<EnabledList>().mAll, &component);
    }
    /// The returned span is valid until a component is added or removed.
    static std::span<T* const> All() { return Runtime::State<EnabledList>().mAll; }
    static T* Last() { return All().empty() ? nullptr : All().back(); }

private:
    std::vector<T*> mAll;
};

}  // namespace Quillory
