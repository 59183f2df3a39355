#pragma once

#include "core/lua/LuaManager.h"
#include "core/managers/SimpleMgrContainer.h"
#include "core/testing/FilesTest.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

/// Base class for tests with scripts. `files` contains the texts of the scripts.
class ScriptTest : public FilesTest {
protected:
    /// Starts the given managers in this order. They must include the `LuaManager`.
    template <class... Managers>
    void InitManagers() {
        auto& launcher = SceneObject::Create("Launcher").AddComponent<SimpleMgrContainer>();
        (launcher.RegisterManager<Managers>("global"), ...);
        ASSERT_TRUE(launcher.Init());
        lua = Manager::Get<LuaManager>();
    }

    /// Starts the `LuaManager`, with `init` as the text of "Script/Init".
    void Start(const std::string& init = "") {
        files["TLua/Script/Init"] =
            "function Update() end function LateUpdate() end function OnApplicationQuit() end " + init;
        if (!lua) lua = &SceneObject::Create("Lua").AddComponent<LuaManager>();
        ASSERT_TRUE(lua->Init());
        lua->Run();
    }

    /// Runs code and returns its results as a string, or the first line of the error.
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

    /// Checks the values of script expressions: `ExpectValues({{"1 + 2", "3"}, {"type('a')", "string"}})`.
    void ExpectValues(std::initializer_list<std::pair<const char*, const char*>> cases) {
        for (const auto& [expression, value] : cases) {
            EXPECT_EQ(Eval(std::string("return (") + expression + ")"), value) << expression;
        }
    }

    template <class T>
    void SetGlobal(const std::string& name, const T& value) {
        lua->CallFunction("rawset", lua->CallLuaFunction("getfenv", {0}).at(0), name, value);
    }

    LuaManager* lua = nullptr;
};

}  // namespace Quillory
