/*
 * Collects modules as their static objects are constructed, then stores their tables by name in a
 * script state.
 */
#include "core/lua/binding/ScriptModule.h"

#include <lua.hpp>

namespace Quillory {

ScriptModule::ScriptModule(const char* name, Entry entry) : mName(name), mEntry(entry) {
    All().push_back(*this);
}

std::vector<ScriptModule>& ScriptModule::All() {
    // Created on first use, because static objects in other source files may register in any
    // order.
    static std::vector<ScriptModule> modules;
    return modules;
}

void ScriptModule::OpenAll(ScriptStack stack) {
    lua_State* lua = stack.Lua();
    for (const ScriptModule& module : All()) {
        lua_getfield(lua, LUA_REGISTRYINDEX, kLoaded);
        const int loaded = stack.Count();
        module.mEntry(lua);  // Pushes the module's table.
        lua_setfield(lua, loaded, module.mName);
        // Removes the `kLoaded` table and anything else the entry left above it.
        lua_settop(lua, loaded - 1);
    }
}

}  // namespace Quillory
