#pragma once

#include "assets/pools/PoolHandle.h"
#include "battle/events/ScoreEvents.h"
#include "ecs/world/GameEntity.h"
#include "ui/framework/states/AnimationOperation.h"
#include "ui/hud/common/HudText.h"
#include "ui/hud/common/IngamePlayerInfoView.h"
#include "ui/hud/common/UIController.h"
#include "ui/pve/PVEUtil.h"

namespace Quillory {

struct DropEntityInfoEvent;
struct HpChangeEvent;

class IngameGuardPVEView final : public PVEView {
public:
    Ref<Transform> TeamMembers;
    /// Warning shown in the last seconds of a wave whose target hasn't been reached yet.
    Ref<SceneObject> targetGfxObj;
    Ref<Image> ActorExpBarImage;
    Ref<AnimationOperation> windowAnimation;
    std::vector<Ref<IngamePlayerInfoView>> m_kBluePlayerInfos;

    FIELDS(IngameGuardPVEView, TeamMembers, targetGfxObj, ActorExpBarImage, windowAnimation, m_kBluePlayerInfos)

    /// Assigned by `CreateView`, not by the object template.
    HudText TeamScoreTxt, Wave, CurrentNum, TargetNum, ActorLv, OwnNum;

    void CreateView(SceneObject& root) override;
};

/// Shows the waves of a defence mission and their targets, and the members of the player's team.
class GuardPVEController final : public UIController<IngameGuardPVEView> {
public:
    void OnDestroy() override;

private:
    /// Both in seconds. `updateInternal` is the time between two updates of the countdown. `kWarningSeconds` is the
    /// time left in a wave when the warning appears.
    static constexpr float updateInternal = 1, kWarningSeconds = 30;

    /// Effects that show in the scene how far the player's team has progressed in the wave.
    enum ProgressEffect { kNoProgress, kInProgress, kTargetReached };

    void SetUp() override;
    void Attach() override;
    void Tick() override;

    void AddEvents();
    /// Reads the target of each wave from entries such as "2|3|5|7". The first field is the kind of entry; 2 stands for
    /// targets. The other fields are the targets, starting with the first wave.
    void ReadMissionTargets(std::span<const std::string> entries);
    void SetScore(const GameScoreChangeEvent& record);
    void SetOwnCount(const DropEntityInfoEvent& record);
    void SetExp(const PveExpEvent& record);
    void OnHpChange(const HpChangeEvent& record);
    /// Shows a chat phrase which says that the gate is under attack. Only the local player sees it. Does nothing if the
    /// last one was shown less than five seconds ago.
    void ShowDoorBeHurt();
    /// Called when the countdown before a wave starts, and when the wave starts.
    void SetWave(const Event& event);
    void setMissionInfo(const BattleInfoNotifyEvent& record);
    /// Shows the current wave's target, and how far the team has progressed towards it.
    void setMissionNum();
    void ShowWarning(bool visible);
    /// Replaces the effect in the scene.
    void SetTargetEffectGFX(ProgressEffect effect);
    void ReturnEffect();

    /// Assigns the members of the player's team to the cells.
    void bindPlayerInfoView();
    void OnLifeChange(const EvtParam& record) { setPlayerInfo(record.eParam); }
    void setPlayerInfo(const GameEntity* entity);
    IngamePlayerInfoView* CellOf(const GameEntity* entity) const;

    /// Target and current progress for each wave, starting with the first wave.
    std::vector<int32_t> missionTarget, missionCurrent;
    int32_t totalWave = 0, curWave = 1;
    /// Remaining seconds of the wave.
    float leftTime = -1;
    /// Both are real times in seconds: when the countdown was last updated, and when `ShowDoorBeHurt` last showed its
    /// chat phrase.
    double lastUpdateTime = 0, lastSendPhraseTime = 0;
    /// Whether the current wave's target has been reached.
    bool isGetTarget = false;
    /// Whether a wave is running. False during the countdown before a wave.
    bool isInRound = false;
    /// The health of each gate, by entity index.
    std::map<int32_t, int32_t> mGateHealth;
    /// The effect that shows the wave's progress in the scene.
    PooledObject gfxObj;
    std::vector<std::pair<EntityRef, Ref<IngamePlayerInfoView>>> m_kActorInfoMap;
};

}  // namespace Quillory
