#include "battle/pve/PVE2GamePlayUtils.h"

#include "actions/runner/ActionV2Component.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/TimeManager.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/ragdoll/PVE2SceneRagdollPoolComponent.h"
#include "battle/crowd/AIMassAgentComponent.h"
#include "battle/crowd/spawn/BoidsFormationComponent.h"
#include "battle/crowd/spawn/NormalSpawnComponent.h"
#include "battle/effects/EffectLevelManager.h"
#include "battle/match/SceneComponent.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/rounds/RoundStartComponent.h"
#include "battle/match/rounds/SceneTimeComponent.h"
#include "battle/movement/LocalControlComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "battle/pve/ActorBornEffectComponent.h"
#include "battle/pve/PVE2MonsterDataComponent.h"
#include "battle/queries/RayQueries.h"
#include "engine/navigation/Navigation.h"
#include "engine/ui/RectTransform.h"
#include "protocol/messages/Enums.h"

namespace Quillory::PVE2GamePlayUtils {

int64_t GetServerLogicTimeSinceStart(const GameEntity& scene) {
    const int64_t start = need(scene.roundStartComponent(), "round").GetStartTime();
    if (start == 0) return 0;
    const int64_t paused = need(scene.sceneTimeComponent(), "clock of the scene").TotalPauseTimeMS;
    return std::max<int64_t>(TimeManager::GetServerTime() - start - paused, 0);
}

int64_t GetServerLogicTimeSinceBossFightStart(const GameEntity& scene) {
    const int64_t start = need(scene.sceneTimeComponent(), "clock of the scene").BOSSFightPauseTimeMS;
    return std::max<int64_t>(TimeManager::GetServerTime() - start, 0);
}

void AddUIFX(SceneObject& effect, const Vector3& offset) {
    const SceneInfoComponent* scene = GetSceneInfo();
    if (!scene || !scene->SceneUIFxRoot) return;
    effect.GetTransform().SetParent(scene->SceneUIFxRoot.Get(), /*keepWorld=*/false);
    effect.GetTransform().SetLocalPose(offset, {}, Vector3::One());
    auto* rect = effect.GetComponentInChildren<RectTransform>();
    if (!rect) return;
    rect->SetAnchors({0, 0}, {1, 1});
    rect->SetPivot({0.5f, 0.5f});
    rect->SetOffsets({}, {});
}

void PlayDeadEffect(GameEntity& entity) {
    const std::string& path = PVE2GamePlayConstant::Get().MonsterDeathBatchEffectPath;
    auto* effects = EffectLevelManager::sharedInstance();
    if (path.empty() || !effects || !entity.transformComponent()) return;
    effects->AddEffect(path, &entity, entity.transformComponent()->GetPosition());
}

GameEntity* PlayerFor(const GameEntity& actor) {
    const SceneInfoComponent* room = GetSceneInfo();
    GameEntity* player = LocalPlayer();
    const bool ready = room && room->gameModeId == PbProtocol::EGameModeType_PVE && actor.renderTransformComponent() &&
                       player && player->transformComponent();
    return ready ? player : nullptr;
}

Vector3 _checkGroundPos(const Vector3& position) {
    const Vector3 above = position + Vector3::Up() * PVE2GamePlayConstant::Get().MonsterBornHeightSearchOffset;
    Vector3 ground;
    return CheckVerticalCollision(above, -30, ground) == HitSurface::Ground && ground != Vector3() ? ground : position;
}

Vector3 GetPunchBackPos(const GameEntity& monster, const Vector3& direction, float distance) {
    if (!monster.transformComponent()) return {};
    const Vector3 position = monster.transformComponent()->GetPosition();
    const NavLocation onMesh = Navigation::SamplePosition(position + direction * distance, 1);
    return _checkGroundPos(onMesh ? onMesh.position : position);
}

void OnDeadCleanActionAndAI(GameEntity& entity) {
    if (auto* actions = entity.actionV2Component()) actions->RemoveAllAction(PbProtocol::EInterruptType_Force);
    if (auto* agent = entity.aiMassAgentComponent()) agent->Halt();
    if (auto* control = entity.localControlComponent()) control->Moveable = control->Controllable = false;
    if (auto* velocity = entity.velocityComponent()) velocity->SetBase_velocity({});
}

void SetBossFightState(GameEntity& scene) {
    if (auto* waves = scene.monsterDataComponent()) {
        waves->ClearCreationQueue();
        waves->DestroyMonster();
        waves->PauseMonsterSpawn();
    }
    if (auto* formations = scene.boidsFormationComponent()) formations->CleanUpGroup();
    if (auto* groups = scene.normalSpawnComponent()) groups->ClearGroup();
    if (auto* ragdolls = scene.sceneRagdollPoolComponent()) ragdolls->ForceClearPool();
}

void ResotreBossFightState(GameEntity& scene) {
    if (auto* waves = scene.monsterDataComponent()) waves->RestoreMonsterSpawn();
    ActorBornEffectComponent::OnBossDead();
    if (auto* cameras = scene.sceneComponent()) cameras->cameraTarget = nullptr;
}

}  // namespace Quillory::PVE2GamePlayUtils
