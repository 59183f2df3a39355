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

    /// A line of the kill feed.
    struct Info {
        PooledUIObject text;
        /// Seconds until the line disappears.
        float lifetime = 5;
    };
    /// Backgrounds for a line: `Self` for a kill by the player's camp, `Enemy` if another camp has killed a member of
    /// that camp, and `Poison` for everything else.
    enum class Background { Self, Enemy, Poison };

    void SetUp() override {
        mPersistentEvents.Listen(Quillory_ECS_UI_KillInfo, Bind<&Guide_KillRecordController::_onEventHandler>(this));
    }

    void Tick() override {
        for (Info& line : m_List) line.lifetime -= Time::DeltaTime();
        std::erase_if(m_List, [](const Info& line) { return line.lifetime <= 0; });
    }

    /// Called when a player has been killed. Adds a line to the kill feed.
    void _onEventHandler(const KillInfoEvent& kill) {
        if (IsLocalPlayerIndex(kill.killer)) PlayVoice("killenemy");
        if (IsLocalPlayerIndex(kill.killed)) PlayVoice("bekilled");
        const Player* victim = m_PlayerDataModel ? m_PlayerDataModel->FindPlayer(kill.killed) : nullptr;
        if (!victim || !m_View) return;

        const Player* killer = m_PlayerDataModel->FindPlayer(kill.killer);
        // Despite the field's name, the tutorial uses this value as the ID of a weapon, not of a skin. A special value
        // stands for poison.
        const int32_t weaponId = kill.killerWeaponSkinId;
        if (weaponId == HudUtil::ConfigInt("poison_kill", -1))
            return AddLineWithoutKiller(*victim, "Sprites/InGame/UI_finght_kill_icon_9");
        if (!killer || killer == victim) return AddLineWithoutKiller(*victim, "Sprites/InGame/ICON_killedIcon");

        _addKillInfo(*killer, *victim, weaponId != 0 ? Tables().GetWeaponInfosDataByID(weaponId) : nullptr);
        if (killer->PlayerIndex == m_PlayerDataModel->LocalPlayerIndex) _showMyKillTips(victim->PlayerName);
    }

    static void PlayVoice(std::string_view configName) {
        if (AudioManager* audio = AudioManager::sharedInstance())
            audio->Play2DVoiceByClipID(HudUtil::ConfigInt(configName));
    }

    bool IsFriend(const Player& player) const { return player.CampIndex == m_PlayerDataModel->LocalPlayerCampId; }

    /// Adds a line for a death without a killer, caused by poison or suicide.
    void AddLineWithoutKiller(const Player& victim, const std::string& icon) {
        SceneObject* line = AddLine(Background::Poison, /*withKiller=*/false);
        if (!line) return;
        SetIcon(*line, icon);
        SetName(*line, "Victim", victim, IsFriend(victim) ? "589be7" : "e46259");
    }

    Background BackgroundOf(const Player& killer, const Player& victim) const {
        if (IsFriend(killer)) return Background::Self;
        return IsFriend(victim) ? Background::Enemy : Background::Poison;
    }

    /// Adds a line for a kill. If `weapon` is null, the line keeps the icon that it already has.
    void _addKillInfo(const Player& killer, const Player& victim, const PbProtocol::WeaponInfosData* weapon) {
        SceneObject* line = AddLine(BackgroundOf(killer, victim), /*withKiller=*/true);
        if (!line) return;
        // Only has an effect if the list has no layout component, which would place the line itself.
        line->GetTransform().SetLocalPosition({1, 0, 0});
        constexpr const char *kBlue = "00a8ff", *kRed = "fa3c7c";
        SetName(*line, "Killer", killer, IsFriend(killer) ? kBlue : kRed);
        SetName(*line, "Victim", victim, IsFriend(victim) ? kBlue : kRed);
        if (weapon) SetIcon(*line, weapon->small_icon_filename);
    }

    /// Adds a line to the kill feed. Returns null if the line's template is missing.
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

    /// Shows the name of the enemy that the player has killed. There is room for two such messages. If both are still
    /// visible, the new one is dropped.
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
        // Move the previous message down, below the new one.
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
