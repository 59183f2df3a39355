#include "battle/BattleWorld.h"
#include "battle/events/KillEvents.h"
#include "engine/time/Time.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/TableValues.h"
#include "render/audio/AudioManager.h"
#include "ui/framework/helpers/ImageHelpers.h"
#include "ui/hud/common/HudText.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/PooledUIObject.h"
#include "ui/hud/common/Widgets.h"
#include "ui/hud/guide/GuideControllers.h"
#include "ui/hud/models/PlayerDataModel.h"

namespace Quillory {

namespace {

/// The tutorial's kill feed, and the message with the name of the enemy killed by the player.
class Guide_KillRecordController final : public GuideControllerBase {
public:
    explicit Guide_KillRecordController(std::shared_ptr<PlayerDataModel> players)
        : m_PlayerDataModel(std::move(players)) {}

private:
    using Player = PlayerDataModel::PlayerData;

    struct Info {
        PooledUIObject text;
        float lifetime = 5;
    };
    enum class Background { Self, Enemy, Poison };

    void SetUp() override { mPersistentEvents.Listen<&Guide_KillRecordController::_onEventHandler>(this); }

    void Tick() override {
        for (Info& line : m_List) line.lifetime -= Time::DeltaTime();
        std::erase_if(m_List, [](const Info& line) { return line.lifetime <= 0; });
    }

    void _onEventHandler(const KillInfoEvent& kill) {
        if (IsLocalPlayerIndex(kill.killer)) PlayVoice("killenemy");
        if (IsLocalPlayerIndex(kill.killed)) PlayVoice("bekilled");
        const Player* victim = m_PlayerDataModel ? m_PlayerDataModel->FindPlayer(kill.killed) : nullptr;
        if (!victim || !m_View) return;

        const Player* killer = m_PlayerDataModel->FindPlayer(kill.killer);
        if (kill.killerWeaponSkinId == HudUtil::ConfigInt("poison_kill", -1))
            return AddLineWithoutKiller(*victim, "Sprites/InGame/UI_finght_kill_icon_9");
        if (!killer || killer == victim) return AddLineWithoutKiller(*victim, "Sprites/InGame/ICON_killedIcon");
        const int32_t weapon = kill.killerWeaponSkinId;
        _addKillInfo(*killer, *victim, weapon != 0 ? Tables().GetWeaponInfosDataByID(weapon) : nullptr);
        if (killer->PlayerIndex == m_PlayerDataModel->LocalPlayerIndex) _showMyKillTips(victim->PlayerName);
    }

    static void PlayVoice(std::string_view configName) {
        if (AudioManager* audio = AudioManager::sharedInstance())
            audio->Play2DVoiceByClipID(HudUtil::ConfigInt(configName));
    }

    bool IsFriend(const Player& player) const { return player.CampIndex == m_PlayerDataModel->LocalPlayerCampId; }

    /// Adds a line for a death without a killer, caused by poison or suicide.
    void AddLineWithoutKiller(const Player& victim, const std::string& icon) {
        SceneObject* line = AddLine(Background::Poison, false);
        if (!line) return;
        SetIcon(*line, icon);
        SetName(*line, "Victim", victim, IsFriend(victim) ? "589be7" : "e46259");
    }

    void _addKillInfo(const Player& killer, const Player& victim, const PbProtocol::WeaponInfosData* weapon) {
        SceneObject* line = AddLine(IsFriend(killer)   ? Background::Self
                                    : IsFriend(victim) ? Background::Enemy
                                                       : Background::Poison,
                                    true);
        if (!line) return;
        line->GetTransform().SetLocalPosition({1, 0, 0});
        SetName(*line, "Killer", killer, IsFriend(killer) ? "00a8ff" : "fa3c7c");
        SetName(*line, "Victim", victim, IsFriend(victim) ? "00a8ff" : "fa3c7c");
        if (weapon) SetIcon(*line, weapon->small_icon_filename);
    }

    SceneObject* AddLine(Background background, bool withKiller) {
        PooledUIObject object("Prefab/UI/Ingame/KillText", m_View->KillViewContentTf.Get());
        SceneObject* line = object.Get();
        if (!line) return nullptr;
        HudUtil::ShowChild(line, "Killer", withKiller);
        HudUtil::ShowChild(line, "KillText_BG_Self", background == Background::Self);
        HudUtil::ShowChild(line, "KillText_BG_Enemy", background == Background::Enemy);
        HudUtil::ShowChild(line, "KillText_BG_Poison", background == Background::Poison);
        if (auto* animation = line->GetComponent<Animation>()) animation->Play();
        m_List.push_back({std::move(object)});
        return line;
    }

    static void SetIcon(const SceneObject& line, const std::string& path) {
        if (const Transform* icon = line.GetTransform().Find("gunIcon")) SetImage(&icon->Object(), path);
    }

    static void SetName(const SceneObject& line, std::string_view child, const Player& player, const char* color) {
        HudText::Find(&line, child).SetTextFormat("<color=#{0}>{1}</color>", color, player.PlayerName);
    }

    void _showMyKillTips(const std::string& victim) const {
        struct Slot {
            Ref<SceneObject> object;
            Ref<Animation> animation;
            Ref<Label> text;
            bool IsBusy() const { return animation && animation->IsPlaying(); }
        };
        Slot chosen{m_View->MyKillTips1, m_View->MykillTipsAnim1, m_View->MykillTipsText1};
        Slot other{m_View->MyKillTips2, m_View->MykillTipsAnim2, m_View->MykillTipsText2};
        if (chosen.IsBusy()) std::swap(chosen, other);
        if (chosen.IsBusy() || !chosen.object) return;

        chosen.object->SetActive(true);
        chosen.object->GetTransform().SetLocalPosition({});
        if (chosen.animation) chosen.animation->Play();
        if (chosen.text) chosen.text->SetText(victim);
        if (other.IsBusy() && other.object) other.object->GetTransform().SetLocalPosition({0, -45, 0});
    }

    std::shared_ptr<PlayerDataModel> m_PlayerDataModel;
    std::vector<Info> m_List;
};

}  // namespace

std::unique_ptr<GuideControllerBase> MakeGuideKillRecordController(std::shared_ptr<PlayerDataModel> players) {
    return std::make_unique<Guide_KillRecordController>(std::move(players));
}

}  // namespace Quillory
