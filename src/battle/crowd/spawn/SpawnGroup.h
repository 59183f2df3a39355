#pragma once

#include <optional>
#include <vector>

#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"

namespace Quillory {

class SceneGfxControlComponent;

/// An area ahead of the camera in which monsters appear. Metres from the player, and degrees.
struct SpawnPointData {
    float ForwardDistanceStart = 0, ForwardDistanceEnd = 0;
    float ForwardAngleDegree = 0;
    float RandomRadius = 1;
    int32_t RandomWeight = 0;
};

/// Monsters that appear at the same moment, each at a place of its own.
class SpawnGroup {
public:
    std::vector<uint64_t> unitsEntityIndex;

    void AddSpawnPointData(const SpawnPointData& point);
    /// Draws the monster's place, or else takes one of the scene's birth areas.
    void Init(GameEntity* entity, const Vector3& playerPos, const Vector3& cameraForward,
              SceneGfxControlComponent* births);
    void SetEntityShowTime();
    /// The game time at which the group appears, in seconds.
    double GetEntityShowTime() const { return entityShowTime; }
    void SetEntityShow(const Vector3& playerPos);

private:
    SpawnPointData& _getRandomSpawnConfig();
    Vector3 _genRandomPoint(const Vector3& playerPos, const Vector3& cameraForward);
    static std::optional<Vector3> PointOfBirthArea();

    std::vector<SpawnPointData> spawnPointDataList;
    int64_t totalWeight = 0;
    double entityShowTime = 0;
    std::vector<std::pair<EntityRef, Vector3>> mPlaced;
};

/// Brings a parked monster, logic and model, to its place. False for one that lacks either, or a facing.
bool ShowMonsterAt(GameEntity& monster, const Vector3& position);

}  // namespace Quillory
