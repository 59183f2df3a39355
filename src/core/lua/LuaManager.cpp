/*
 * Creates the script state, runs the start scripts and forwards frame and quit events to them.
 * `Init` must come before `Run`, which loads the scripts and keeps the three functions that
 * `Update`, `LateUpdate` and `NotifyQuit` call. After `Terminate`, these references are empty and
 * calls do nothing.
 */
#include "core/lua/LuaManager.h"

#include "core/lua/ScriptFiles.h"
#include "core/lua/ScriptRoutines.h"
#include "core/lua/binding/ScriptModule.h"
#include "core/lua/binding/ScriptState.h"
#include "engine/base/CallGuarded.h"
#include "engine/base/Runtime.h"
#include "engine/time/Time.h"

namespace Quillory {

bool LuaManager::Init() {
    _lua = ScriptState::Create(Runtime::State<ScriptSettings>());
    if (!_lua) return false;
    ScriptModule::OpenAll(_lua->Stack());
    ScriptRoutines::RunOn(*this);
    return true;
}

void LuaManager::Terminate() {
    _lateUpdate = _update = _onApplicationquit = nullptr;
    _lua = nullptr;
}

void LuaManager::Run() {
    if (!_lua) return;
    DoFile(kBaseScript);
    DoFile("Script/Init");
    // Looked up after both scripts, so either can define these functions. A missing one only logs
    // a warning.
    _lateUpdate = GetLuaFunc("LateUpdate");
    _update = GetLuaFunc("Update");
    _onApplicationquit = GetLuaFunc("OnApplicationQuit");
}

void LuaManager::DoFile(const std::string& fileName) {
    if (!_lua) return;
    const auto text = ReadScript(fileName);
    if (!text) throw Error("There is no script " + fileName);
    // In Lua, "@" marks a chunk name as a file name, so errors begin like "Script/Init:1:".
    _lua->Load(*text, "@" + fileName)();
}

ScriptFunction LuaManager::GetLuaFunc(const std::string& name) {
    const ScriptFunction found = _lua ? _lua->Find(name) : nullptr;
    if (_lua && !found) Debug::LogWarning("The scripts have no function {0}", name);
    return found;
}

ScriptValues LuaManager::CallLuaFunction(const std::string& name, const ScriptValues& arguments) {
    const ScriptFunction function = GetLuaFunc(name);
    ScriptCall call(function.Reference().get());
    if (!call) return {};
    // Lua's stack doesn't grow by itself when native code pushes values.
    call.Stack().Reserve(static_cast<int>(arguments.size()));
    for (const ScriptValue& argument : arguments) argument.Push(call.Stack());
    call.Run(static_cast<int>(arguments.size()));
    ScriptValues results;
    for (int i = 0; i < call.ResultCount(); ++i) {
        results.push_back(ScriptValue::Read(call.Stack(), call.FirstResult() + i));
    }
    return results;
}

void LuaManager::Update() {
    _update(Time::DeltaTime(), Time::UnscaledDeltaTime());
}

void LuaManager::LateUpdate() {
    _lateUpdate();
}

void LuaManager::NotifyQuit() {
    // Emptied before the call, so a repeated or nested quit doesn't run the function again, even
    // if it fails.
    const ScriptFunction quit = std::exchange(_onApplicationquit, nullptr);
    CallGuarded(typeid(*this), "NotifyQuit", [&] { quit(); });
}

}  // namespace Quillory
