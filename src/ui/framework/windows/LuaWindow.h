#pragma once

#include "ui/framework/windows/Window.h"

namespace Quillory {

/// A window implemented by scripts. Each callback calls the script function `WindowOnAction(action, name, window,
/// ...)`.
class LuaWindow : public Window {
protected:
    void OnCreateView(const ScriptValues& args) override;
    void OnShow(const ScriptValues& args) override { CallScript("OnShow", args); }
    Routine OnShowAnimation() override { return PlayAnimation("ShowAnimation"); }
    void OnHide() override { CallScript("OnHide"); }
    Routine OnHideAnimation() override { return PlayAnimation("HideAnimation"); }
    void OnCloseView() override { CallScript("OnCloseView"); }
    void OnRefresh(const ScriptValues& args) override;
    void HideModel() override { CallScript("HideModel", {Profile().outScreen}); }

private:
    ScriptValues CallScript(const char* action, const ScriptValues& args = {});
    Routine PlayAnimation(const char* action);
};

}  // namespace Quillory
