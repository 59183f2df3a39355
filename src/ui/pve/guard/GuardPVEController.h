#pragma once

#include "assets/pools/Loan.h"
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
    /// The warning in the last seconds of a wave whose target is not met.
    Ref<SceneObject> targetGfxObj;
    Ref<Image> ActorExpBarImage;
    Ref<AnimationOperation> windowAnimation;
    std::vector<Ref<IngamePlayerInfoView>> m_kBluePlayerInfos;

    FIELDS(IngameGuardPVEView, TeamMembers, targetGfxObj, ActorExpBarImage, windowAnimation, m_kBluePlayerInfos)

    /// The texts that `CreateView` binds.
    HudText TeamScoreTxt, Wave, CurrentNum, TargetNum, ActorLv, OwnNum;

    void CreateView(SceneObject& root) override;
};

/// The waves of a defence with their targets, and the cards of the camp.
class GuardPVEController final : public UIController<IngameGuardPVEView> {
public:
    void OnDestroy() override;

private:
    /// Seconds from one tick to the next, and those of the warning.
    static constexpr float updateInternal = 1, kWarningSeconds = 30;

    void SetUp() override;
    void Attach() override;
    void Tick() override;

    void AddEvents();
    void ReadMissionTargets(std::span<const std::string> entries);
    void SetScore(const GameScoreChangeEvent& told);
    void SetOwnCount(const DropEntityInfoEvent& told);
    void SetExp(const PveExpEvent& told);
    void OnHpChange(const HpChangeEvent& told);
    /// Has the player say that the gate is under attack; once in five seconds at most.
    void ShowDoorBeHurt();
    void SetWave(const Event& event);
    void setMissionInfo(const BattleInfoNotifyEvent& told);
    void setMissionNum();
    void ShowWarning(bool shown);
    void SetTargetEffectGFX(int index);
    void ReturnEffect();

    void bindPlayerInfoView();
    void OnLifeChange(const EvtParam& told) { setPlayerInfo(told.eParam); }
    void setPlayerInfo(const GameEntity* entity);
    IngamePlayerInfoView* CardOf(const GameEntity* entity) const;

    /// The target of each wave, and what is reached of it, from the first wave on.
    std::vector<int32_t> missionTarget, missionCurrent;
    int32_t totalWave = 0, curWave = 1;
    /// Seconds that are left of the wave.
    float leftTime = -1;
    /// The real time in seconds of the last tick, and of the last call for the gate.
    double lastUpdateTime = 0, lastSendPhraseTime = 0;
    bool isGetTarget = false, isInRound = false;
    /// The health of each gate, by the index of its entity.
    std::map<int32_t, int32_t> mHealthOfDoors;
    /// The effect that shows the wave's progress in the scene.
    LentObject gfxObj;
    std::vector<std::pair<EntityRef, Ref<IngamePlayerInfoView>>> m_kActorInfoMap;
};

}  // namespace Quillory
