#pragma once

#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "core/events/EventManager.h"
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

    struct GiveBack {
        void operator()(EvtParam* record) const { EventManager::PushEventParam(record); }
    };
    /// Out of the bus's pool.
    using Waiting = std::unique_ptr<EvtParam, GiveBack>;

    /// A line on the screen.
    struct Info {
        HudPiece object, effectObj;
        Ref<KillInfoItemView> text;
        float lifetime = 5, delayHideTime = 4.5f;

        void Clear();
    };
    struct PlayerCardInfo {
        float showTime = 0;
        HudPiece cardObj;
    };

    void SetUp() override;
    void Attach() override;
    void Tick() override;

    void _onKillInfoHandler(const EvtParam& kill);
    void QueueCard(const EvtParam& kill);
    void _showKillInfo(const EvtParam& kill);
    int WhoIsInvolved(const PlayerDataModel::PlayerData& killer, int32_t victim) const;
    void ShowWeapon(Info& line, int32_t skinId) const;
    void ShowMarks(const KillInfoItemView& item, const EvtParam& kill, bool byOwnCamp) const;
    void _updatePlayerCard();
    void _showPlayerCardInfo(const EvtParam& card);

    const std::shared_ptr<PlayerDataModel> m_PlayerDataModel;
    int32_t _cowhatWeaponId = -1;
    /// All three with the oldest first. They keep their room, so that a kill allocates nothing.
    std::vector<Waiting> m_killInfos, m_specialInfos;
    std::vector<Info> m_ListLeft;
    /// By the length of a streak that earns a card: its place among those, from 1.
    std::map<int32_t, int32_t> SpecialTipsCountDic;
    std::optional<PlayerCardInfo> showCard;
};

}  // namespace Quillory
