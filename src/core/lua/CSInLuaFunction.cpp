/*
 * Exports the callback wrapper to scripts, which construct it and call `Invoke`.
 */
#include "core/lua/CSInLuaFunction.h"

#include "core/lua/binding/ScriptExport.h"

namespace Quillory {

SCRIPT_CLASS(CSInLuaFunction) {
    exports.Constructor<const Delegate<void()>&>();
    exports.Function<&CSInLuaFunction::Invoke>();
}

}  // namespace Quillory
