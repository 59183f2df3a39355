#pragma once

#include "engine/base/Delegate.h"

namespace Quillory {

/// Carries a native callback into the scripts, which run it with `callback:Invoke()`.
class CSInLuaFunction {
public:
    explicit CSInLuaFunction(const Delegate<void()>& func) : _func(func) {}

    void Invoke() const { _func(); }

private:
    Delegate<void()> _func;
};

}  // namespace Quillory
