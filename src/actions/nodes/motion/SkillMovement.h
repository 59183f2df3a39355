#pragma once

#include <memory>

#include "actions/runner/ActionV2Context.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

/// The action's first target; none when the action names none, or it is gone.
GameEntity* FirstTargetOf(const ActionV2Context& context);

/// What the nodes that move an actor share. What he lacks is passed over.
namespace SkillMovement {

/// Velocities are kept to the millimetre, so what is taken back may exceed by this much what is there.
inline constexpr float kSpeedGrain = 0.005f;

/// Adds the speed to each axis of the actor's skill velocity, at once.
void AddSpeed(const GameEntity& actor, float speed);

/// What a node has made the actor faster by, to take back.
class LentSpeed {
public:
    /// Makes the actor faster: at once, or for the simulated player with his next move, which carries the speed.
    void Add(const GameEntity& actor, float speed);
    /// The speed to take back, without what no move has carried: the node ended before, or another skill took over.
    float Arrived() const { return mArrived + (!mIsLastSent || *mIsLastSent ? mLast : 0); }

private:
    float mArrived = 0, mLast = 0;
    /// Whether a move has carried the last speed; none for one that was added at once.
    std::shared_ptr<const bool> mIsLastSent;
};

/// Ends the simulated player's skill movement.
void GiveBack(GameEntity& actor, const ActionV2Context* context);
/// Leaves the movement hint, if the action is a skill.
void Hint(const GameEntity& actor, const ActionV2Context& context, PbProtocol::EActionNodeType kind, float value);

/// Lets his body move the bot in place of his agent. False for one without an agent.
bool SuspendAI(const GameEntity& bot);
/// Lets the agent go on from the nearest point of the mesh within the range, in metres.
void ResumeAI(const GameEntity& bot, float range);

void QueueAction(const GameEntity& actor, int32_t actionId);

/// An explosion. Its radii are in metres from the centre.
struct Blast {
    Vector3 centre;
    float radius = 0;
    /// Up to the first radius the head is hit, and up to the second in full. With both 0 the power is 0.
    float innerRadius = 0, outerRadius = 0;
    float reduceRatio = 0;
    PbProtocol::EDamageType damageType{};
};

/// Hits all enemies in the blast. Only the local player's blasts are reported. A hit may end him.
void Detonate(const GameEntity& actor, const Blast& blast);

}  // namespace SkillMovement

}  // namespace Quillory
