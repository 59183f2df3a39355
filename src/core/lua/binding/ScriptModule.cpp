#include "core/lua/binding/ScriptModule.h"

#include <lua.hpp>

namespace Quillory {

ScriptModule::ScriptModule(const char* name, Entry entry) : mName(name), mEntry(entry) {
    All().push_back(*this);
}

std::vector<ScriptModule>& ScriptModule::All() {
    static std::vector<ScriptModule> modules;
    return modules;
}

void ScriptModule::OpenAll(ScriptStack stack) {
    lua_State* lua = stack.Lua();
    for (const ScriptModule& module : All()) {
        const int before = stack.Count();
        lua_getfield(lua, LUA_REGISTRYINDEX, kLoaded);
        module.mEntry(lua);
        lua_setfield(lua, before + 1, module.mName);
        lua_settop(lua, before);
    }
}

}  // namespace Quillory
