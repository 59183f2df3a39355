#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "battle/TimeManager.h"
#include "core/strings/ParseNumber.h"
#include "core/strings/StringFunctions.h"
#include "engine/files/Preferences.h"
#include "engine/scene/ComponentClass.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/widgets/Button.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"
#include "render/effects/TimelineOperation.h"
#include "ui/framework/helpers/ImageHelpers.h"
#include "ui/framework/windows/UIManager.h"
#include "ui/hud/common/EventReactions.h"
#include "ui/hud/common/HostWindow.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Playback.h"
#include "ui/hud/common/Widgets.h"
#include "ui/pve/PVEUtil.h"

namespace Quillory {

class IngamePVESkillUnlockIconView final : public Component {
public:
    Ref<Image> skillIcon;
    Ref<Label> skillTitle;
    Ref<Button> skillBtn;

    FIELDS(IngamePVESkillUnlockIconView, skillIcon, skillTitle, skillBtn)

    void SetSkillNameAndIcon(int32_t skillId) {
        const auto* row = PVEUtil::PartRow(skillId);
        if (!row) return;
        SetImage(skillIcon.Get(), row->icon_path);
        if (const std::string name = HudUtil::Localize(row->skillName, "Actor"); !name.empty())
            HudUtil::WriteFormat(skillTitle, "{0}", name);
        if (skillBtn) skillBtn->onClick.SetListener({this, [this, skillId] { ShowTip(skillId); }});
    }

private:
    void ShowTip(int32_t skillId) {
        constexpr int32_t kSkillTipType = 2;
        if (auto* windows = Manager::Get<UIManager>())
            windows->ShowWindow("CommonTipsPopup", true, {kSkillTipType, skillId, &GetTransform()});
    }
};

class IngamePVESkillUnlockView final : public PVEView {
public:
    Ref<Button> confirmBtn;
    /// Three icons: a weapon skill, an item, and the skill that they evolve into.
    std::vector<Ref<IngamePVESkillUnlockIconView>> skills;

    FIELDS(IngamePVESkillUnlockView, confirmBtn, skills)

    void CreateView(SceneObject&) override { _anim = GetComponent<TimelineOperation>(); }

    void RefreshUI(const std::array<int32_t, 3>& ids) {
        for (int i = 0; i < std::ssize(ids); ++i) {
            if (const auto icon = HudUtil::At(skills, i)) icon->SetSkillNameAndIcon(ids[i]);
        }
    }

    void PlayOpenAnim() { HudUtil::Open(_anim); }
    void PlayCloseAnim() { HudUtil::Close(_anim); }

private:
    Ref<TimelineOperation> _anim;
};

/// Shows the two skills or items that a level has unlocked, and the skill that they evolve into. Each player sees this
/// only once per level.
class IngamePVESkillUnlockWindow final : public HostWindow<IngamePVESkillUnlockView> {
    using Self = IngamePVESkillUnlockWindow;

    void OnShow(const ScriptValues& args) override {
        OnHide();
        if (IsAutoBattle() || !m_View || !_loadUnlockSkills()) return HudUtil::HideWindow(*this, false);
        HostWindow::OnShow(args);
    }

    void Attach(const ScriptValues&) override {
        _hasShowWindow = false;
        mWidgets.OnClick(m_View->confirmBtn, Bind<&Self::_closeWindow>(this));
        mEvents.Listen(Quillory_ECS_UI_RoundStartNotify, EventHandler<&Self::_showWindow>(this));
        mEvents.Listen(Quillory_ECS_UI_CloseOpenShowUI,
                       {this, [this](const Event&) { HudUtil::HideWindow(*this, true); }});
    }

    void Tick(float) override {
        if (_isOpen) TimeManager::KeepPaused(true);
    }

    void OnHide() override {
        _isOpen = false;
        HostWindow::OnHide();
    }

    static std::string LastShownLevelKey() { return std::to_string(GetFightGame()->localPlayerId) + "LastPveId"; }

    bool _loadUnlockSkills() {
        const auto* level = PVEUtil::LevelRow();
        if (!level || Preferences::GetInt(LastShownLevelKey()) >= level->tblId) return false;
        const auto pair = ValuesOf(level->pve_unlock_skill_array);
        const auto* weapon = pair.size() == 2 ? PVEUtil::PartRow(pair[0]) : nullptr;
        if (!weapon) return false;
        for (const std::string_view entry : SplitFields(weapon->surviorSkillId, ',')) {
            const auto fields = SplitFields(entry, '|');
            if (fields.size() != 3 || ParseInteger<int32_t>(fields[1]) != pair[1]) continue;
            const auto result = ParseInteger<int32_t>(fields[2]);
            if (!result) continue;
            m_View->RefreshUI({pair[0], pair[1], *result});
            return true;
        }
        return false;
    }

    void _showWindow() {
        const auto* level = PVEUtil::LevelRow();
        if (!level || std::exchange(_hasShowWindow, true)) return;
        Preferences::SetInt(LastShownLevelKey(), level->tblId);
        m_View->PlayOpenAnim();
        _isOpen = true;
        TimeManager::PauseFightGame(true);
    }

    void _closeWindow() {
        m_View->PlayCloseAnim();
        _isOpen = false;
        TimeManager::PauseFightGame(false);
    }

    bool _hasShowWindow = false, _isOpen = false;
};

REGISTER_COMPONENT(IngamePVESkillUnlockIconView)
REGISTER_COMPONENT(IngamePVESkillUnlockView)
REGISTER_WINDOW(IngamePVESkillUnlockWindow)

}  // namespace Quillory
