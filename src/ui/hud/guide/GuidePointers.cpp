#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/movement/TransformComponent.h"
#include "engine/application/Screen.h"
#include "engine/math/Numbers.h"
#include "engine/render/Camera.h"
#include "engine/scene/ComponentClass.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

namespace {

/// Base class for hints that guide the player to a scene object.
class GuidePointer : public Component {
protected:
    /// Updates the hint, so that it guides the player to the object with this name. Called every frame. Does nothing
    /// while the object or the player is missing.
    void UpdateHint(const std::string& targetName) {
        if (!targetObject) targetObject = SceneObject::Find(targetName);
        const GameEntity* player = LocalPlayer();
        const Transform* root =
            player && player->transformComponent() ? player->transformComponent()->GetRoot() : nullptr;
        const Camera* camera = MainCamera() ? MainCamera() : Camera::Main();
        if (root && targetObject && camera) PointAt(targetObject->GetTransform().Position(), *root, *camera);
    }

    /// Updates the hint for a target at this position. `player` is the root of the local player's actor.
    virtual void PointAt(const Vector3& target, const Transform& player, const Camera& camera) = 0;

    /// Returns whether a viewport position is on the screen. Doesn't check whether the point is behind the camera.
    static bool IsInView(const Vector3& viewport) {
        return viewport.x >= 0 && viewport.x <= 1 && viewport.y >= 0 && viewport.y <= 1;
    }

private:
    Ref<SceneObject> targetObject;
};

}  // namespace

/// Shows an arrow pointing left or right while a target is on the screen but the player isn't facing it.
class IngameGuideDirectionSwith final : public GuidePointer {
public:
    FIELDS(IngameGuideDirectionSwith, TargetName, left, right, Angle)

private:
    void Update() override { UpdateHint(TargetName); }

    /// Shows one of the arrows if the target is on the screen, but the player isn't facing it. There is no arrow for
    /// targets off the screen; other hints, such as `IngameGuideTargetPoint`, point to those.
    void PointAt(const Vector3& target, const Transform& player, const Camera& camera) override {
        Vector3 toTarget = target - player.Position();
        toTarget.y = 0;
        const Vector3 forward = player.Forward();
        const bool isTargetOnScreen = IsInView(camera.WorldToViewportPoint(target)) && Dot(forward, toTarget) >= 0;
        const float maxFacingAngle = Angle;
        const bool needsArrow = isTargetOnScreen && Quillory::Angle(forward, toTarget) > maxFacingAngle;

        const bool isTargetOnRight = Cross(forward, toTarget).y > 0;
        HudUtil::Show(left, needsArrow && !isTargetOnRight);
        HudUtil::Show(right, needsArrow && isTargetOnRight);
    }

    std::string TargetName;
    Ref<SceneObject> left, right;
    /// Maximum angle, in degrees, at which the player counts as facing the target.
    float Angle = 10;
};
REGISTER_COMPONENT(IngameGuideDirectionSwith)

/// An arrow that points to a target until the player is facing it.
class IngameGuideTargetPoint final : public GuidePointer {
public:
    FIELDS(IngameGuideTargetPoint, root, arrow, targetName)

private:
    /// The player is facing the target if the cosine of the angle to the target is at least this value.
    static constexpr float kMinFacingCosine = 0.9f;

    void Update() override { UpdateHint(targetName); }

    /// Points the arrow at the target, or hides the arrow if the player is facing the target.
    void PointAt(const Vector3& target, const Transform& player, const Camera& camera) override {
        if (!root || !arrow) return;
        Vector3 viewport = camera.WorldToViewportPoint(target);
        // The cosine of the angle between the player's view and the target.
        const float DotVal = Dot(player.Forward(), (target - camera.GetTransform().Position()).Normalized());
        const bool isFacingTarget = IsInView(viewport) && DotVal >= kMinFacingCosine;
        if (isFacingTarget) return HudUtil::MoveOffScreen(root.Get());
        // Do this before calculating the angle: the arrow points from `root` to the target.
        HudUtil::MoveToOrigin(root.Get());

        // Points behind the camera are projected upside down and mirrored; undo this.
        if (viewport.z < 0) viewport = {1 - viewport.x, 1 - viewport.y, 0};
        const Vector3 direction = camera.ViewportToScreenPoint(viewport) - root->Position();
        arrow->SetLocalEulerAngles({0, 0, std::atan2(direction.y, direction.x) * 180 / kPi});
    }

    /// The arrow points from here to the target. Must be on an overlay canvas, where world positions are screen pixels.
    Ref<Transform> root;
    /// The arrow. Its image must point along the x axis.
    Ref<Transform> arrow;
    std::string targetName;
};
REGISTER_COMPONENT(IngameGuideTargetPoint)

}  // namespace Quillory
