#pragma once

#include <memory>

#include "actions/runner/ActionV2Context.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

/// None when the action names none, or it is gone.
GameEntity* FirstTargetOf(const ActionV2Context& context);

/// What the nodes that move an actor share. What he lacks is passed over.
namespace SkillMovement {

/// Velocities are kept to the millimetre, so what is taken back may exceed by this much what is there.
inline constexpr float kSpeedGrain = 0.005f;

/// Adds to each axis of his skill velocity, at once.
void AddSpeed(const GameEntity& actor, float speed);

/// What a node has made the actor faster by, to take back.
class LentSpeed {
public:
    /// The same as `AddSpeed` for anybody but the simulated player, whose next move carries it.
    void Add(const GameEntity& actor, float speed);
    /// Without what no move has carried, since the node ended before or another skill's speed took its place.
    float Arrived() const { return mArrived + (!mIsLastSent || *mIsLastSent ? mLast : 0); }

private:
    float mArrived = 0, mLast = 0;
    /// None for one that was added at once.
    std::shared_ptr<const bool> mIsLastSent;
};

/// Ends the simulated player's skill movement.
void GiveBack(GameEntity& actor, const ActionV2Context* context);
/// Leaves the movement hint, if the action is a skill.
void Hint(const GameEntity& actor, const ActionV2Context& context, PbProtocol::EActionNodeType kind, float value);

/// His body moves the bot in place of his agent. False for one without an agent.
bool SuspendAI(const GameEntity& bot);
/// The agent goes on from the nearest point of the mesh within the range.
void ResumeAI(const GameEntity& bot, float range);

void QueueAction(const GameEntity& actor, int32_t actionId);

/// Lengths are from the centre.
struct Blast {
    Vector3 centre;
    float radius = 0;
    /// Up to the first the head is hit, and up to the second in full. With both 0 the power is 0.
    float innerRadius = 0, outerRadius = 0;
    float reduceRatio = 0;
    PbProtocol::EDamageType damageType{};
};

/// Only the local player's blasts are reported. A hit may end him.
void Detonate(const GameEntity& actor, const Blast& blast);

}  // namespace SkillMovement

}  // namespace Quillory
