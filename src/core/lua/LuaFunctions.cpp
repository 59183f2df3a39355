#include "core/lua/LuaFunctions.h"

#include "core/lua/LuaManager.h"
#include "core/lua/ScriptPaths.h"
#include "core/lua/binding/ScriptExport.h"
#include "core/managers/Manager.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"

namespace Quillory::Util {

namespace {

struct LuaPaths {
    std::vector<std::string> luaPaths;
};

std::vector<std::string>& Paths() {
    return Runtime::State<LuaPaths>().luaPaths;
}

}  // namespace

ScriptValues CallMethod(const std::string& module, const std::string& func, const ScriptValues& args) {
    constexpr std::string_view kClone = "(Clone)";
    std::string name = module + "." + func;
    for (size_t at = name.find(kClone); at != name.npos; at = name.find(kClone)) name.erase(at, kClone.size());
    auto* lua = Manager::Get<LuaManager>();
    return lua ? lua->CallLuaFunction(name, args) : ScriptValues();
}

Delegate<void()> WrapLuaFunction(const ScriptFunction& function, const ScriptValue& pack) {
    return [function, pack] {
        if (function) function.Reference()->CallBack<void>(pack);
    };
}

Delegate<void()> GetNativeAction(const ScriptFunction& function) {
    return ToDelegate<void()>(function);
}

Delegate<bool()> GetNativeFuncBool(const ScriptFunction& function) {
    return ToDelegate<bool()>(function);
}

void Call(const Delegate<void()>& callback) {
    callback();
}

std::string GetTLuaPath() {
    return Folders::ApplicationData() + "/Res/TLua/";
}

void AddLuaPath(std::string path) {
    if (!path.ends_with('/')) path += '/';
    if (std::find(Paths().begin(), Paths().end(), path) == Paths().end()) Paths().push_back(path);
}

void RemoveLuaPath(const std::string& path) {
    std::erase(Paths(), path);
}

std::string SearchLuaPath(const std::string& fileName) {
    std::string candidate = fileName;
    for (const std::string& path : Paths()) {
        candidate = path + fileName;
        if (Files::Exists(ScriptPaths::CheckRead(candidate))) break;
    }
    return candidate;
}

// Scripts call these functions as `Util.CallMethod`, `Util.WrapLuaFunction` and so on. A lambda needs a name, the
// others keep their C++ names.
SCRIPT_TABLE(Util) {
    // Returns a list of the results, or nil if there are none.
    exports.Function<[](const std::string& module, const std::string& func, const ScriptValues& args) {
        ScriptValues results = CallMethod(module, func, args);
        return results.empty() ? std::nullopt : std::optional(std::move(results));
    }>("CallMethod");

    // Convert a script function to a callback for native code. `Call` calls such a callback.
    exports.Function<&WrapLuaFunction>();
    exports.Function<&GetNativeAction>();
    exports.Function<&GetNativeFuncBool>();
    exports.Function<&Call>();

    // The folder with the game's scripts, and the list of folders that `SearchLuaPath` searches.
    exports.Function<&GetTLuaPath>();
    exports.Function<&AddLuaPath>();
    exports.Function<&RemoveLuaPath>();
    exports.Function<&SearchLuaPath>();
}

}  // namespace Quillory::Util
