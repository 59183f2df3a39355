#include "battle/match/rounds/SceneTimeComponent.h"

#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/NotifyEvents.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/TimeManager.h"
#include "battle/UtilState.h"
#include "battle/events/BossEvents.h"
#include "battle/events/RoundEvents.h"
#include "battle/match/AnnouncingSystem.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/ServerTimes.h"
#include "battle/match/rounds/RoundStartComponent.h"
#include "battle/match/royale/PoisonCircleComponent.h"
#include "battle/pve/ActorBornEffectComponent.h"
#include "battle/pve/PVE2GamePlayUtils.h"
#include "core/events/RaiseEvent.h"
#include "engine/math/Numbers.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

void SceneTimeComponent::SetData(int64_t startTime, int64_t endTime) {
    mStartTime = startTime;
    mEndTime = endTime;
    // Don't reset the start of a pause in progress: this message also arrives after a reconnect, perhaps during a
    // pause.
    const FightGame* battle = GetFightGame();
    if (!battle || !battle->Pause()) PauseTimeMS = 0;
    SetIsNew(true);
}

void SceneTimeComponent::OnPause(int64_t curServerTimeMs, bool pause) {
    if (pause) {
        PauseTimeMS = curServerTimeMs;
    } else if (PauseTimeMS >= 1) {
        TotalPauseTimeMS += curServerTimeMs - PauseTimeMS;
        PauseTimeMS = 0;
    }
}

void SceneTimeComponent::OnRoundStart() {
    OnPause(TimeManager::GetServerTime(), false);
    PauseTimeMS = 0;
}

void SceneTimeComponent::UpdateBOSSFightPauseTime(const GameEntity& scene, int32_t actorId) {
    const auto* births = scene.actorBornEffectComponent();
    const int64_t bornSeconds = births ? births->GetBossBornLogicTime(actorId) : 0;
    const int64_t start = need(scene.roundStartComponent(), "round").GetStartTime();
    if (start > 0) BOSSFightPauseTimeMS = start + bornSeconds * 1000;
}

void SceneTimeComponent::OnBOSSFightStatusChange(bool bBossStatus, int32_t actorId) {
    GameEntity& scene = *GetEntity();
    IsInBossFight = bBossStatus;
    if (bBossStatus) {
        UpdateBOSSFightPauseTime(scene, actorId);
        PVE2GamePlayUtils::SetBossFightState(scene);
        return;
    }

    // The logic clock determines when waves of monsters appear. It shows the time since the start of the round, without
    // `TotalPauseTimeMS`. Set it back to the time at which the boss appeared: despite its name, this is what
    // `BOSSFightPauseTimeMS` contains, as if there had been no pauses. So the new total includes the earlier pauses.
    if (BOSSFightPauseTimeMS > 0) {
        TotalPauseTimeMS = TimeManager::GetServerTime() - BOSSFightPauseTimeMS;
        BOSSFightPauseTimeMS = 0;
        Debug::LogWarning("PVETime Boss死亡 , 暂停时间：{0} , LogicTime = {1}",
                          static_cast<float>(TotalPauseTimeMS) / 1000,
                          PVE2GamePlayUtils::GetServerLogicTimeSinceStart(scene));
    }
    PVE2GamePlayUtils::ResotreBossFightState(scene);
}

void SceneTimeComponent::InitMonsterGroupList(int32_t resStartId, int32_t resEndId, int64_t logicTimeMs,
                                              int32_t bossFightTotalTimeSec) {
    constexpr int32_t kWarnsOfGroup = 3;
    BOSSFightTotalTimeMS = int64_t{bossFightTotalTimeSec} * 1000;
    for (const auto& wave : Tables().GetPVE2MonsterWaveInfos()) {
        if (wave.tblId < resStartId || wave.tblId > resEndId || wave.warningType != kWarnsOfGroup) continue;
        const double start = static_cast<double>(wave.startTimeInSeconds) * PVE2GamePlayConstant::MILLI_ENLARGE;
        mGroupCutSceneConfigList.push_back({wave.tblId, ToInt(start)});
    }
    if (need(GetFightGame(), "battle owner").isReconnect) RemoveDueWaves(logicTimeMs);
}

size_t SceneTimeComponent::RemoveDueWaves(int64_t logicTimeMs) {
    return std::erase_if(mGroupCutSceneConfigList,
                         [&](const GroupTimeConfig& wave) { return wave.m_kGroupBornLogicTime <= logicTimeMs; });
}

void SceneTimeComponent::CheckGroupWarning(int64_t logicTimeMs) {
    constexpr int32_t kBossWarning = 5;
    for (size_t due = RemoveDueWaves(logicTimeMs); due > 0; --due) {
        RaiseEvent(Quillory_ECS_UI_PVE2GroupWarning, PVE2BossWarningEvent{.seconds = kBossWarning});
    }
}

class SceneTimeNotifyEvent final : public NotifyEvent<SceneTimeNotifyEvent> {
    void Handle(const Message* message) override {
        if (!message) return;
        SceneInfoComponent& scene = *GetSceneComponent<SceneInfoComponent>();
        scene.roundBeginTime = BoundedTime(message->startTime);
        scene.roundOverTime = BoundedTime(message->endTime);
        GetSceneComponent<SceneTimeComponent>()->SetData(scene.roundBeginTime, scene.roundOverTime);
    }
};

class SceneTimeSystem final : public AnnouncingSystem<SceneTimeComponent> {
    void FixedExecute() override {
        AnnouncingSystem::FixedExecute();
        for (GameEntity& scene : GetEntities()) {
            SceneTimeComponent& clock = *scene.sceneTimeComponent();
            const int64_t logicTime = PVE2GamePlayUtils::GetServerLogicTimeSinceStart(scene);
            if (logicTime > 0 && !clock.IsInBossFight) clock.CheckGroupWarning(logicTime);
        }
    }

    void Announce(SceneTimeComponent& clock) override {
        const EntityRef scene = clock.GetEntity();
        RaiseEvent(SceneStartEvent{.startTime = clock.GetStartTime(), .endTime = clock.GetEndTime()});
        if (scene && scene->sceneInfo()->IsContainRule(PbProtocol::EGRT_Poison))
            SetUpCircle(*scene, clock.GetStartTime());
    }

    /// Creates the poison circle. It stays hidden during the opening sequence.
    static void SetUpCircle(GameEntity& scene, int64_t startTime) {
        auto* poison = scene.poisonCircleComponent();
        if (!poison) return;
        if (!poison->poisonCircle) poison->EnterGame(startTime);
        const bool inOpening = !GetFightGame()->isReconnect && !SharedWithScripts().isSceneInitOver;
        if (inOpening && poison->poisonCircle) poison->poisonCircle->SetActive(false);
    }
};

REGISTER_ENTITY_COMPONENT(SceneTimeComponent)
REGISTER_NOTIFY_EVENT(SceneTimeNotifyEvent)
REGISTER_SYSTEM(SceneTimeSystem)

}  // namespace Quillory
