#pragma once

#include "ui/hud/FightWindow.h"
#include "ui/pve/base/IngamePVEBaseView.h"

namespace Quillory {

struct UIChangeByActionEvent;

/// The monster mode's main window. Creating it starts the waves of monsters.
class IngamePVEBaseWindow final : public FightWindow<IngamePVEBaseView> {
public:
    IngamePVEBaseWindow() : FightWindow(true) {}

    /// Notifies the battle server that the player is leaving.
    static void _sendExitSceneReq() { SendExitRoom(); }

private:
    void SetUp(const ScriptValues&) override;
    void Attach(const ScriptValues& args) override;

    /// Called when the fight starts or continues.
    void ShowView() { gameObject()->SetActive(true); }
    void HideView() { gameObject()->SetActive(false); }
    void UIChangeFromAction(const UIChangeByActionEvent& event);
};

}  // namespace Quillory
