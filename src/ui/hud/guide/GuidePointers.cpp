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
    void Point(const std::string& name) {
        if (!targetObject) targetObject = SceneObject::Find(name);
        const GameEntity* player = LocalPlayer();
        const Transform* root =
            player && player->transformComponent() ? player->transformComponent()->GetRoot() : nullptr;
        const Camera* camera = MainCamera() ? MainCamera() : Camera::Main();
        if (root && targetObject && camera) Point(*camera, *root, targetObject->GetTransform().Position());
    }

    virtual void Point(const Camera& camera, const Transform& player, const Vector3& target) = 0;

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
    void Update() override { GuidePointer::Point(TargetName); }

    void Point(const Camera& camera, const Transform& player, const Vector3& target) override {
        Vector3 dir = target - player.Position();
        dir.y = 0;
        const Vector3 forward = player.Forward();
        const bool isVisible = IsInView(camera.WorldToViewportPoint(target)) && Dot(forward, dir) >= 0 &&
                               Quillory::Angle(forward, dir) > Angle;
        const bool isRight = Cross(forward, dir).y > 0;
        HudUtil::Show(left, isVisible && !isRight);
        HudUtil::Show(right, isVisible && isRight);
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
    static constexpr float kMinFacingDot = 0.9f;

    void Update() override { GuidePointer::Point(targetName); }

    void Point(const Camera& camera, const Transform& player, const Vector3& target) override {
        if (!root || !arrow) return;
        Vector3 viewport = camera.WorldToViewportPoint(target);
        const float DotVal = Dot(player.Forward(), (target - camera.GetTransform().Position()).Normalized());
        const bool faced = IsInView(viewport) && DotVal >= kMinFacingDot;
        HudUtil::ShowAtOrigin(root.Get(), !faced);
        if (faced) return;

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
