#include "ui/battleinfo/settings/SettingControllers.h"

#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/TimeManager.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/pve/PartsInfoComponent.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "core/strings/ParseNumber.h"
#include "core/strings/StringFunctions.h"
#include "core/util/StoredStrings.h"
#include "engine/base/Debug.h"
#include "engine/files/Folders.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/ProfileManager.h"
#include "protocol/profile/TableValues.h"
#include "ui/hud/BattleExit.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"
#include "ui/pve/skills/PVESkillItemView.h"

namespace Quillory {

namespace {

/// Returns the damage dealt by a skill. For an evolved skill, includes the damage of the skills it evolved from.
int64_t DamageOfSkill(const InitialWeaponComponent& weapon, const PbProtocol::PassiveSkillInfosData& skill) {
    int64_t damage = weapon.GetSkillDamageStat(skill.tblId);
    if (skill.isEvoSkill != 1) return damage;
    for (const std::string_view piece : SplitFields(skill.evoDropSkill, '|')) {
        if (const auto id = ParseInteger<int32_t>(piece)) damage += weapon.GetSkillDamageStat(*id);
    }
    return damage;
}

}  // namespace

std::optional<std::string> SettingController::_onOpenSettings() {
    return FileDataManager::sharedInstance().ReadFile(Folders::PersistentData(), "DefaultTemplate", "json");
}

void PVESettingController::Attach() {
    if (GameModelId() != PbProtocol::EGameModeType_PVE) return;
    mHasPausedBattle = true;
    TimeManager::PauseFightGame(true);
    UpdateView();
    mWidgets.OnClick(m_View->m_Exit, Bind<&PVESettingController::ShowExitNotify>(this));
}

void PVESettingController::Tick() {
    if (mHasPausedBattle) TimeManager::KeepPaused(true);
}

void PVESettingController::OnHide() {
    UIController::OnHide();
    if (std::exchange(mHasPausedBattle, false)) TimeManager::PauseFightGame(false);
}

/// Shows the statistics of the battle. Logs an error instead if the battle isn't complete.
void PVESettingController::UpdateView() const {
    if (!GetFightGame()) return Debug::LogError("PVESettingController: _fightGame为空");
    if (!Manager::Get<ProfileManager>()) return Debug::LogError("PVESettingController: _profileMgr为空");
    const SceneInfoComponent* scene = GetSceneInfo();
    if (!scene) return Debug::LogError("PVESettingController：scene为空！");
    const auto* actor = GetPlayerComponent<ActorDataComponent>();
    if (!actor) return Debug::LogError("PVESettingController：actorDataComponent为空！");
    const auto* weapon = GetPlayerComponent<InitialWeaponComponent>();
    if (!weapon) return Debug::LogError("PVESettingController：initialWeaponComponent为空！");

    HudUtil::Write(m_View->m_Time, HudUtil::ClockText(scene->pveSurviveTime));
    HudUtil::WriteFormat(m_View->m_Coin, "{0}", actor->score);
    HudUtil::WriteFormat(m_View->m_KillNum, "{0}", weapon->killCount);
    ShowParts(*weapon);
}

/// Shows the skills and the items that the player has collected in the monster mode. The table PassiveSkillInfos
/// contains both; only skills deal damage.
void PVESettingController::ShowParts(const InitialWeaponComponent& weapon) const {
    const auto* parts = GetPlayerComponent<PartsInfoComponent>();
    if (!parts) return;
    int skills = 0, items = 0;
    for (const OwnedPartInfo& part : parts->OwnedPartsList) {
        const auto* row = Tables().GetPassiveSkillInfosDataByID(part.PartId);
        const bool isSkill = PVE2GamePlayConstant::IsPVESkillId(part.PartId);
        const bool isItem = PVE2GamePlayConstant::IsPVESkillItemId(part.PartId);
        if (!row || (!isSkill && !isItem)) continue;

        const Ref<PVESkillItemView> slot =
            isSkill ? HudUtil::At(m_View->m_attackSkills, skills++) : HudUtil::At(m_View->m_passiveSkills, items++);
        if (!slot) continue;
        slot->UpdateInfo(part.PartLevel, row->icon_path, row->skillMaxLevel);
        if (isSkill) slot->UpdateDamageInfo(DamageOfSkill(weapon, *row), weapon.GetTotalDamage());
    }
}

void PVESettingController::ShowExitNotify() {
    m_View->ShowNotify("Exit_Battle_Text", /*showDontAskAgain=*/false, {this, [] { SendQuitGame(); }},
                       {this, [this] { m_View->CloseNotify(); }});
}

}  // namespace Quillory
