/*
 * Tells whether a bot may walk, and writes its heading to the components that describe its
 * movement.
 */
#include "battle/ai/nodes/Walking.h"

#include "battle/ActorFacts.h"
#include "battle/game/TimeManager.h"
#include "battle/movement/LocalControlComponent.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/VelocityComponent.h"

namespace Quillory {

bool MayWalk(const GameEntity& bot) {
    // An actor without this component counts as unable to walk.
    return bot.localControlComponent() && bot.localControlComponent()->Moveable;
}

void HeadFor(const GameEntity& bot, const Vector3& point) {
    auto* velocity = bot.velocityComponent();
    if (!velocity || !bot.isAI()) return;
    // Dropping the height before normalizing keeps the length at 1 on slopes: a way of (3, 2, 4)
    // gives (0.6, 0, 0.8).
    const Vector3 way = point - PositionOf(bot), direction = Vector3{way.x, 0, way.z}.Normalized();
    velocity->SetBase_velocity(direction);
    // `Velocity()` is read after the new base velocity has been set. `moveDir` is the way covered
    // in one logic frame, not a speed.
    if (auto* body = bot.rigibodyComponent())
        body->moveDir = direction == Vector3() ? Vector3() : velocity->Velocity() * TimeManager::LogicFrameDeltaTime();
}

}  // namespace Quillory
