/*
 * Ties the pause of a battle to the life of one window and fills its rows with damage figures.
 * Attaching pauses and then draws a row for each owned skill, Tick keeps asking for the pause, and
 * hiding resumes and clears the rows. Pausing and resuming share one method, which informs both
 * the client's listeners and the server. The close button only hides the window and leaves the
 * resuming to OnHide, so every way of hiding it ends the pause.
 */
#include "battle/BattleWorld.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/TimeManager.h"
#include "battle/match/rounds/SceneTimeComponent.h"
#include "battle/pve/PartsInfoComponent.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "core/events/RaiseEvent.h"
#include "engine/scene/ComponentClass.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/widgets/Button.h"
#include "net/Requests.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/TablesGToP.h"
#include "ui/framework/helpers/ImageHelpers.h"
#include "ui/framework/windows/UIManager.h"
#include "ui/hud/common/HostWindow.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"
#include "ui/pve/PVEUtil.h"

namespace Quillory {

/// Shows a skill and the damage it has dealt.
class IngamePVEPauseItemView final : public Component {
public:
    // Looks up the child objects by name, so renaming "Icon" or "Damage" in the layout breaks the
    // link. Has to run before UpdateView, which uses both references.
    void CreateView() {
        m_icon = HudUtil::Find<Image>(&Object(), "Icon");
        m_damageTxt = HudUtil::Find<Label>(&Object(), "Damage");
    }

    void UpdateView(const std::string& iconPath, int64_t damage) {
        SetImage(m_icon.Get(), iconPath);
        HudUtil::WriteFormat(m_damageTxt, "{0}", damage);
        if (m_damageTxt) m_damageTxt->SetColor(Color::White());
    }

private:
    Ref<Image> m_icon;
    Ref<Label> m_damageTxt;
};

class IngamePVEPauseView final : public PVEView {
public:
    Ref<Button> m_closeBtn;
    std::vector<Ref<IngamePVEPauseItemView>> m_pauseItemViews;

    FIELDS(IngamePVEPauseView, m_closeBtn, m_pauseItemViews)

    void CreateView(SceneObject&) override {
        // Removes unassigned entries, so the loops below can use each item without a check and the
        // indices have no gaps. A list of A, null, B becomes A, B, which puts B at index 1.
        std::erase_if(m_pauseItemViews, [](const auto& item) { return !item; });
        for (const auto& item : m_pauseItemViews) item->CreateView();
        // Rows start hidden, and UpdateItemView shows just those that are filled.
        HideView();
    }

    void UpdateItemView(int32_t index, const std::string& iconPath, int64_t damage) {
        const auto item = HudUtil::At(m_pauseItemViews, index);
        HudUtil::Show(item, true);
        // There may be more skills than rows; a skill without a row is left out.
        if (item) item->UpdateView(iconPath, damage);
    }

    void HideView() {
        for (const auto& item : m_pauseItemViews) HudUtil::Show(item, false);
    }
};

class IngamePVEPauseController final : public UIController<IngamePVEPauseView> {
public:
    void OnHide() override {
        DispatchPauseEvent(false);
        // Hides all rows, so that the next opening can't show leftovers if it has fewer skills to
        // list.
        if (m_View) m_View->HideView();
    }

private:
    void SetUp() override {
        if (m_View->m_closeBtn)
            mPersistentWidgets.OnClick(Ref(&m_View->m_closeBtn->Object()),
                                       Bind<&IngamePVEPauseController::_onClose>(this));
    }

    void Attach() override {
        DispatchPauseEvent(true);
        UpdateView();
    }

    void Tick() override { TimeManager::KeepPaused(true); }

    /// Pauses or resumes the battle. Notifies the listeners and the server even if the state doesn't change.
    static void DispatchPauseEvent(bool pause) {
        // The event is raised here only if the call reports no change, so that listeners hear
        // about a repeated pause or resume too.
        if (!TimeManager::PauseFightGameClient(pause))
            RaiseEvent(Quillory_ECS_UI_FightGamePause, [&](EvtParam& param) { param.bParam = pause; });
        // Without a local player, the pause applies on the client but no request goes to the
        // server.
        if (!LocalPlayer()) return;
        // Keeps the record of the last state sent in step with the request below.
        if (auto* time = GetSceneComponent<SceneTimeComponent>()) time->lastSentPause = pause;
        Send(PbProtocol::C2BattlePVEGAMEPAUSEReq{.isPause = pause});
    }

    void UpdateView() {
        const auto* weapon = GetPlayerComponent<InitialWeaponComponent>();
        const PartsInfoComponent* parts = PVEUtil::Parts();
        // If either component is missing, the window still pauses the battle but its rows stay
        // hidden.
        if (!weapon || !parts) return;
        int32_t next = 0;
        for (const OwnedPartInfo& part : parts->OwnedPartsList) {
            // Owned items are skipped without using up a row. For a skill, an item and another
            // skill, the two skills take rows 0 and 1.
            if (!PVE2GamePlayConstant::IsPVESkillId(part.PartId)) continue;
            m_View->UpdateItemView(next++, PVEUtil::PartRow(part.PartId)->icon_path,
                                   weapon->GetSkillDamageStat(part.PartId));
        }
    }

    void _onClose() {
        // Hides the window by the name under which it is registered below, so the two must match.
        if (auto* windows = Manager::Get<UIManager>())
            windows->HideWindow("IngamePVEPauseWindow", /*auto_animation=*/false);
    }
};

/// Pauses the battle while visible, and lists the damage dealt by each skill.
class IngamePVEPauseWindow final : public HostWindow<IngamePVEPauseView> {
    void SetUp(const ScriptValues&) override { AddController<IngamePVEPauseController>(); }
};

REGISTER_COMPONENT(IngamePVEPauseItemView)
REGISTER_COMPONENT(IngamePVEPauseView)
REGISTER_WINDOW(IngamePVEPauseWindow)

}  // namespace Quillory
