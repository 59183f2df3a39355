#pragma once

#include <cstdint>
#include <span>

// All events: UI events are numbered from 0, battle events from 10001. Never rename, renumber or reuse one: scripts
// refer to the names, stored data to the numbers. The parameter of an event is described next to it; events with
// several parameters have an `EVENT_RECORD`.
// clang-format off
#define QUILLORY_EVENTS(X) \
    X(Event_Null, -1) \
    X(Quillory_ECS_UI_KillInfo, 0) \
    X(Quillory_ECS_UI_SettingFireModeChange, 1) \
    X(Quillory_ECS_UI_SettingGraphChange, 2) \
    X(Quillory_ECS_UI_Bag_Open, 3) \
    X(Quillory_ECS_UI_Bag_Close, 4) \
    X(Quillory_ECS_UI_UIChangeByAction, 5) \
    X(Quillory_ECS_UI_BattleInfoChange, 6) /* iParam: the actor's index */ \
    X(Quillory_ECS_UI_SkillChange, 7) \
    X(Quillory_ECS_UI_Player_Die, 8) /* eParam: the player who died */ \
    X(Quillory_ECS_UI_Player_GameOver, 9) \
    X(Quillory_ECS_UI_Player_StateChange, 10) \
    X(Quillory_ECS_UI_GameScoreChange, 11) \
    X(Quillory_ECS_UI_WeaponRemainRefresh, 12) \
    X(Quillory_ECS_UI_DamageInfo, 13) \
    X(Quillory_ECS_UI_DropEntityInfo, 14) \
    X(Quillory_ECS_UI_BuffAdded, 15) \
    X(Quillory_ECS_UI_BuffRemoved, 16) /* iParam: the buff's ID */ \
    X(Quillory_ECS_UI_BuffUpdate, 17) \
    X(Quillory_ECS_UI_BattleInfoNotify, 18) \
    X(Quillory_ECS_UI_HpChange, 19) \
    X(Quillory_ECS_UI_PlayerBaseInfoChange, 20) \
    X(Quillory_ECS_UI_Player_Recover, 21) /* eParam: the revived player */ \
    X(Quillory_ECS_UI_ZoomChange, 22) \
    X(Quillory_ECS_UI_ContendChange, 23) \
    X(Quillory_ECS_UI_LostConnect, 24) \
    X(Quillory_ECS_UI_FightGameInitOver, 25) \
    X(Quillory_ECS_UI_HeigthPing, 26) \
    X(Quillory_ECS_UI_CloseHeigthPing, 27) \
    X(Quillory_ECS_UI_EnergyCellRefresh, 28) \
    X(Quillory_ECS_UI_SurvivingNum, 29) /* iParam: number of survivors */ \
    X(Quillory_ECS_UI_RankNum, 30) \
    X(Quillory_ECS_UI_ChangeCamera, 31) /* eParam: the watched player */ \
    X(Quillory_ECS_UI_BattleGroundGameOver, 32) \
    X(Quillory_ECS_UI_BattleGroundGameOverWatch, 33) \
    X(Quillory_ECS_UI_MiniMapPoisonCircleShark, 34) \
    X(Quillory_ECS_UI_MiniMapPoisonCircleTips, 35) \
    X(Quillory_ECS_UI_PlayerKilling, 36) \
    X(Quillory_ECS_UI_LoadToDynamic, 37) \
    X(Quillory_ECS_UI_SkillCoolDown, 38) /* eParam: the player */ \
    X(Quillory_ECS_UI_RushHour, 39) \
    X(Quillory_ECS_UI_OnTouchStart, 40) \
    X(Quillory_ECS_UI_OnTouchUp, 41) \
    X(Quillory_ECS_UI_PlayerContinuousKilling, 42) /* iParam: number of kills in a row */ \
    X(Quillory_ECS_UI_OnApplicationPause, 43) /* bParam: whether the application was paused */ \
    X(Quillory_ECS_UI_ChargeTime, 44) /* bParam: whether the weapon is charging */ \
    X(Quillory_ECS_UI_RemoveBuffStartCD, 45) \
    X(Quillory_ECS_UI_SkillDurationSlider, 46) /* bParam: whether to show the slider */ \
    X(Quillory_ECS_UI_SkillDurationSliderUpdate, 47) /* fParam: the filled fraction */ \
    X(Quillory_ECS_UI_HudHurtTipDisenable, 48) \
    X(Quillory_ECS_UI_FootBallGoal, 49) /* iParam: the scorer's index */ \
    X(Quillory_ECS_UI_FootBallRoundOver, 50) /* iParam: the round's index */ \
    X(Quillory_ECS_UI_FootBallRoundStart, 51) \
    X(Quillory_ECS_UI_ReplayOpenAnimation, 52) \
    X(Quillory_ECS_UI_MonsterCntChange, 53) \
    X(Quillory_ECS_UI_GoldChange, 54) \
    X(Quillory_ECS_UI_FootBallGaming, 55) \
    X(Quillory_ECS_UI_FootBallHolderChange, 56) /* iParam: the holder's index, 0 for none */ \
    X(Quillory_ECS_UI_SpecialBuffAdded, 57) \
    X(Quillory_ECS_UI_SpecialBuffRemove, 58) \
    X(Quillory_ECS_UI_NewTips, 59) \
    X(Quillory_ECS_UI_IsShowBossHpBar, 60) \
    X(Quillory_ECS_UI_CowBattleBuff, 61) \
    X(Quillory_ECS_UI_PVEBuffDescription, 62) \
    X(Quillory_ECS_UI_TriggerAnimation, 63) \
    X(Quillory_ECS_UI_PVERoundChange, 64) \
    X(Quillory_ECS_UI_TriggerUIAnimationHide, 65) \
    X(Quillory_ECS_UI_SceneStart, 66) \
    X(Quillory_ECS_UI_SwitchIngameGuideStep, 67) \
    X(Quillory_ECS_UI_TrrigerGuideStep, 68) /* iParam: the step */ \
    X(Quillory_ECS_UI_EntityDestory, 69) /* eParam: the entity; iParam: a camp, in the sample game */ \
    X(Quillory_ECS_UI_WeaponChange, 70) \
    X(Quillory_ECS_GamePlay_Moving, 71) /* eParam: the player */ \
    X(Quillory_ECS_UI_Hide_CorssHair, 72) \
    X(Quillory_ECS_UI_DamageInfoIgnoreAI, 73) \
    X(Quillory_ECS_UI_PlayFullAnimation, 74) \
    X(Quillory_ECS_UI_SetParent, 75) /* gameObject: the object to attach to the window */ \
    X(Quillory_ECS_UI_UsePhrase, 76) \
    X(Quillory_ECS_UI_ClosePhraseMenu, 77) /* evtParam: not null if a phrase or emoji was sent */ \
    X(Quillory_ECS_UI_GuideStepGameOver, 78) \
    X(Quillory_ECS_UI_AssistKillTip, 79) \
    X(Quillory_ECS_UI_MvpChange, 80) \
    X(Quillory_ECS_UI_CowHatPreCreate, 81) \
    X(Quillory_ECS_UI_CowHatCreate, 82) /* eParam: the hat */ \
    X(Quillory_ECS_UI_PickUpCowHat, 83) /* eParam: the player wearing it */ \
    X(Quillory_ECS_UI_MysteriousBox, 84) /* eParam: the box */ \
    X(Quillory_ECS_UI_MysteriousBoxDestroy, 85) /* eParam: the box */ \
    X(Quillory_ECS_UI_PersonScoreInfo, 86) \
    X(Quillory_ECS_UI_CloseScorePanel, 87) \
    X(Quillory_ECS_UI_RoundReadyStartNotify, 88) \
    X(Quillory_ECS_UI_RoundStartNotify, 89) \
    X(Quillory_ECS_UI_DoorCreate, 90) \
    X(Quillory_ECS_UI_DoorDestroy, 91) \
    X(Quillory_ECS_UI_Reconnect, 92) \
    X(Quillory_ECS_UI_CrossHairChange, 93) /* bParam: whether to use the open crosshair */ \
    X(Quillory_ECS_UI_ChangeSkillBtnState, 94) \
    X(Quillory_ECS_UI_ResetSkillBtnState, 95) /* iParam: an ESkillSlotType */ \
    X(Quillory_ECS_UI_ShowTargetTips, 96) \
    X(Quillory_ECS_UI_ShowGuideTip, 97) \
    X(Quillory_ECS_UI_ShowMilestoneTip, 98) \
    X(Quillory_ECS_UI_ShowFootBallScore, 99) \
    X(Quillory_ECS_UI_OnRightTouchStart, 100) \
    X(Quillory_ECS_UI_OnRightTouchUp, 101) \
    X(Quillory_ECS_UI_ChangeUIFireIcon, 102) \
    X(Quillory_ECS_UI_MeleeCharge, 103) \
    X(Quillory_ECS_UI_FootBallRushHour, 104) \
    X(Quillory_ECS_UI_Reload, 105) /* fParam: remaining seconds */ \
    X(Quillory_ECS_UI_GuideDoSkill, 106) /* iParam: the skill's ID */ \
    X(Quillory_ECS_UI_ChangeSkillLockState, 107) \
    X(Quillory_ECS_UI_GameCoreDoSkill, 108) /* iParam: an ESkillSlotType */ \
    X(Quillory_ECS_UI_VoiceEventType, 109) \
    X(Quillory_ECS_UI_VoiceMemchange, 110) \
    X(Quillory_ECS_UI_PartsOnPick, 111) \
    X(Quillory_ECS_UI_PartsOnGet, 112) /* bParam: whether the player may choose a part */ \
    X(Quillory_ECS_UI_PartsOnSelect, 113) \
    X(Quillory_ECS_UI_AllPartsInfoGot, 114) \
    X(Quillory_ECS_UI_SprintEnergyChange, 115) \
    X(Quillory_ECS_UI_SetWeaponHeatShow, 116) \
    X(Quillory_ECS_UI_WeaponHeatChange, 117) /* eParam: the player */ \
    X(Quillory_ECS_UI_ChangeHeadTopTips, 118) \
    X(Quillory_ECS_UI_UserDefinedButtonOnSave, 119) \
    X(Quillory_ECS_UI_TriggerBattleStartAnimation, 120) \
    X(Quillory_ECS_UI_TriggerBattleWaitAnimation, 121) \
    X(Quillory_ECS_UI_CloseOpenShowUI, 122) \
    X(Quillory_ECS_UI_FireButtonStateChange, 123) /* bParam: whether the special hit of a combo is ready */ \
    X(Quillory_ECS_UI_LockTargetChange, 124) \
    X(Quillory_ECS_UI_TriggerBattleStartCountDown, 125) \
    X(Quillory_ECS_UI_BattleRoyalePreCreate, 126) \
    X(Quillory_ECS_UI_SubControllerHpChange, 127) \
    X(Quillory_ECS_UI_SubControllerTimeChange, 128) \
    X(Quillory_ECS_UI_SetSubControllerInfo, 129) \
    X(Quillory_ECS_UI_PlayerSizeChange, 130) \
    X(Quillory_ECS_UI_SelectAreaEndTimeInfo, 131) /* lParam: server time in milliseconds */ \
    X(Quillory_ECS_UI_SelectorInfoChange, 132) \
    X(Quillory_ECS_UI_SelectAreaLockTimeInfo, 133) /* lParam: server time in milliseconds */ \
    X(Quillory_ECS_UI_UseEmoji, 134) \
    X(Quillory_ECS_UI_TriggerPlayerLightUpdate, 135) \
    X(Quillory_ECS_UI_DropRushTime, 136) \
    X(Quillory_ECS_UI_RefreshPing, 137) /* iParam: milliseconds */ \
    X(Quillory_ECS_TimeLine_End, 138) \
    X(Quillory_ECS_UI_OverLayRefresh, 139) \
    X(Quillory_ECS_UI_KeboardSkill, 140) /* bParam: whether the key was pressed */ \
    X(Quillory_ECS_UI_SkillUseCntChange, 141) /* eParam: the player */ \
    X(Quillory_ECS_UI_TriggerCampPlayerUpdate, 142) \
    X(Quillory_ECS_UI_EnterWatchPlayer, 143) /* bParam: whether the player starts watching */ \
    X(Quillory_ECS_UI_BloodPackUIAnim, 144) /* eParam: the player who found the pack */ \
    X(Quillory_ECS_UI_TimeLineMaskAnim, 145) /* bParam: whether to open the mask */ \
    X(Quillory_ECS_UI_PlayMVPSound, 146) \
    X(Quillory_ECS_UI_PveExp, 147) \
    X(Quillory_ECS_UI_PveMissionChange, 148) \
    X(Quillory_ECS_UI_PvePlayUIGuide, 149) \
    X(Quillory_ECS_UI_FightGamePause, 150) /* bParam: whether the battle was paused */ \
    X(Quillory_ECS_RewardAd_ShowComplete, 151) \
    X(Quillory_ECS_UI_PVE2DamageInfo, 152) \
    X(Quillory_ECS_UI_PVE2LuckyWheelFinish, 153) \
    X(Quillory_ECS_UI_PVE2BossWarning, 154) \
    X(Quillory_ECS_UI_PVE2CrossHair, 155) \
    X(Quillory_ECS_UI_PVE2BossBorn, 156) \
    X(Quillory_ECS_UI_PVE2ShowLuckyWheel, 157) \
    X(Quillory_ECS_UI_PVE2GroupWarning, 158) /* iParam: duration in seconds */ \
    X(Quillory_ECS_GamePlay_WeaponChangeReq, 10001) \
    X(Quillory_ECS_GamePlay_Reload, 10002) \
    X(Quillory_ECS_GamePlay_WeaponInfoChange, 10003) /* eParam: the player */ \
    X(Quillory_ECS_GamePlay_MainOrSecWeaponChangeReq, 10004) \
    X(Quillory_ECS_GamePlay_CurrentUsingWeaponChange, 10005) \
    X(Quillory_ECS_GamePlay_Shooting, 10006) \
    X(Quillory_ECS_GamePlay_HitTarget, 10007) \
    X(Quillory_ECS_GamePlay_FireStartOrEnd, 10008) \
    X(Quillory_ECS_GamePlay_Charge, 10009) \
    X(Quillory_ECS_GamePlay_SuperJump, 10010) /* eParam: the blocked actor */ \
    X(Quillory_ECS_GamePlay_EndAction, 10011) \
    X(Quillory_ECS_GamePlay_EndFootBallShoot, 10012) \
    X(Quillory_ECS_GamePlay_OnSceneStatusChange, 10013) /* iParam: an ESceneStatus */ \
    X(Quillory_ECS_GamePlay_OnScreenViewChange, 10014) \
    X(Quilory_ECS_GamePlay_OnBuffLevelChange, 10015) \
    X(Quillory_ECS_GamePlay_OnPropertyChanged_PickupDistance, 10016) \
    X(Quillory_ECS_GamePlay_OnGameEntityDestroy, 10017) /* eParam: the entity */ \
    X(Quillory_ECS_GamePlay_OnBOSSDead, 10018) \
    X(Quillory_ECS_GamePlay_RefreshAllSkillInfos, 10019) \
    X(Quillory_ECS_GamePlay_PreviewScreenAimRegion, 10020) \
    X(Quillory_ECS_GamePlay_BossCutSceneOver, 10021)
// clang-format on

namespace Quillory {

/// The events of `EventManager` and `MassEventManager`.
enum EventDefine : int32_t {
#define QUILLORY_EVENT(name, id) name = id,
    QUILLORY_EVENTS(QUILLORY_EVENT)
#undef QUILLORY_EVENT
};

struct EventName {
    const char* name;
    EventDefine id;
};

/// Returns all events with their names, sorted by number.
std::span<const EventName> AllEvents();

/// Returns the event's name, or an empty string for an unknown number.
const char* Name(EventDefine event);

}  // namespace Quillory
