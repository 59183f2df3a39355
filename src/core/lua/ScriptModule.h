#pragma once

#include <vector>

#include "core/lua/ScriptStack.h"

namespace Quillory {

/// A native module of the scripts that brings its own entry function, called once for each new script state. What the
/// entry leaves on the stack is dropped.
class ScriptModule {
public:
    using Entry = int (*)(lua_State*);

    /// A static object of this class announces the module.
    explicit ScriptModule(Entry entry) { All().push_back(entry); }

    static void OpenAll(ScriptStack stack);

private:
    static std::vector<Entry>& All();
};

}  // namespace Quillory
