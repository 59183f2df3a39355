#pragma once

#include <vector>

#include "core/lua/binding/ScriptStack.h"

namespace Quillory {

/// A native module that scripts can load with `require`. Register it with a static object of this class.
class ScriptModule {
public:
    /// Pushes the module's table. Called once for each new script state.
    using Entry = int (*)(lua_State*);

    /// Key of a table in the Lua registry. Scripts know this table as `package.loaded`.
    static constexpr char kLoaded[] = "modules";

    ScriptModule(const char* name, Entry entry);

    static void OpenAll(ScriptStack stack);

private:
    static std::vector<ScriptModule>& All();

    const char* mName;
    Entry mEntry;
};

}  // namespace Quillory
