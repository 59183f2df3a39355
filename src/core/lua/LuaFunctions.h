#pragma once

#include "core/lua/binding/ScriptValue.h"

/// Script functions as native callbacks, and the folders that scripts are searched in.
namespace Quillory::Util {

/// Calls the script function `module`.`func`; a "(Clone)" in the name is left out. Empty without a Lua host.
ScriptValues CallMethod(const std::string& module, const std::string& func, const ScriptValues& args);

/// A callback that calls the script function with `pack`.
Delegate<void()> WrapLuaFunction(const ScriptFunction& function, const ScriptValue& pack);
Delegate<void()> GetNativeAction(const ScriptFunction& function);
Delegate<bool()> GetNativeFuncBool(const ScriptFunction& function);
void Call(const Delegate<void()>& callback);

std::string GetTLuaPath();
void AddLuaPath(std::string path);
void RemoveLuaPath(const std::string& path);
/// The path of a script file in the first folder that has it. Without one: in the last folder, or the name alone.
/// Throws `Error` where it would look outside the game's folders.
std::string SearchLuaPath(const std::string& fileName);

}  // namespace Quillory::Util
