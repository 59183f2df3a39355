#pragma once

#include <optional>
#include <vector>

#include "assets/pools/PoolHandle.h"
#include "battle/pve/BossCutSceneConfig.h"
#include "ecs/world/GameEntity.h"
#include "engine/scene/Routine.h"

namespace Quillory {

class Camera;
class PlayableDirector;
class TimeLineSceneHelper;

/// Plays the cutscenes that introduce the bosses of the monster mode. Attached to the scene entity. The scene must
/// contain a `TimeLineSceneHelper`. The logic clock is explained at `PVE2GamePlayUtils::GetServerLogicTimeSinceStart`.
class ActorBornEffectComponent final : public IComponent {
public:
    /// Reads the settings of the cutscenes from the level's table row. A boss with a malformed entry has no cutscene.
    void InitLevelCutsceneConfig(int32_t pveId);
    /// Sets the time at which a boss appears, in seconds on the logic clock. `index` is the boss's index in the level.
    void SetBossBornLogicTime(int32_t index, int32_t seconds);
    /// Returns the time at which the boss appears, in seconds on the logic clock. 0 if the boss is unknown.
    int32_t GetBossBornLogicTime(int32_t bossActorId) const;
    int32_t GetBossCount() const { return m_kLevelBossCount; }
    int32_t GetCurrentBossIndex() const { return m_kCurrentBossIndex; }
    /// Sets the index of the current boss. Ignored if the level has no such boss.
    void SetBossIndex(int32_t curBossIndex);

    /// Plays a boss's cutscene after the delay that is set in the scene. The delay only counts down while the battle
    /// isn't paused. The cutscene itself pauses the battle until its timeline has ended and the boss's entity exists.
    void InitBossCutscene(uint64_t entityIndex, int32_t bossIndex);
    /// Restores the invisible walls and the camera of a boss fight after a reconnect.
    static void RestoreBossCutscene(uint64_t entityIndex);
    static void SetBossFightAirWallActive(bool bActive);
    static void OnBossDead() { SetBossFightAirWallActive(false); }
    /// Move the boss and the player to their starting positions for the fight.
    static void SetBossInitPos(GameEntity& scene, GameEntity& boss);
    static void SetPlayerInitPosAndDir(GameEntity& scene, GameEntity& player);

    void InternalDestroy() override;

private:
    void _loadCurrentBossModel(const TimeLineSceneHelper& helper, const BossCutSceneConfig& config);
    void _unloadCurrentBossModel();
    void _updateTimelineBinding(const TimeLineSceneHelper& helper, const BossCutSceneConfig& config) const;
    /// Shows the boss's name, its description and its number in the cutscene.
    void ShowTitle(const TimeLineSceneHelper& helper, const BossCutSceneConfig& config) const;
    /// After `delayTime` seconds, pauses the battle, plays the cutscene, and then resumes the battle.
    Routine _playTimeline(float delayTime);
    void PrepareScene();
    /// Hides the boss if its entity exists. Returns false if it doesn't.
    bool FindAndHideBoss();
    void ResumeBattle();
    void BeginFight();
    void StopEntrance();
    void ShowWindows();

    std::vector<BossCutSceneConfig> m_kBossCutSceneConfigList;
    int32_t m_kLevelBossCount = 0, m_kCurrentBossIndex = 0;
    /// Index of the boss's entity, for which the cutscene waits. 0 if it doesn't wait for a boss.
    uint64_t m_kBossEntityIndex = 0;
    EntityRef m_kBossEntity;
    /// Bosses that are hidden until the cutscene ends. There may be several, because one cutscene can replace another.
    std::vector<EntityRef> mHiddenBosses;
    Ref<PlayableDirector> m_kBossCurrentCutScene;
    PooledObject m_kCurrentBossActorGO;
    RoutineHandle m_kBossShowCo;
    /// The UI camera while the cutscene keeps it disabled, otherwise null.
    Ref<Camera> m_kUICamera;
};

}  // namespace Quillory
