#pragma once

#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "battle/events/KillEvents.h"
#include "engine/render/CommandList.h"
#include "ui/battleinfo/kills/KillRecordViews.h"
#include "ui/hud/common/PooledUIObject.h"
#include "ui/hud/common/UIController.h"
#include "ui/hud/models/PlayerDataModel.h"

namespace Quillory {

/// Shows the kill feed, and a player card for each special kill: the first kill of the battle, and certain kill
/// streaks. Plays a voice line when the player kills or dies.
class KillRecordController final : public UIController<IngameKillRecordView> {
public:
    explicit KillRecordController(std::shared_ptr<PlayerDataModel> players) : m_PlayerDataModel(std::move(players)) {}

    void CloseView() override;

private:
    static constexpr const char* _killInfoPrefabL = "Prefab/UI/Ingame/KillTextSelf";

    /// A visible line of the kill feed.
    struct Info {
        PooledUIObject object, effectObj;
        Ref<KillInfoItemView> text;
        float lifetime = 5, delayHideTime = 4.5f;

        void Clear();
    };
    /// A special kill whose player card hasn't been shown yet.
    struct SpecialKill {
        int32_t cardId = 0, killer = 0, streak = 0;
        bool isFirstBlood = false;
    };
    struct PlayerCardInfo {
        float showTime = 0;
        PooledUIObject cardObj;
    };

    void SetUp() override;
    void Attach() override;
    void Tick() override;

    void _onKillInfoHandler(const KillInfoEvent& kill);
    void QueueCard(const KillInfoEvent& kill);
    void _showKillInfo(const KillInfoEvent& kill);
    /// Starts the closing animations of the feed's lines, and removes the lines that have been visible for long enough.
    void UpdateLines();
    /// Returns the state of `KillInfoItemView::tag_name`.
    int NameStateOf(const PlayerDataModel::PlayerData& killer, int32_t victim) const;
    void ShowWeapon(Info& line, int32_t skinId) const;
    void ShowModeIcons(const KillInfoItemView& item, const KillInfoEvent& kill, bool byOwnCamp) const;
    void _updatePlayerCard();
    void _showPlayerCardInfo(const SpecialKill& kill);

    const std::shared_ptr<PlayerDataModel> m_PlayerDataModel;
    int32_t _cowhatWeaponId = -1;
    /// Kills that haven't been added to the feed yet, oldest first. The list keeps its capacity, so that new kills
    /// don't allocate memory.
    std::vector<KillInfoEvent> m_killInfos;
    /// Special kills whose player cards haven't been shown yet, oldest first.
    std::vector<SpecialKill> m_specialInfos;
    /// The lines of the feed, oldest first.
    std::vector<Info> m_ListLeft;
    /// The kill streaks for which a player card is shown. Maps the length of a streak to the state of `Tag_KillDesc`
    /// that describes it on the card. The first streak in the config has state 1, the second one state 2, and so on.
    std::map<int32_t, int32_t> SpecialTipsCountDic;
    std::optional<PlayerCardInfo> showCard;
};

}  // namespace Quillory
