#pragma once

#include <optional>
#include <span>
#include <vector>

#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"

namespace Quillory {

class SceneGfxControlComponent;

/// An area in front of the camera in which monsters appear. Distances are in metres from the player, angles in degrees.
struct SpawnPointData {
    float ForwardDistanceStart = 0, ForwardDistanceEnd = 0;
    float ForwardAngleDegree = 0;
    float RandomRadius = 1;
    int32_t RandomWeight = 0;
};

/// Monsters that appear at the same time, but at different positions.
class SpawnGroup {
public:
    std::vector<uint64_t> unitsEntityIndex;

    void AddSpawnPointData(const SpawnPointData& point);
    /// Chooses a random position near the player at which the monster `entity` will appear. If there is no ground, uses
    /// one of the spawn areas of the scene instead.
    void Init(GameEntity* entity, const Vector3& playerPos, const Vector3& cameraForward,
              SceneGfxControlComponent* spawnEffects);
    void SetEntityShowTime();
    /// Returns the game time at which the group appears, in seconds.
    double GetEntityShowTime() const { return entityShowTime; }
    void SetEntityShow(const Vector3& playerPos);

private:
    SpawnPointData& _getRandomSpawnConfig();
    /// Returns a random position in one of the areas that the wave defines relative to the player and the camera.
    Vector3 _genRandomPoint(const Vector3& playerPos, const Vector3& cameraForward);
    static std::optional<Vector3> RandomPointInSceneArea();

    std::vector<SpawnPointData> spawnPointDataList;
    int64_t totalWeight = 0;
    double entityShowTime = 0;
    std::vector<std::pair<EntityRef, Vector3>> mPlaced;
};

/// Returns whether all monsters of a group exist. `PVE2MonsterDataComponent` creates them from the last to the first,
/// so this only checks the first one. Returns false for an empty group.
bool AreAllCreated(std::span<const uint64_t> monsterIndices);
/// Makes a new monster appear: moves it and its visible model to `position`. Returns false if the monster lacks a
/// component.
bool ShowMonsterAt(GameEntity& monster, const Vector3& position);

}  // namespace Quillory
