#include "core/lua/LuaManager.h"
#include "core/managers/Manager.h"
#include "ui/framework/stages/StageType.h"
#include "ui/framework/windows/WndStage.h"

namespace Quillory {

namespace {

constexpr char kOnAction[] = "StageManager.OnAction";

/// A stage implemented by scripts.
class LuaStage final : public WndStage {
public:
    /// Lets scripts prepare the stage. They receive the stage's arguments as a single table, and a callback that they
    /// must call when they are ready.
    class Prepare final : public IPrepare {
    public:
        void Execute() override {
            const auto self = std::static_pointer_cast<Prepare>(shared_from_this());
            need(Manager::Get<LuaManager>(), "LuaManager")
                .CallFunction(kOnAction, "OnPrepare", _info.stageName, Delegate<void()>::Bind<&Prepare::Finish>(self),
                              _info.args);
        }

    private:
        void Finish() { IPrepare::Execute(); }
    };

    using WndStage::WndStage;

    void OnEnter(const ScriptValues& args) override {
        NotifyScripts("OnEnter", args);
        WndStage::OnEnter(args);
    }
    void OnExit(const ScriptValues& args) override {
        WndStage::OnExit(args);
        NotifyScripts("OnExit", args);
    }

private:
    /// Notifies the scripts. Script errors are only logged, so that they can't prevent the switch to the next stage.
    void NotifyScripts(const char* action, const ScriptValues& args) {
        auto* scripts = Manager::Get<LuaManager>();
        if (!scripts) return;
        ScriptValues all{action, stageName};
        all.insert(all.end(), args.begin(), args.end());
        try {
            scripts->CallLuaFunction(kOnAction, all);
        } catch (const std::exception& error) {
            Debug::LuaLogError(error.what());
        }
    }
};

REGISTER_STAGE(LuaStage, "Common.LuaStage")

}  // namespace

}  // namespace Quillory
