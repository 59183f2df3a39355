/*
 * Collects native entry functions and runs each on a script state.
 */
#include "core/lua/ScriptModule.h"

namespace Quillory {

std::vector<ScriptModule::Entry>& ScriptModule::All() {
    // Created on first use, because static objects may register before other statics exist.
    static std::vector<Entry> entries;
    return entries;
}

void ScriptModule::OpenAll(ScriptStack stack) {
    for (const Entry open : All()) {
        const int before = stack.Count();
        open(stack.Lua());
        stack.Drop(stack.Count() - before);
    }
}

}  // namespace Quillory
