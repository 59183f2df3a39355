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
            windows->ShowWindow("CommonTipsPopup", /*auto_animation=*/true, {kSkillTipType, skillId, &GetTransform()});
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

    void PlayOpenAnim() { HudUtil::PlayOpenAnimation(_anim); }
    void PlayCloseAnim() { HudUtil::PlayCloseAnimation(_anim); }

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
        mEvents.Listen(Quillory_ECS_UI_RoundStartNotify, Bind<&Self::_showWindow>(this));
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

    /// Preference that stores the last level whose skills the player was shown.
    static std::string LastShownLevelKey() { return std::to_string(GetFightGame()->localPlayerId) + "LastPveId"; }

    /// Shows the icons of the level's new skills in the view. Returns false if there is nothing to show: the level
    /// unlocks no pair of skills, or the player has already seen it.
    bool _loadUnlockSkills() {
        const auto* level = PVEUtil::LevelRow();
        const bool isNewLevel = level && Preferences::GetInt(LastShownLevelKey()) < level->tblId;
        if (!isNewLevel) return false;
        const auto unlocked = ValuesOf(level->pve_unlock_skill_array);
        if (unlocked.size() != 2) return false;
        const int32_t firstId = unlocked[0], secondId = unlocked[1];
        const std::optional<int32_t> evolvedId = EvolvedSkillOf(firstId, secondId);
        if (!evolvedId) return false;
        m_View->RefreshUI({firstId, secondId, *evolvedId});
        return true;
    }

    /// Returns the skill into which these two evolve; empty if there is none.
    static std::optional<int32_t> EvolvedSkillOf(int32_t skillId, int32_t partnerId) {
        const auto* row = PVEUtil::PartRow(skillId);
        if (!row) return std::nullopt;
        // The column contains an entry for each partner, such as "1|550010|550013": the kind of the entry, the partner,
        // and the skill into which the two evolve.
        for (const std::string_view entry : SplitFields(row->surviorSkillId, ',')) {
            const auto fields = SplitFields(entry, '|');
            if (fields.size() != 3 || ParseInteger<int32_t>(fields[1]) != partnerId) continue;
            if (const auto evolvedId = ParseInteger<int32_t>(fields[2])) return evolvedId;
        }
        return std::nullopt;
    }

    /// Called when a round starts. Only the first round shows the skills.
    void _showWindow() {
        const auto* level = PVEUtil::LevelRow();
        if (!level || _hasShowWindow) return;
        _hasShowWindow = true;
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

    /// Whether the skills have been shown since the window was opened.
    bool _hasShowWindow = false;
    /// Whether the skills are visible. The battle is paused in the meantime.
    bool _isOpen = false;
};

REGISTER_COMPONENT(IngamePVESkillUnlockIconView)
REGISTER_COMPONENT(IngamePVESkillUnlockView)
REGISTER_WINDOW(IngamePVESkillUnlockWindow)

}  // namespace Quillory
