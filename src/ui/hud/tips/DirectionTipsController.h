#pragma once

#include "ecs/world/GameEntity.h"
#include "ui/hud/common/HudPiece.h"
#include "ui/hud/common/UIController.h"
#include "ui/hud/views/IngameBaseView.h"

namespace Quillory {

class Camera;
class SceneComponent;
class TransformComponent;

/// On the template of a mode's pointer.
class DirectionTips final : public Component {
public:
    /// The row of the actor that it follows in the cowboy modes.
    int32_t TipsID = 0;
    /// Points up at rest; its icon stays upright.
    Ref<Transform> directionObject;
    Ref<Image> directionIcon;
    /// The icons of a free ball, and of one that the own team or the enemy holds.
    Ref<Transform> FootballTip1, FootballTip2, FootballTip3;

    FIELDS(DirectionTips, TipsID, directionObject, directionIcon, FootballTip1, FootballTip2, FootballTip3)

    /// Turns the pointer to that place, or hides it while the place is on the screen.
    void UpdateTipsDirection(const Vector3& position);
    /// The same for any pointer.
    static void Turn(Transform& pointer, Image* icon, const Vector3& position);

private:
    /// For what is ahead of the player.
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
    void Tick() override;
    void InitData();
    void GetFootBallData();

    /// These give where the objective is, if it is to be shown.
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
