#pragma once

#include "ecs/world/GameEntity.h"
#include "ui/hud/common/HudPiece.h"
#include "ui/hud/common/UIController.h"
#include "ui/hud/views/IngameBaseView.h"

namespace Quillory {

class Camera;
class SceneComponent;
class TransformComponent;

/// The arrow that points to the mode's objective, on its template.
class DirectionTips final : public Component {
public:
    /// In the cowboy modes, the row of the actor that the arrow follows.
    int32_t TipsID = 0;
    /// The part that turns. It points up at rest; its icon stays upright.
    Ref<Transform> directionObject;
    Ref<Image> directionIcon;
    /// The icons of a free ball, and of one that the own team or the enemy holds.
    Ref<Transform> FootballTip1, FootballTip2, FootballTip3;

    FIELDS(DirectionTips, TipsID, directionObject, directionIcon, FootballTip1, FootballTip2, FootballTip3)

    /// Turns the arrow to a place, or hides it while the place is on the screen.
    void UpdateTipsDirection(const Vector3& position);
    /// Turns any arrow as `UpdateTipsDirection` does.
    static void Turn(Transform& pointer, Image* icon, const Vector3& position);

private:
    /// The angle of the arrow in degrees, for a place ahead of the player.
    static float GetAngle(const Camera& camera, const TransformComponent& player, const Vector3& position);
};

/// The pointer to the mode's objective, while that is off the screen.
class DirectionTipsController final : public UIController<IngameBaseView> {
public:
    void OnDestroy() override;

private:
    /// Seconds for which the place of the first drops is shown.
    static constexpr double kDropSeconds = 10.5;

    void SetUp() override;
    void PlaceMarks() override;
    void InitData();
    void GetFootBallData();

    /// Where the objective is, if it is to be shown; the others do the same for one mode each.
    std::optional<Vector3> Precondition() const;
    std::optional<Vector3> DropEntityCondition(const SceneComponent& scene) const;
    std::optional<Vector3> PVECondition(const SceneComponent& scene) const;
    std::optional<Vector3> FootBallCondition() const;
    std::optional<Vector3> CowBattleCondition() const;

    double OpenTime = 0;
    HudPiece tipsObject;
    Ref<DirectionTips> directionTips;
    EntityRef footBallEntity;
};

}  // namespace Quillory
