#pragma once

#include "core/lua/binding/ScriptOwner.h"
#include "core/lua/binding/ScriptValue.h"
#include "core/managers/Attributes.h"
#include "core/managers/IManager.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// Owns the script state, and lets native code call global script functions by name, such as "StageManager.OnAction".
/// Calling a function that doesn't exist logs a warning and returns default values. Calls after `Terminate` also return
/// default values. If a script fails, the call throws `Error` with a stack trace.
class LuaManager final : public Component, public IManager {
public:
    static constexpr MgrAttribute Mark{Core::globalSessionID};

    bool Init() override;
    void Terminate() override;

    /// Runs the base scripts, then looks up "Update", "LateUpdate" and "OnApplicationQuit". If a later script redefines
    /// these functions, the game still calls the old ones.
    void Run();
    /// Runs a script file. `fileName` has no extension. Throws `Error` if the file doesn't exist.
    void DoFile(const std::string& fileName);

    ScriptFunction GetLuaFunc(const std::string& name);
    /// Calls a global function, such as "Shop.Open", and returns all its results. Returns nothing if there is no such
    /// function.
    ScriptValues CallLuaFunction(const std::string& name, const ScriptValues& arguments = {});
    template <class... Arguments>
    void CallFunction(const std::string& name, const Arguments&... arguments) {
        GetLuaFunc(name).Call<void>(arguments...);
    }
    /// Calls a global function and returns its first result. To get several results, use a tuple as `Result`.
    template <class Result = void, class... Arguments>
    Result InvokeLuaFunction(const std::string& name, const Arguments&... arguments) {
        return GetLuaFunc(name).Call<Result>(arguments...);
    }

    /// Calls the script function "OnApplicationQuit", unless it was already called. Logs errors instead of throwing
    /// them, so that the game can still quit.
    void NotifyQuit();

    /// Does nothing: the interpreter collects its garbage automatically.
    void LuaGC() {}

protected:
    void Update() override;
    void LateUpdate() override;
    void OnApplicationQuit() override { NotifyQuit(); }
    void OnDestroy() override { Terminate(); }

private:
    ScriptOwner _lua;
    ScriptFunction _lateUpdate;
    ScriptFunction _update;
    ScriptFunction _onApplicationquit;
};

}  // namespace Quillory
