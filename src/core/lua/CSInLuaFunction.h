#pragma once

#include "engine/base/Delegate.h"

namespace Quillory {

/// Passes a native callback to scripts, which call it with `callback:Invoke()`.
class CSInLuaFunction {
public:
    explicit CSInLuaFunction(const Delegate<void()>& func) : _func(func) {}

    void Invoke() const { _func(); }

private:
    Delegate<void()> _func;
};

}  // namespace Quillory
