#pragma once

#include <span>
#include <vector>

#include "engine/base/Runtime.h"

namespace Quillory {

/// The components of a class between their `OnEnable` and their `OnDisable`, in the order in which they were enabled.
template <class T>
class EnabledList {
public:
    static void Add(T& component) { Runtime::State<EnabledList>().mAll.push_back(&component); }
    static void Remove(T& component) {
        if (Runtime::Has<EnabledList>()) std::erase(Runtime::State<EnabledList>().mAll, &component);
    }
    /// Valid until one is switched.
    static std::span<T* const> All() { return Runtime::State<EnabledList>().mAll; }
    static T* Last() { return All().empty() ? nullptr : All().back(); }

private:
    std::vector<T*> mAll;
};

}  // namespace Quillory
