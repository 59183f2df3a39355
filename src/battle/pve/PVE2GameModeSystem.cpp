#include "battle/crowd/spawn/BoidsFormationComponent.h"
#include "battle/crowd/spawn/NormalSpawnComponent.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/pve/PVE2GamePlayUtils.h"
#include "battle/pve/PVE2MonsterDataComponent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

/// Runs the waves of the monster mode from the start of the round.
class PVE2GameModeSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    PVE2GameModeSystem() : CommonSystem(Matcher::AllOf<PVE2MonsterDataComponent, SceneInfoComponent>()) {}

    void FixedExecute() override {
        // Only the scene entity has these components, so there is at most one.
        for (const GameEntity& scene : GetEntities()) {
            const SceneInfoComponent& room = *scene.sceneInfo();
            if (room.gameModeId != PbProtocol::EGameModeType_PVE ||
                room.GetSceneStatus() != PbProtocol::ESceneStatus_Battle)
                return;
            // 0 until the round starts.
            const int64_t logicTime = PVE2GamePlayUtils::GetServerLogicTimeSinceStart(scene);
            if (logicTime > 0) RunWaves(scene, logicTime);
        }
    }

private:
    /// Creates the monsters that are due. `logicTime` is in milliseconds since the start of the round.
    static void RunWaves(const GameEntity& scene, int64_t logicTime) {
        PVE2MonsterDataComponent& waves = *scene.monsterDataComponent();
        // Moves the camera further away when the first wave with a warning starts.
        waves.CheckCameraEvo(logicTime);

        // `CheckMonsterSpawn` fills the queue with new monsters. Each of the two components then forms groups from
        // those that it is responsible for.
        if (waves.CheckMonsterSpawn(logicTime)) {
            scene.normalSpawnComponent()->CreateGroupFromQueue(waves.GetCreationQueue());
            scene.boidsFormationComponent()->CreateGroupFromQueue(waves.GetCreationQueue());
        }
        // Creates the queued monsters that belong to a group, only a few in each step.
        waves.CheckCreateActor();
    }
};

REGISTER_SYSTEM(PVE2GameModeSystem)

}  // namespace Quillory
