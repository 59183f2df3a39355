#pragma once

#include <optional>
#include <vector>

#include "assets/pools/Loan.h"
#include "battle/pve/BossCutSceneConfig.h"
#include "ecs/world/GameEntity.h"
#include "engine/scene/Routine.h"

namespace Quillory {

class Camera;
class PlayableDirector;
class TimeLineSceneHelper;

/// Stages the entrances of the level's bosses; on the scene entity of the monster mode. What it needs of the scene
/// stands in a `TimeLineSceneHelper`.
class ActorBornEffectComponent final : public IComponent {
public:
    /// Reads the level's entrances. A boss whose text is broken gets none.
    void InitLevelCutsceneConfig(int32_t pveId);
    /// Sets when the level's boss at this place comes, in seconds of the logic clock.
    void SetBossBornLogicTime(int32_t place, int32_t seconds);
    /// When the boss comes, in seconds of the logic clock; 0 for an unknown one.
    int32_t GetBossBornLogicTime(int32_t bossActorId) const;
    int32_t GetBossCount() const { return m_kLevelBossCount; }
    int32_t GetCurrentBossIndex() const { return m_kCurrentBossIndex; }
    /// Sets the present boss. One that the level does not have is ignored.
    void SetBossIndex(int32_t curBossIndex);

    /// After the scene's delay, which a pause holds, the battle pauses until the timeline has ended and the boss of
    /// that index has come.
    void InitBossCutscene(uint64_t entityIndex, int32_t bossIndex);
    /// Brings back the walls and the camera of a fight that runs, after a reconnection.
    static void RestoreBossCutscene(uint64_t entityIndex);
    static void SetBossFightAirWallActive(bool bActive);
    static void OnBossDead() { SetBossFightAirWallActive(false); }
    /// These two put the boss and the player to their places of the fight.
    static void SetBossInitPos(GameEntity& scene, GameEntity& boss);
    static void SetPlayerInitPosAndDir(GameEntity& scene, GameEntity& player);

    void InternalDestroy() override;

private:
    void _loadCurrentBossModel(const TimeLineSceneHelper& helper, const BossCutSceneConfig& config);
    void _unloadCurrentBossModel();
    void _updateTimelineBinding(const TimeLineSceneHelper& helper, const BossCutSceneConfig& config) const;
    Routine _playTimeline(float delayTime);
    void ClearTheStage();
    /// Hides the boss, if he is there now, and says whether he is.
    bool FindAndHideBoss();
    void ResumeBattle();
    void BeginFight();
    void StopEntrance();
    void ShowWindows();

    std::vector<BossCutSceneConfig> m_kBossCutSceneConfigList;
    int32_t m_kLevelBossCount = 0, m_kCurrentBossIndex = 0;
    /// The index of the boss's entity; 0 for an entrance that waits for nobody.
    uint64_t m_kBossEntityIndex = 0;
    EntityRef m_kBossEntity;
    /// The bosses that are hidden until the stage is left: an entrance may take it over from another.
    std::vector<EntityRef> mHiddenBosses;
    Ref<PlayableDirector> m_kBossCurrentCutScene;
    LentObject m_kCurrentBossActorGO;
    RoutineHandle m_kBossShowCo;
    /// The camera of the windows, while the entrance has it switched off.
    Ref<Camera> m_kUICamera;
};

}  // namespace Quillory
