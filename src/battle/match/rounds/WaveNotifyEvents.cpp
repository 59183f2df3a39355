#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/NotifyEvents.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/events/BossEvents.h"
#include "battle/pve/ActorBornEffectComponent.h"
#include "battle/pve/PVE2GamePlayUtils.h"
#include "battle/weapons/timeline/TimelineManager.h"
#include "core/events/RaiseEvent.h"

namespace Quillory {

/// Handles the message that a boss is about to appear: starts the boss fight, and announces the boss with a warning and
/// a cutscene. Ignores messages about other monsters.
class ScenePveMonsterBornInfo final : public NotifyEvent<ScenePveMonsterBornInfo> {
    void Handle(const Message* message) override {
        // Only a message about a single monster can announce a boss.
        if (!message || !message->isBoss || message->pveBornInfo.size() != 1) return;
        const EntityRef scene = SceneEntity();
        const GameEntity* player = LocalPlayer();
        if (!scene || !player || HasState(*player, State::Dead)) return;
        PVE2GamePlayUtils::SetBossFightState(*scene);

        // Don't interrupt the opening sequence with a cutscene.
        const TimelineManager* timelines = TimelineManager::Instance();
        if (timelines && timelines->m_kTimelineState == ETP_Playing) return;
        _notifyBossSpawn(scene, message->pveBornInfo[0].index, message->curBossIndex);
    }

    static void _notifyBossSpawn(const EntityRef& scene, int32_t bossEntityIndex, int32_t bossIndex) {
        constexpr int32_t kWarningSeconds = 3;
        RaiseEvent(
            PVE2BossWarningEvent{.seconds = kWarningSeconds, .bossIndex = static_cast<uint64_t>(bossEntityIndex)});
        if (auto* entrances = scene ? scene->actorBornEffectComponent() : nullptr)
            entrances->InitBossCutscene(bossEntityIndex, bossIndex);
    }
};

/// Does nothing, but keeps the message from being passed to the scripts.
class ScenePveMonsterBornOver final : public NotifyEvent<ScenePveMonsterBornOver> {
    void Handle(const Message*) override {}
};

/// Deliberately not registered, so that the message is passed to the scripts.
class PVEWaveLogicNotify final : public NotifyEvent<PVEWaveLogicNotify> {
    void Handle(const Message*) override {}
};

REGISTER_NOTIFY_EVENT(ScenePveMonsterBornInfo)
REGISTER_NOTIFY_EVENT(ScenePveMonsterBornOver)

}  // namespace Quillory
