#pragma once

#include "engine/base/Runtime.h"

namespace Quillory {

/// Base class for singletons that aren't components: `class Locator : public Singleton<Locator>`. The instance is
/// created when any thread first uses it.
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
