#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "battle/GameValues.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "core/lua/LuaManager.h"
#include "engine/timeline/PlayableDirector.h"
#include "net/Requests.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/Lobby.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/TableValues.h"
#include "ui/battleinfo/death/CoolDownView.h"
#include "ui/framework/helpers/ImageHelpers.h"
#include "ui/framework/windows/UIManager.h"
#include "ui/hud/BattleExit.h"
#include "ui/hud/common/HostWindow.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Icons.h"
#include "ui/hud/common/Playback.h"
#include "ui/hud/common/PooledUIObject.h"
#include "ui/hud/common/Widgets.h"
#include "ui/pve/PVEUtil.h"

namespace Quillory {

/// The death window. Shows the player being spectated and the number of players left, with buttons to leave or respawn.
/// Plays `anim_Step1` when the player dies, `anim_Step2` when they start spectating, and `anim_Step3` when they stop.
class CoolDownWindow final : public HostWindow<CoolDownView> {
    static constexpr int32_t kAdSource = PbProtocol::EFetchRewardAdSourceType_PveRecover;

    void SetUp(const ScriptValues&) override {
        InitData();
        AddEvents();
    }

    /// Reads from the battle's mode what the window has to show.
    void InitData() {
        sceneInfoComponent = GetSceneInfo();
        if (!sceneInfoComponent) return;
        const int32_t mode = sceneInfoComponent->gameModeId;

        // In modes with teams, the window counts the teams that are left instead of the players.
        const bool countsTeams =
            mode == PbProtocol::EGameModeType_BattleRoyaleMulti || mode == PbProtocol::EGameModeType_CowBoyMulti;
        if (const auto* row = sceneInfoComponent->gameModeInfosData)
            maxPlayer = countsTeams ? row->campcnt : row->player_num;

        isSingleBattleRoyale = mode == PbProtocol::EGameModeType_BattleRoyale;
        isBattleRoyale = isSingleBattleRoyale || mode == PbProtocol::EGameModeType_BattleRoyaleMulti;
        // In some modes, dead players may change their weapon. `ChangeWeaponWindow` then opens together with this one.
        isOpenChangeWeaponWindow = sceneInfoComponent->ChangeWeapon();
        ShowSurviving();
    }

    /// Adds the listeners that stay active while the window is hidden.
    void AddEvents() {
        using Self = CoolDownWindow;
        mPersistentEvents.Listen(Quillory_ECS_UI_ChangeCamera, Bind<&Self::SetKillerInfo>(this));
        mPersistentEvents.Listen(Quillory_ECS_UI_SurvivingNum, Bind<&Self::OnSurvivingNum>(this));
        mPersistentEvents.Listen(Quillory_ECS_UI_EnterWatchPlayer, Bind<&Self::OnWatch>(this));
        mPersistentWidgets.OnClick(m_View->ExitBtn, Bind<&Self::OnExit>(this));
        mPersistentWidgets.OnClick(m_View->PVEADBtn, Bind<&Self::PveRecover>(this));
        // This button shows no ad, but reports one as watched. This is intended.
        mPersistentWidgets.OnClick(m_View->PVEMoneyBtn, Bind<&Self::PveADFinish>(this));
        mPersistentWidgets.OnClick(m_View->PVEExitBtn, Bind<&Self::PveExit>(this));
    }

    /// Called when the player has died and the window is shown.
    void Attach(const ScriptValues&) override {
        ShowOrHideObject();  // The elements that depend on the game mode.
        // The title of the number of players or teams who are left.
        m_View->SurvivingTitle.SetText(
            HudUtil::Localize(isSingleBattleRoyale ? "GameOver_LastNum" : "Ingame_Chicken_Num", "Common"));
        DrawRankNum();
        if (isOpenChangeWeaponWindow)
            Manager::Get<UIManager>()->ShowWindow("ChangeWeaponWindow", /*auto_animation=*/true);

        // Begin with the first animation. The others may still be playing if the player has died soon after a respawn.
        Stop(m_View->anim_Step3);
        Stop(m_View->anim_Step2);
        HudUtil::Play(m_View->anim_Step1);

        if (!IsPVE()) return;
        HudUtil::Show(m_View->PVENode, true);
        ShowRevivalsLeft();
    }

    void OnHide() override {
        HostWindow::OnHide();
        auto* windows = Manager::Get<UIManager>();
        if (windows && isOpenChangeWeaponWindow) windows->HideWindow("ChangeWeaponWindow", /*auto_animation=*/true);
    }

    void OnCloseView() override {
        loadPlayerCardObj = {};
        HostWindow::OnCloseView();
    }

    static bool IsPVE() { return IsPveBattle(); }
    static int64_t PlayerId() { return need(GetFightGame(), "battle").localPlayerId; }
    int64_t SurvivorCount() const { return int64_t{maxPlayer} - killedNum; }

    static void Stop(const Ref<PlayableDirector>& step) {
        if (step && step->IsPlaying()) step->Stop();
    }

    /// Shows the elements that the game mode needs, and hides the others.
    void ShowOrHideObject() {
        HudUtil::Show(m_View->SurvivingBoard, isBattleRoyale);
        HudUtil::Show(m_View->ExitBtn, isSingleBattleRoyale);
        HudUtil::Show(m_View->RankNumParent, isSingleBattleRoyale);
    }

    /// In a battle royale without teams, shows the player's rank: the number of players who are left.
    void DrawRankNum() {
        if (isSingleBattleRoyale) m_View->RankNum.SetText(HudUtil::RankText(SurvivorCount()));
    }

    void ShowSurviving() { m_View->SurvivingNum.SetTextFormat("{0}", SurvivorCount()); }

    /// For the monster mode: instead of the spectated player, shows how often the player can still be revived.
    void ShowRevivalsLeft() {
        HudUtil::Show(m_View->WatchRootNode, false);
        if (sceneInfoComponent) m_View->PVEReviveNum.SetTextFormat("{0}", sceneInfoComponent->remainNum);
    }

    void OnSurvivingNum(const EvtParam& event) {
        killedNum = event.iParam;
        ShowSurviving();
    }

    /// Called when the dead player starts spectating another one, and when they stop.
    void OnWatch(const EvtParam& event) {
        const bool startsWatching = event.bParam;
        Stop(m_View->anim_Step1);
        if (startsWatching) return HudUtil::Play(m_View->anim_Step2);
        Stop(m_View->anim_Step2);
        HudUtil::Play(m_View->anim_Step3);
    }

    /// Called when the camera switches to another player. Despite its name, shows this player, not the killer. In the
    /// monster mode, shows how often the player can still be revived instead.
    void SetKillerInfo(const EvtParam& event) {
        if (IsPVE()) return ShowRevivalsLeft();

        const GameEntity* watched = event.eParam;
        const auto* actor = watched ? watched->GetComponent<ActorDataComponent>() : nullptr;
        HudUtil::Show(m_View->WatchRootNode, actor != nullptr);
        if (!actor) return;

        m_View->WatcherName.SetText(actor->actorName);
        HudUtil::ShowPortrait(m_View->WatcherIcon.Get(), actor->actorIcon);
        HudUtil::Show(m_View->obj_divLine, !actor->playerSignature.empty());
        HudUtil::Show(m_View->obj_playerSignature, !actor->playerSignature.empty());
        m_View->txt_playerSignature.SetText(actor->playerSignature);
        enum WatchedSide { kTeammate, kEnemy };
        HudUtil::SetState(m_View->tag_WatcherStatus, actor->IsEnemy ? kEnemy : kTeammate);
        ShowCard(actor->GetActorPersonalityIdByType(PbProtocol::EPT_Card));
        if (const auto* weapon = watched->GetComponent<InitialWeaponComponent>())
            ShowWeapon(*weapon, actor->GetWeaponScore());
    }

    /// Shows the decorative card that the watched player has chosen. `id` is 0 if they have none.
    void ShowCard(int32_t id) {
        const auto* row = id != 0 ? Tables().GetPlayerCardInfosDataByID(id) : nullptr;
        HudUtil::Show(m_View->obj_playerCard, row != nullptr);
        if (!row || !m_View->tras_playerCard) return;
        loadPlayerCardObj = {};
        loadPlayerCardObj = PooledUIObject(row->prefab, &m_View->tras_playerCard->GetTransform());
    }

    /// Shows the watched player's weapon with its level and trophies.
    void ShowWeapon(const InitialWeaponComponent& weapon, int32_t trophies) {
        if (const auto* skin = weapon.GetWeaponSkinData())
            HudUtil::ShowWeapon(*skin, m_View->img_weaponLeft.Get(), m_View->img_weaponRight.Get(),
                                /*nativeSize=*/true);

        const auto* row = weapon.GetWeaponInfosData();
        if (!row) return;
        m_View->txt_weaponName.SetText(HudUtil::Localize(row->name, "Weapon"));
        m_View->text_throphy_Num.SetTextFormat("{0}", trophies);
        m_View->text_level.SetTextFormat("Lv.{0}", weapon.GetLevel());
        // The number of stars determines the icon: there is one for each rarity.
        if (const auto* rarity = Tables().GetRarityColorDataByID(weapon.GetStarLv()))
            SetImageNativeSize(m_View->img_quality.Get(), rarity->rarity_name_icon, /*fScale=*/1);
    }

    void OnExit() {
        if (!sceneInfoComponent) return;
        Send(PbProtocol::C2BattleExitWacthBattleReq{.playerId = PlayerId(), .sceneId = sceneInfoComponent->roomID});
        if (auto* scripts = Manager::Get<LuaManager>()) scripts->CallFunction("OnShowBattleRuslt");
    }

    void PveRecover() { PVEUtil::WatchRewardAd(kAdSource, 1); }

    void PveADFinish() {
        Send(PbProtocol::C2LobbyRewardAdShowCompleteReq{
            .playerId = PlayerId(), .sourceType = kAdSource, .adState = PbProtocol::EAdStateType_AdComplete});
    }

    void PveExit() { SendQuitGame(); }

    Ref<SceneInfoComponent> sceneInfoComponent;
    /// `maxPlayer` is the number of players or teams at the start, `killedNum` the number of those eliminated so far.
    int32_t maxPlayer = 0, killedNum = 0;
    bool isBattleRoyale = false, isSingleBattleRoyale = false, isOpenChangeWeaponWindow = false;
    PooledUIObject loadPlayerCardObj;
};

REGISTER_WINDOW(CoolDownWindow)

/// Creates the window that opens when the player dies. Its name is the same in all modes, but its class depends on the
/// mode: only the monster mode's class may pause the battle.
static const WindowClass kDeathWindowRegistration("DeathWindowOfMode", [] {
    const bool isPVE = IsPveBattle();
    return WindowClass::Make(isPVE ? "IngamePVERebirthWindow" : "CoolDownWindow");
});

}  // namespace Quillory
