#include "ui/hud/common/EventReactions.h"
#include "ui/hud/common/HostWindow.h"
#include "ui/pve/guard/GuardPVEController.h"

namespace Quillory {

/// Shows the waves of monsters, their targets and the player's team, in the older version of the monster mode. Hidden
/// until the fight starts.
class IngameGuardPVEWindow final : public HostWindow<IngameGuardPVEView> {
    void SetUp(const ScriptValues&) override { AddController<GuardPVEController>(); }

    void Attach(const ScriptValues&) override {
        HudUtil::CloseBeforeFight(m_View->windowAnimation);
        HudUtil::OpenWhenFightStarts(mEvents, m_View->windowAnimation);
    }
};

REGISTER_WINDOW(IngameGuardPVEWindow)

}  // namespace Quillory
