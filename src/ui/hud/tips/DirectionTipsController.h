#pragma once

#include "ecs/world/GameEntity.h"
#include "ui/hud/common/PooledUIObject.h"
#include "ui/hud/common/UIController.h"
#include "ui/hud/views/IngameBaseView.h"

namespace Quillory {

class Camera;
class SceneComponent;
class TransformComponent;

/// An arrow that points to the mode's objective.
class DirectionTips final : public Component {
public:
    /// For modes in which players fight for a hat: ID of the hat's row in the table ActorInfos. The arrow points to the
    /// hat.
    int32_t TipsID = 0;
    /// The part of the arrow that rotates. Without rotation, it must point up.
    Ref<Transform> directionObject;
    /// Icon on the rotating part. The icon stays upright.
    Ref<Image> directionIcon;
    /// Football icons: the first is for a free ball, the second for a ball held by the player's team, the third for a
    /// ball held by the enemy.
    Ref<Transform> FootballTip1, FootballTip2, FootballTip3;

    FIELDS(DirectionTips, TipsID, directionObject, directionIcon, FootballTip1, FootballTip2, FootballTip3)

    /// Points the arrow at a position. Hides the arrow if the position is on the screen.
    void UpdateTipsDirection(const Vector3& position);
    /// Points `pointer` at a position, and keeps `icon` upright. Hides `pointer` if the position is on the screen.
    static void PointAt(Transform& pointer, Image* icon, const Vector3& position);

private:
    /// Returns the arrow's angle in degrees for a position in front of the player.
    static float GetAngle(const Camera& camera, const TransformComponent& player, const Vector3& position);
};

/// While the mode's objective is off the screen, shows an arrow that points to it.
class DirectionTipsController final : public UIController<IngameBaseView> {
public:
    void OnDestroy() override;

private:
    /// How long the arrow points to the place where the first items drop, in seconds.
    static constexpr double kDropSeconds = 10.5;

    void SetUp() override;
    void PlaceMarkers() override;
    void InitData();
    void GetFootBallData();

    /// Returns the objective's position; empty if the arrow should be hidden.
    std::optional<Vector3> Precondition() const;
    // Implementations of `Precondition` for the individual modes.
    std::optional<Vector3> DropEntityCondition(const SceneComponent& scene) const;
    std::optional<Vector3> PVECondition(const SceneComponent& scene) const;
    std::optional<Vector3> FootBallCondition() const;
    std::optional<Vector3> CowBattleCondition() const;

    double OpenTime = 0;
    PooledUIObject tipsObject;
    Ref<DirectionTips> directionTips;
    EntityRef footBallEntity;
};

}  // namespace Quillory
