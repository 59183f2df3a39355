#pragma once

#include "core/lua/binding/ScriptValue.h"

/// Converts script functions to native callbacks, and finds script files.
namespace Quillory::Util {

/// Calls the script function `module`.`func` after removing any "(Clone)" from both names. Returns an empty list if
/// there is no `LuaManager`.
ScriptValues CallMethod(const std::string& module, const std::string& func, const ScriptValues& args);

/// Returns a callback that calls the script function with `pack` as its argument.
Delegate<void()> WrapLuaFunction(const ScriptFunction& function, const ScriptValue& pack);
Delegate<void()> GetNativeAction(const ScriptFunction& function);
Delegate<bool()> GetNativeFuncBool(const ScriptFunction& function);
void Call(const Delegate<void()>& callback);

std::string GetTLuaPath();
void AddLuaPath(std::string path);
void RemoveLuaPath(const std::string& path);
/// Searches the script folders in order, and returns the path of the first matching file. If there is none, returns the
/// path that the file would have in the last folder, or only its name if there are no folders. Throws `Error` for a
/// path outside the game's folders.
std::string SearchLuaPath(const std::string& fileName);

}  // namespace Quillory::Util
