#pragma once

#include "core/lua/binding/ScriptValue.h"

/// Converts script functions to native callbacks, and finds script files.
namespace Quillory::Util {

/// Calls the script function `module`.`func`, after removing any "(Clone)" from this name. Returns nothing if there is
/// no `LuaManager`.
ScriptValues CallMethod(const std::string& module, const std::string& func, const ScriptValues& args);

/// Returns a callback that calls the script function with `pack`.
Delegate<void()> WrapLuaFunction(const ScriptFunction& function, const ScriptValue& pack);
Delegate<void()> GetNativeAction(const ScriptFunction& function);
Delegate<bool()> GetNativeFuncBool(const ScriptFunction& function);
void Call(const Delegate<void()>& callback);

std::string GetTLuaPath();
void AddLuaPath(std::string path);
void RemoveLuaPath(const std::string& path);
/// Returns the path of a script file in the first script folder that contains it. If none does, returns its path in the
/// last folder, or only the name if there are no folders. Throws `Error` for a path outside the game's folders.
std::string SearchLuaPath(const std::string& fileName);

}  // namespace Quillory::Util
