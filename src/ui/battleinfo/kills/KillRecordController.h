#pragma once

#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "battle/events/KillEvents.h"
#include "engine/render/CommandList.h"
#include "ui/battleinfo/kills/KillRecordViews.h"
#include "ui/hud/common/HudPiece.h"
#include "ui/hud/common/UIController.h"
#include "ui/hud/models/PlayerDataModel.h"

namespace Quillory {

/// The kill feed, the cards of special kills, and the voices of the player's own kills and deaths.
class KillRecordController final : public UIController<IngameKillRecordView> {
public:
    explicit KillRecordController(std::shared_ptr<PlayerDataModel> players) : m_PlayerDataModel(std::move(players)) {}

    void CloseView() override;

private:
    static constexpr const char* _killInfoPrefabL = "Prefab/UI/Ingame/KillTextSelf";

    /// A line of the kill feed on the screen.
    struct Info {
        HudPiece object, effectObj;
        Ref<KillInfoItemView> text;
        float lifetime = 5, delayHideTime = 4.5f;

        void Clear();
    };
    /// A special kill whose card is to be shown.
    struct SpecialKill {
        int32_t cardId = 0, killer = 0, streak = 0;
        bool isFirstBlood = false;
    };
    struct PlayerCardInfo {
        float showTime = 0;
        HudPiece cardObj;
    };

    void SetUp() override;
    void Attach() override;
    void Tick() override;

    void _onKillInfoHandler(const KillInfoEvent& kill);
    void QueueCard(const KillInfoEvent& kill);
    void _showKillInfo(const KillInfoEvent& kill);
    int WhoIsInvolved(const PlayerDataModel::PlayerData& killer, int32_t victim) const;
    void ShowWeapon(Info& line, int32_t skinId) const;
    void ShowMarks(const KillInfoItemView& item, const KillInfoEvent& kill, bool byOwnCamp) const;
    void _updatePlayerCard();
    void _showPlayerCardInfo(const SpecialKill& kill);

    const std::shared_ptr<PlayerDataModel> m_PlayerDataModel;
    int32_t _cowhatWeaponId = -1;
    /// Kills, cards and lines, each with the oldest first. They keep their room, so that a kill allocates nothing.
    std::vector<KillInfoEvent> m_killInfos;
    std::vector<SpecialKill> m_specialInfos;
    std::vector<Info> m_ListLeft;
    /// For the length of a streak that earns a card: its place among those, from 1.
    std::map<int32_t, int32_t> SpecialTipsCountDic;
    std::optional<PlayerCardInfo> showCard;
};

}  // namespace Quillory
