#include "ui/framework/windows/LuaWindow.h"

#include "core/lua/LuaManager.h"
#include "core/managers/Manager.h"

namespace Quillory {

void LuaWindow::OnCreateView(const ScriptValues& args) {
    ScriptValues all{gameObject()};
    all.insert(all.end(), args.begin(), args.end());
    CallScript("OnCreateView", all);
}

void LuaWindow::OnRefresh(const ScriptValues& args) {
    if (IsShowed()) CallScript("OnRefresh", args);
}

ScriptValues LuaWindow::CallScript(const char* action, const ScriptValues& args) {
    auto* scripts = Manager::Get<LuaManager>();
    if (!scripts) return {};
    ScriptValues all{std::string(action), GetName(), this};
    all.insert(all.end(), args.begin(), args.end());
    return scripts->CallLuaFunction("WindowOnAction", all);
}

/// The script returns two functions, both of which may be nil: one starts the animation, the other returns whether it
/// has ended.
Routine LuaWindow::PlayAnimation(const char* action) {
    ScriptFunction endCheck;
    const bool hasStarted = Guard(action, [&] {
        const ScriptValues results = CallScript(action);
        if (results.size() < 2)
            throw Error("WindowOnAction must return a function that starts the animation, and one that checks its end");
        endCheck = results[1].To<ScriptFunction>();
        const auto start = results[0].To<ScriptFunction>();
        start();  // Does nothing if the script returned nil.
    });
    if (!hasStarted) co_return;

    while (true) {
        co_await NextFrame{};
        // If there is no function, or if it fails, stop waiting. Otherwise, the animation would never end.
        bool hasEnded = true;
        if (endCheck) Guard(action, [&] { hasEnded = endCheck.Call<bool>(); });
        if (hasEnded) co_return;
    }
}

REGISTER_WINDOW_AS(LuaWindow, "Common.LuaWindow")

}  // namespace Quillory
