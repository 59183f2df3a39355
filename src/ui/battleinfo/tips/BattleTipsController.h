#pragma once

#include <memory>
#include <optional>

#include "ecs/world/GameEntity.h"
#include "ui/battleinfo/tips/IngameBattleTipsView.h"
#include "ui/hud/common/UIController.h"
#include "ui/hud/models/PlayerDataModel.h"

namespace Quillory {

struct BattleRoyalePreCreateEvent;
struct CowHatPreCreateEvent;
struct KillInfoEvent;
struct ShowMilestoneTipEvent;

/// Writes the tips: the mode's target and guidance, who killed the player, the time to a revival, and milestones.
class BattleTipsController final : public UIController<IngameBattleTipsView> {
public:
    explicit BattleTipsController(std::shared_ptr<PlayerDataModel> players) : m_PlayerDataModel(std::move(players)) {}

    void OnHide() override;

private:
    /// Seconds of real time from one update to the next, and for which the tip of the target stays.
    static constexpr double updateInternal = 1, hideTargetTime = 5;

    void Attach() override;
    void Tick() override;

    void ShowTargetTips(const Event& event);
    void ShowGuideTips(const Event& event);
    bool ShowFirstGuideTips();
    void ShowFootBallScore();
    void UpdateTargetTips();
    void OpenTarget(std::string_view text);
    void OpenTimedTarget(std::string_view text);
    void HideTargetTips();

    void ShowReviveTime(const KillInfoEvent& kill);
    void ShowKiller(int32_t killer);
    void HideReviveTime(const EvtParam& told);
    void UpdateKillInfoTips();
    void UpdateReviveTips();
    void UpdateReviveTips2();
    void OpenTeammateTip(std::string_view text);
    void EndTeammateTip();

    void ShowMilestoneTips(const ShowMilestoneTipEvent& told);
    void UpdateMilestoneTips();
    void OnCowHatPreCreate(const CowHatPreCreateEvent& told);
    void OnBattleRoyalePreCreate(const BattleRoyalePreCreateEvent& told);
    void OnCowHatCreate();
    void CountToCreation(const std::string& key, int64_t time);
    void OpenMilestone(std::string_view text);

    const std::shared_ptr<PlayerDataModel> m_PlayerDataModel;
    double lastUpdateTargetTipsTime = 0, lastUpdateTime = 0;
    /// The real time in seconds at which the target tip was shown; none while it has no time-out.
    std::optional<double> startShowTargetTime;
    std::string _sGuideTip;

    /// Seconds left: to the player's revival, to his teammate's, and of the kill tip.
    int32_t _iReviveTime = 0, _iReviveTime2 = 0, _fKillTipsTime = 0;
    /// The teammate whose tip is open.
    EntityRef mDeadMate;
    std::string _sReliveCountDownTip, _sReliveCountDownTip2, _sReliveUnableTip, _sReliveUnableTip2, _sKillInfoTip;

    /// The milestone's text: a format for the seconds left and the two parameters.
    std::string _sMilestoneTip;
    int32_t _iMilestoneCountTime = 0, _iParam1 = 0, _iParam2 = 0;
    /// Whether the tip is one of the match's end. From then on only such tips are taken.
    bool _bIsEndMilestoneTip = false;
    /// Seconds until the hat or an air drop comes; -1 for none.
    int32_t _iCowPreCreateTime = -1;
    std::string _sCowPreCreateTip;
};

}  // namespace Quillory
