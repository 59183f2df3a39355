#include "battle/pve/PVE2GamePlayUtils.h"

#include "battle/GameCoreUtil.h"
#include "battle/game/TimeManager.h"
#include "battle/match/SceneInfoComponent.h"
#include "engine/ui/RectTransform.h"
#include "battle/match/RoundStartComponent.h"
#include "battle/match/SceneTimeComponent.h"
#include "engine/base/NotBuiltYet.h"
#include "battle/movement/TransformComponent.h"
#include "battle/pve/PVE2GamePlayConstant.h"
#include "render/effects/EffectLevelManager.h"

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
    const SceneInfoComponent* scene = GameCoreUtil::GetSceneInfo();
    if (!scene || !scene->SceneUIFxRoot) return;
    effect.GetTransform().SetParent(scene->SceneUIFxRoot.Get(), false);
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
    effects->AddEffect(path, &entity, entity.transformComponent()->GetPosition(), true, -1, false, 1, true);
}

void CreateMonsterDropItemItemDirect(GameEntity&, GameEntity*, const Vector3&, float, float, float, float, float) {
    NotBuiltYet("PVE2GamePlayUtils::CreateMonsterDropItemItemDirect");
}

void SetBossFightState(GameEntity&) {
    NotBuiltYet("PVE2GamePlayUtils::SetBossFightState");
}

void ResotreBossFightState(GameEntity&) {
    NotBuiltYet("PVE2GamePlayUtils::ResotreBossFightState");
}

}  // namespace Quillory::PVE2GamePlayUtils
