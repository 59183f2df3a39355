#pragma once

#include "core/lua/binding/ScriptOwner.h"
#include "core/lua/binding/ScriptValue.h"
#include "core/managers/Attributes.h"
#include "core/managers/IManager.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// Owns the script state and is the way from native code to the scripts' global functions. Names are dotted, such as
/// "StageManager.OnAction". A missing function is a warning and gives the empty value, and so does every call after
/// the end. An error in a script throws `Error` with its trace.
class LuaManager final : public Component, public IManager {
public:
    static constexpr MgrAttribute Mark{Core::globalSessionID};

    bool Init() override;
    void Terminate() override;

    /// Runs the base scripts and looks up what is called every frame: what only later scripts define is not.
    void Run();
    /// Runs a script file, named without extension. Throws `Error` when there is none.
    void DoFile(const std::string& fileName);

    ScriptFunction GetLuaFunc(const std::string& name);
    ScriptValues CallLuaFunction(const std::string& name, const ScriptValues& arguments = {});
    template <class... Arguments>
    void CallFunction(const std::string& name, const Arguments&... arguments) {
        GetLuaFunc(name).Call<void>(arguments...);
    }
    /// Calls a global function and gives its first result; a tuple as `Result` takes several.
    template <class Result = void, class... Arguments>
    Result InvokeLuaFunction(const std::string& name, const Arguments&... arguments) {
        return GetLuaFunc(name).Call<Result>(arguments...);
    }

    /// Calls the scripts' "OnApplicationQuit", once a run. An error in it is logged, and the game ends all the same.
    void TellQuit();

    /// Does nothing: the interpreter collects its garbage by itself.
    void LuaGC() {}

protected:
    void Update() override;
    void LateUpdate() override;
    void OnApplicationQuit() override { TellQuit(); }
    void OnDestroy() override { Terminate(); }

private:
    ScriptOwner _lua;
    ScriptFunction _lateUpdate;
    ScriptFunction _update;
    ScriptFunction _onApplicationquit;
};

}  // namespace Quillory
