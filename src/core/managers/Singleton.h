#pragma once

#include "engine/base/Runtime.h"

namespace Quillory {

/// Base of plain classes with one instance, made when a thread first asks for it: `class Locator : public
/// Singleton<Locator>`.
template <class T>
class Singleton {
public:
    static T& Instance() { return Runtime::State<SingletonCreator>().instance; }

private:
    struct SingletonCreator {
        T instance;
    };
};

}  // namespace Quillory
