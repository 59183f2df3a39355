/*
 * Copies the carrier's walk parameters and facing to each football at every fixed step, then gives
 * a new ball a single height correction. The carrier is looked up afresh each time from the index
 * stored in the ball, so no link to the player is kept here.
 */
#include "battle/BattleWorld.h"
#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/match/football/FootBallComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/facing/ForwardComponent.h"
#include "battle/queries/RayQueries.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"

namespace Quillory {

/// Makes a football roll and turn with the player carrying it, and places new footballs on the ground.
class FootBallAnimatorSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    FootBallAnimatorSystem() : CommonSystem(Matcher::AllOf<FootBallComponent>()) {}

    void FixedExecute() override {
        for (GameEntity& ball : GetEntities()) {
            SetFootBallAnimator(ball);
            CheckGround(ball);
        }
    }

private:
    /// Makes the ball move like the player who carries it.
    static void SetFootBallAnimator(const GameEntity& ball) {
        const auto index = ball.footballComponent()->curPlayerIndex;
        const GameEntity* carrier = index != 0 ? FindEntity(index) : nullptr;
        // Without a carrier, the ball keeps its last parameters and angle.
        if (!carrier || !carrier->animatorComponent()) return;
        if (auto* animator = ball.animatorComponent()) {
            for (const AnimatorId axis : {AnimatorComponent::ANIMATOR_AXIS_X, AnimatorComponent::ANIMATOR_AXIS_Z}) {
                animator->SetFloat(axis, carrier->animatorComponent()->GetFloat(axis));
            }
        }
        if (ball.forwardComponent() && carrier->forwardComponent()) {
            ball.forwardComponent()->SetEulerAngle(carrier->forwardComponent()->GetEulerAngle());
        }
    }

    /// Places a new ball on the ground.
    static void CheckGround(const GameEntity& ball) {
        auto* transform = ball.transformComponent();
        bool& isNew = ball.footballComponent()->isInit;
        if (!transform || !isNew) return;
        // Cleared before the ray is evaluated, so a ball with no ground below it isn't tried
        // again. A ball without a transform stays new and is tried at the next step.
        isNew = false;
        const Vector3 position = transform->GetPosition();
        RaycastHit ground;
        // Only the height changes: a ball at height 2 above a hit point at 0.5 moves to 0.5.
        if (!IsOnGrounded(position, ground) && ground.collider)
            transform->SetPosition({position.x, ground.point.y, position.z});
    }
};

REGISTER_SYSTEM(FootBallAnimatorSystem)

}  // namespace Quillory
