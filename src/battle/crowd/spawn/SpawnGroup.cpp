#include "battle/crowd/spawn/SpawnGroup.h"

#include "battle/BattleWorld.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/crowd/CrowdHelpers.h"
#include "battle/crowd/Facing.h"
#include "battle/crowd/MassAgent.h"
#include "battle/match/SceneComponent.h"
#include "battle/match/SceneGfxControlComponent.h"
#include "battle/match/scenery/PVE2BornPointInfo.h"
#include "battle/movement/TransformComponent.h"
#include "core/profiling/ProfilerSample.h"
#include "engine/base/Debug.h"
#include "engine/math/Numbers.h"
#include "engine/math/Random.h"
#include "engine/navigation/Navigation.h"
#include "engine/time/Time.h"

namespace Quillory {

static NavLocation SpawnGroundNear(const Vector3& point) {
    return Navigation::SamplePosition(point, PVE2GamePlayConstant::Get().MonsterBornNavMeshSearchRadius);
}

void SpawnGroup::AddSpawnPointData(const SpawnPointData& point) {
    spawnPointDataList.push_back(point);
    totalWeight += point.RandomWeight;
}

SpawnPointData& SpawnGroup::_getRandomSpawnConfig() {
    int64_t drawn = Random::Range(0, ToInt(static_cast<double>(totalWeight)));
    for (SpawnPointData& point : spawnPointDataList) {
        if ((drawn -= point.RandomWeight) < 0) return point;
    }
    return spawnPointDataList.back();
}

Vector3 SpawnGroup::_genRandomPoint(const Vector3& playerPos, const Vector3& cameraForward) {
    SpawnPointData& area = _getRandomSpawnConfig();
    const float distance = Random::Range(area.ForwardDistanceStart, area.ForwardDistanceEnd);
    if (area.RandomRadius < 0) {
        Debug::LogError("随机半径异常！RandomRadius = {0}", area.RandomRadius);
        // Correct the value, so that the group's next monsters don't cause the same error.
        constexpr float kDefaultRadius = 3;
        area.RandomRadius = kDefaultRadius;
    }
    const Vector2 offset = Random::InsideUnitCircle() * area.RandomRadius;
    const Vector3 turned = Quaternion::Euler(0, area.ForwardAngleDegree, 0) * cameraForward;
    const Vector3 direction = Vector3{turned.x, 0, turned.z}.Normalized();
    return Crowd::OnGroundNear(playerPos, playerPos + Vector3{offset.x, 0, offset.y} + direction * distance);
}

void SpawnGroup::Init(GameEntity* entity, const Vector3& playerPos, const Vector3& cameraForward,
                      SceneGfxControlComponent* spawnEffects) {
    const ProfilerSample sample("NS.InitPos");
    constexpr int kMaxTries = 10;
    // The wave defines areas relative to the player.
    const bool hasAreas = totalWeight > 0;
    for (int i = 0; hasAreas && i < kMaxTries; ++i) {
        const NavLocation ground = SpawnGroundNear(_genRandomPoint(playerPos, cameraForward));
        if (!ground) continue;
        mPlaced.emplace_back(entity, ground.position);
        if (spawnEffects) spawnEffects->AddMonsterBornInfo(ground.position, /*isBoss=*/false);
        return;
    }
    // Use one of the areas that the scene defines. If there are none, the monster stays outside the map.
    if (const auto point = RandomPointInSceneArea()) mPlaced.emplace_back(entity, *point);
    else Debug::LogWarning("Random Point Not Found, No Born Points to fallback!!!!");
}

/// Returns a point in one of the areas that the scene defines for monsters. Empty if there are none.
std::optional<Vector3> SpawnGroup::RandomPointInSceneArea() {
    const auto* scene = GetSceneComponent<SceneComponent>();
    if (!scene || scene->PVEBornPointList.empty()) return std::nullopt;
    const auto& areas = scene->PVEBornPointList;
    const PVE2BornPointInfo* area = areas[Random::Range(0, static_cast<int32_t>(areas.size()))].Get();
    if (!area) return std::nullopt;
    const Vector3 centre = area->GetTransform().Position();
    const float distance = Random::Range(0.0f, area->Radius);
    const float angle = static_cast<float>(Random::Range(0, 360)) * kDegreesToRadians;
    const NavLocation ground = SpawnGroundNear(centre + Vector3{std::sin(angle), 0, std::cos(angle)} * distance);
    return ground ? ground.position : centre;
}

void SpawnGroup::SetEntityShowTime() {
    entityShowTime = Time::Now() + PVE2GamePlayConstant::Get().MonsterBornDelayTime;
}

void SpawnGroup::SetEntityShow(const Vector3& playerPos) {
    for (const auto& [monster, place] : std::exchange(mPlaced, {})) {
        if (!monster || !ShowMonsterAt(*monster, place)) continue;
        PVE2GamePlayUtils::Face2PositionNow(*monster, place, playerPos);
        if (MassAgent* agent = Crowd::AgentOf(*monster)) agent->SetDestination(playerPos);
    }
}

bool AreAllCreated(std::span<const uint64_t> monsterIndices) {
    return !monsterIndices.empty() && FindEntity(monsterIndices.front());
}

bool ShowMonsterAt(GameEntity& monster, const Vector3& position) {
    auto* transform = monster.transformComponent();
    auto* visual = monster.renderTransformComponent();
    if (!transform || !visual || !monster.HasComponent<ForwardComponent>()) return false;
    transform->SetPosition(position);
    visual->SetPosition(position);
    // Set a destination. Otherwise, the monster's first step would lead towards the origin.
    if (MassAgent* agent = Crowd::AgentOf(monster)) agent->SetDestination(position);
    return true;
}

}  // namespace Quillory
