#pragma once

#include "ui/framework/windows/Window.h"

namespace Quillory {

/// A window implemented by scripts. Each callback calls the script function `WindowOnAction(action, name, window,
/// ...)`.
class LuaWindow : public Window {
protected:
    void OnCreateView(const ScriptValues& args) override;
    void OnShow(const ScriptValues& args) override { Tell("OnShow", args); }
    Routine OnShowAnimation() override { return PlayAnimation("ShowAnimation"); }
    void OnHide() override { Tell("OnHide"); }
    Routine OnHideAnimation() override { return PlayAnimation("HideAnimation"); }
    void OnCloseView() override { Tell("OnCloseView"); }
    void OnRefresh(const ScriptValues& args) override;
    void HideModel() override { Tell("HideModel", {Profile().outScreen}); }

private:
    ScriptValues Tell(const char* action, const ScriptValues& args = {});
    Routine PlayAnimation(const char* action);
};

}  // namespace Quillory
