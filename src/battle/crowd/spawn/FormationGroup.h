#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "battle/crowd/spawn/Formations.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

class SceneGfxControlComponent;

/// Marks a monster that is moved by its formation and has no path of its own.
class FormationUnitComponent final : public TagComponent {};

/// Monsters that appear in formation in front of the camera, and march towards the player. The formation breaks up
/// close to the player, or when something blocks it.
class FormationGroup {
public:
    /// Indices of the monsters that are still being created.
    std::vector<uint64_t> unitsEntityIndex;
    /// Shape of the formation. If null, all monsters appear at the same position.
    std::unique_ptr<IFormation> formation;
    /// Position at which the formation appears, relative to the player: an angle from the camera's direction in
    /// degrees, and a distance in metres.
    float ForwardAngleDegreee = 0, ForwardDistance = 0;
    /// Maximum random deviation of each monster from its position, in metres.
    float FormationNoise = 0.5f;
    float FormationDismissDistance = 5;

    /// Called in each fixed step. Shows the monsters once they exist, and then moves the formation towards the player.
    void Step(const Vector3& playerPos, const Vector3& cameraForward, SceneGfxControlComponent* spawnEffects);
    bool IsGroupActive() const;
    void OnEntityDestroy(const GameEntity& entity);

private:
    void GatherUnits();
    void InitFormation(const Vector3& playerPos, const Vector3& cameraForward, SceneGfxControlComponent* spawnEffects);
    void SetEntityShow();
    void ApplyCurrentUnitFormation(const Vector3& playerPos);
    /// Breaks up the formation if it is close to the player or blocked. From then on, each monster finds its own way.
    void _checkFormationUnitDismiss(const Vector3& playerPos);
    std::optional<Vector3> getGroupCenterPos() const;
    void UpdateIdleTime();
    /// Returns a member's position on the ground if the formation is at `centre` with the yaw `facing`.
    Vector3 PositionOfMember(size_t member, const Vector3& centre, float facing, const Vector3& playerPos) const;

    std::vector<EntityRef> units;
    /// Positions of the members, relative to the centre of the formation.
    std::vector<Vector3> mShape;
    UnitsFormationPositions formationPositions;
    bool PendingInit = true, PendingPosInit = false;
    double entityShowTime = 0;
    /// Position of the formation's centre when it last moved.
    Vector3 mLastCentre;
    /// Seconds since the formation last moved.
    float mIdleTime = 0;
};

}  // namespace Quillory
