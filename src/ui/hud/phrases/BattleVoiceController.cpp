#include "ui/hud/phrases/BattleVoiceController.h"

#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/ActorGroupComponent.h"
#include "engine/base/Debug.h"
#include "engine/files/Preferences.h"
#include "engine/scene/ComponentClass.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

namespace {

void DrawVoicePanel(const Ref<SceneObject>& panel, const Ref<Button>& button, bool open) {
    HudUtil::Show(panel, open);
    if (!button) return;
    HudUtil::ShowChild(&button->Object(), "icon", !open);
    HudUtil::ShowChild(&button->Object(), "exit", open);
}

void ShowChoice(const Ref<Button>& choice, bool chosen) {
    if (choice && choice->GetTransform().ChildCount() > 0)
        choice->GetTransform().Children().front()->Object().SetActive(chosen);
}

void DrawMuted(const Ref<Button>& button, const Ref<Button>& on, const Ref<Button>& off, bool mute) {
    if (button) HudUtil::ShowChild(&button->Object(), "icon/mute", mute);
    ShowChoice(on, !mute);
    ShowChoice(off, mute);
}

}  // namespace

void IngameVoiceItemView::Init(const std::string& name, int32_t id) {
    uerId = id;
    if (nameText) {
        nameText->SetRichText(false);
        nameText->SetText(name);
    }
    SetMuteUI(false);
    SetSpeaker(false);
    mWidgets.Clear();
    mWidgets.OnClick(mutebtn, Bind<&IngameVoiceItemView::_onClickMute>(this));
}

void IngameVoiceItemView::SetActive(bool active) {
    Object().SetActive(active);
}

void IngameVoiceItemView::SetMuteUI(bool mute) {
    curMute = mute;
    HudUtil::Show(muteIcon, mute);
    if (mute) SetSpeaker(false);
}

void IngameVoiceItemView::SetSpeaker(bool speaks) {
    HudUtil::Show(speakingIcon, speaks);
}

// Only bots can be muted here: their IDs are negative.
void IngameVoiceItemView::_onClickMute() {
    if (uerId >= 0) return Debug::LogError("uerId = {0}", uerId);
    curMute = !curMute;
    HudUtil::Show(muteIcon, curMute);
}

void VoicePlayerData::InitData() const {
    if (voiceItemView) voiceItemView->Init(playerName, playerId);
}

void VoicePlayerData::UpdateUI() const {
    if (voiceItemView) voiceItemView->SetActive(isJohin);
}

void BattleVoiceController::SetUp() {
    if (const FightGame* battle = GetFightGame()) localPlayerId = battle->localPlayerId;
    Open(Panel::None);
}

void BattleVoiceController::SetInit(bool voiceMode, int32_t) {
    if (!m_View) return;
    if (mOpen == Panel::Room) Open(Panel::None);
    HudUtil::Show(m_View->VoiceBtnList, voiceMode);
    if (voiceMode) AddAllInfoToDc();
}

void BattleVoiceController::Attach() {
    const IngameBaseView& view = *m_View;
    mWidgets.OnClick(view.Btn_VoiceSpeaker, {this, [this] { Toggle(Panel::Room); }});
    mWidgets.OnClick(view.Btn_VoiceMic, {this, [this] { Toggle(Panel::Microphone); }});
    mWidgets.OnClick(view.Btn_SoundOpen, {this, [this] { ChooseRoomMute(false); }});
    mWidgets.OnClick(view.Btn_SoundClose, {this, [this] { ChooseRoomMute(true); }});
    mWidgets.OnClick(view.Btn_MicOpen, {this, [this] { ChooseMicMute(false); }});
    mWidgets.OnClick(view.Btn_MicClose, {this, [this] { ChooseMicMute(true); }});
    mEvents.Listen(Quillory_ECS_UI_VoiceMemchange, Bind<&BattleVoiceController::DrawRoomListUI>(this));
    mEvents.Listen(Quillory_ECS_UI_ClosePhraseMenu, Bind<&BattleVoiceController::_onHandCloseSpeakerPanel>(this));
}

void BattleVoiceController::CloseView() {
    roomPlayerDic.clear();
    m_View = nullptr;
}

void BattleVoiceController::Toggle(Panel panel) {
    Open(mOpen == panel ? Panel::None : panel);
}

void BattleVoiceController::ChooseRoomMute(bool mute) {
    if (mute != curSpeakerMute) StoreChoice("voiceSpeaker", mute);
}

void BattleVoiceController::ChooseMicMute(bool mute) {
    if (mute != curMicMute) StoreChoice("voiceMic", mute);
}

void BattleVoiceController::StoreChoice(const char* key, bool mute) const {
    Preferences::SetInt(key + std::to_string(localPlayerId), mute);
}

void BattleVoiceController::Open(Panel panel) {
    mOpen = panel;
    DrawVoicePanel(m_View->Panel_Voice, m_View->Btn_VoiceSpeaker, panel == Panel::Room);
    DrawVoicePanel(m_View->Panel_Mic, m_View->Btn_VoiceMic, panel == Panel::Microphone);
    DrawRoomListUI();
}

void BattleVoiceController::DrawRoomListUI() {
    if (mOpen != Panel::Room) return;
    for (const auto& member : roomPlayerDic) member.second.UpdateUI();
}

void BattleVoiceController::AddAllInfoToDc() {
    const auto* group = GetSceneComponent<ActorGroupComponent>();
    if (!group) return;
    // Number the bots -1, -2 and so on, to tell them apart from players.
    int32_t nextBotId = -1;
    for (const auto& listed : group->actors) {
        const GameEntity* entity = FindEntity(listed.first);
        const auto* actor = entity ? entity->GetComponent<ActorDataComponent>() : nullptr;
        if (!actor || actor->IsEnemy || IsLocalPlayer(entity)) continue;
        const bool isBot = entity->isAI() || entity->Id() == 0;
        const int32_t memberId = isBot ? nextBotId : static_cast<int32_t>(entity->Id());
        if (isBot) --nextBotId;
        // This adds the member to `roomPlayerDic`.
        VoicePlayerData* member = GetVoiceData(memberId);
        if (!member) continue;
        member->playerName = actor->actorName;
        // Bots are always in the room.
        if (isBot) member->isJohin = true;
        member->InitData();
    }
}

VoicePlayerData* BattleVoiceController::GetVoiceData(int32_t playerId) {
    if (playerId == 0 || playerId == localPlayerId || !m_View) return nullptr;
    const auto [entry, isNew] = roomPlayerDic.try_emplace(playerId);
    VoicePlayerData& member = entry->second;
    member.playerId = playerId;
    if (isNew) member.voiceItemView = {voiceItemUIPath, m_View->Grid_VoiceItem.Get()};
    return &member;
}

void BattleVoiceController::DrawRoomListBtnState(bool mute) {
    curSpeakerMute = mute;
    if (m_View) DrawMuted(m_View->Btn_VoiceSpeaker, m_View->Btn_SoundOpen, m_View->Btn_SoundClose, mute);
}

void BattleVoiceController::DrawVocieMicState(bool mute) {
    curMicMute = mute;
    if (m_View) DrawMuted(m_View->Btn_VoiceMic, m_View->Btn_MicOpen, m_View->Btn_MicClose, mute);
}

void BattleVoiceController::SetOtherVocieOn(int32_t playerId, bool mute) {
    if (const auto* member = GetVoiceData(playerId); member && member->voiceItemView)
        member->voiceItemView->SetMuteUI(mute);
}

void BattleVoiceController::OtherPlayerVoiceOn(int32_t playerId, bool speaks) {
    if (const auto* member = GetVoiceData(playerId); member && member->voiceItemView)
        member->voiceItemView->SetSpeaker(speaks);
}

REGISTER_COMPONENT(IngameVoiceItemView)

}  // namespace Quillory
