#pragma once

#include "core/lua/LuaManager.h"
#include "core/managers/SimpleMgrContainer.h"
#include "core/testing/FilesTest.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

/// Base of tests with scripts: a started Lua host whose script files are texts of the test.
class ScriptTest : public FilesTest {
protected:
    /// The host as one of the launcher's managers, in this order.
    template <class... Managers>
    void InitManagers() {
        auto& launcher = SceneObject::Create("Launcher").AddComponent<SimpleMgrContainer>();
        (launcher.RegisterManager<Managers>("global"), ...);
        ASSERT_TRUE(launcher.Init());
        lua = Manager::Get<LuaManager>();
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

    LuaManager* lua = nullptr;
};

}  // namespace Quillory
