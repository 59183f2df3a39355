/*
 * Draws the bar of skills and items that the player owns in a battle. On attach, the window
 * requests the full list from the server, and the controller draws whatever is already known.
 * Later events about the list make the window call the controller's UpdateView, which resets all
 * slots and fills them again from the start. Two further events only show or hide the bar's root
 * and leave the slots alone.
 */
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/pve/PartsInfoComponent.h"
#include "engine/scene/ComponentClass.h"
#include "net/Requests.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/TablesGToP.h"
#include "ui/hud/common/HostWindow.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"
#include "ui/pve/PVEUtil.h"
#include "ui/pve/skills/PVESkillItemView.h"

namespace Quillory {

class PVESkillBarView final : public Component, public IUIView {
public:
    Ref<SceneObject> root;
    std::vector<Ref<PVESkillItemView>> m_kMainSkillArray, m_kSkillItemArray;

    FIELDS(PVESkillBarView, root, m_kMainSkillArray, m_kSkillItemArray)

    void CreateView(SceneObject&) override { ForEachSlot(&PVESkillItemView::CreateView); }
    void InitView() { ForEachSlot(&PVESkillItemView::InitView); }
    void DestroyView() override { ForEachSlot(&PVESkillItemView::CloseView); }

private:
    // Calls one method of PVESkillItemView on each assigned slot in both arrays, so creating,
    // resetting and closing treat skills and items alike. Unassigned slots are skipped.
    void ForEachSlot(void (PVESkillItemView::*step)()) {
        // Loops over pointers to the arrays, because a list of the vectors themselves would copy
        // them.
        for (const auto* slots : {&m_kMainSkillArray, &m_kSkillItemArray}) {
            for (const auto& slot : *slots) {
                if (slot) std::invoke(step, *slot);
            }
        }
    }
};

/// Fills the slots of the bar. Keeps handling events while the window is hidden.
class PVESkillBarController final : public UIController<PVESkillBarView> {
public:
    void UpdateView() {
        // The events can arrive when there is no view or no local player, in which case nothing is
        // drawn.
        if (!m_View || !LocalPlayer()) return;
        // Comes first because Fill writes only to as many slots as there are matching parts. Slots
        // beyond those would otherwise keep their old content.
        m_View->InitView();
        Fill(m_View->m_kMainSkillArray, &PVE2GamePlayConstant::IsPVESkillId);
        Fill(m_View->m_kSkillItemArray, &PVE2GamePlayConstant::IsPVESkillItemId);
    }

private:
    void SetUp() override {
        mPersistentEvents.Listen(Quillory_ECS_UI_TriggerAnimation, Bind<&PVESkillBarController::ShowOrHide>(this));
        mPersistentEvents.Listen(Quillory_ECS_UI_TriggerUIAnimationHide,
                                 Bind<&PVESkillBarController::ShowOrHide>(this));
    }

    void Attach() override {
        // After a reconnect the bar is visible at once. Otherwise it stays hidden until the
        // animation event arrives.
        HudUtil::Show(m_View->root, IsReconnect());
        UpdateView();
    }

    void ShowOrHide(const Event& event) {
        // One handler serves both events, and the name tells showing from hiding.
        HudUtil::Show(m_View->root, event.evtName == Quillory_ECS_UI_TriggerAnimation);
    }

    // Puts the owned parts accepted by `belongs` into the slots, in the order in which they are
    // owned.
    static void Fill(const std::vector<Ref<PVESkillItemView>>& slots, bool (*belongs)(int32_t)) {
        const PartsInfoComponent* parts = PVEUtil::Parts();
        if (!parts) return;
        int64_t next = 0;
        for (const auto [id, level] : parts->OwnedPartsList) {
            const auto* row = PVEUtil::PartRow(id);
            // A rejected part, or one without a table row, doesn't use up a slot. For an item, a
            // skill and another item, the items take slots 0 and 1.
            if (!row || !belongs(id)) continue;
            // If there are more matching parts than slots, the rest are not shown.
            if (const auto slot = HudUtil::At(slots, next++))
                slot->UpdateInfo(level, row->icon_path, row->skillMaxLevel);
        }
    }
};

/// Shows the player's skills and items. Keeps handling events while hidden.
class PVESkillBarWindow final : public HostWindow<PVESkillBarView> {
    // The pointer is set here, before Attach registers the handlers that use it.
    void SetUp(const ScriptValues&) override { _mKController = &AddController<PVESkillBarController>(); }

    void Attach(const ScriptValues&) override {
        _onSendAllSkillReq();
        mPersistentEvents.Listen(Quillory_ECS_UI_AllPartsInfoGot, Bind<&PVESkillBarWindow::_onAllPartsInfoGot>(this));
        mPersistentEvents.Listen(Quillory_ECS_GamePlay_RefreshAllSkillInfos,
                                 Bind<&PVESkillBarWindow::_onAllPartsInfoGot>(this));
    }

    static void _onSendAllSkillReq() {
        // The request names the player's index, so it is skipped when there is no local player.
        if (!LocalPlayer()) return;
        Send(PbProtocol::C2BattleSyncAllSkillsReq{.actorIndex = PVEUtil::PlayerIndex()});
    }

    // Ignores the event's data, as the controller reads the current list itself.
    void _onAllPartsInfoGot(const Event&) { _mKController->UpdateView(); }

    PVESkillBarController* _mKController = nullptr;
};

REGISTER_COMPONENT(PVESkillBarView)
REGISTER_WINDOW(PVESkillBarWindow)

}  // namespace Quillory
