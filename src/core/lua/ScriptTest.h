#pragma once

#include "core/CoreServices.h"
#include "core/lua/LuaManager.h"
#include "engine/scene/SceneObject.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

/// Base of tests with scripts: a started Lua host whose script files are texts of the test.
class ScriptTest : public GameTest {
protected:
    ScriptTest() {
        Runtime::State<CoreServices>().assetBytes = [this](const std::string& path) -> std::optional<std::string> {
            const auto file = files.find(path);
            return file == files.end() ? std::nullopt : std::optional(file->second);
        };
    }

    /// Starts the host with this text as "Script/Init".
    void Start(const std::string& init = "") {
        files["TLua/Script/Init"] =
            "function Update() end function LateUpdate() end function OnApplicationQuit() end " + init;
        if (!lua) lua = &SceneObject::Create("Lua").AddComponent<LuaManager>();
        ASSERT_TRUE(lua->Init());
        lua->Run();
    }

    /// The result of "return ..." as a text, or the first line of the error.
    std::string Eval(const std::string& code) {
        if (!lua) Start();
        files["TLua/Eval"] = "function Eval() " + code + " end";
        try {
            lua->DoFile("Eval");
            std::string result;
            for (const ScriptValue& value : lua->CallLuaFunction("Eval")) {
                result += (result.empty() ? "" : " ") + lua->InvokeLuaFunction<std::string>("tostring", value);
            }
            return result;
        } catch (const Error& error) {
            const std::string text = error.what();
            return text.substr(0, text.find('\n'));
        }
    }

    template <class T>
    void SetGlobal(const std::string& name, const T& value) {
        lua->CallFunction("rawset", lua->CallLuaFunction("getfenv", {0}).at(0), name, value);
    }

    std::map<std::string, std::string> files;
    LuaManager* lua = nullptr;
};

}  // namespace Quillory
