#pragma once

#include <vector>

#include "core/lua/binding/ScriptStack.h"

namespace Quillory {

/// A native module that scripts get with `require`. A static object of this class announces it.
class ScriptModule {
public:
    /// Pushes the module's table; called once for each new script state.
    using Entry = int (*)(lua_State*);

    /// Where the registry holds what scripts know as `package.loaded`.
    static constexpr char kLoaded[] = "modules";

    ScriptModule(const char* name, Entry entry);

    static void OpenAll(ScriptStack stack);

private:
    static std::vector<ScriptModule>& All();

    const char* mName;
    Entry mEntry;
};

}  // namespace Quillory
