#pragma once

#include <memory>

#include "actions/runner/ActionV2Context.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

/// Returns the action's first target. Null if there is none, or it was destroyed.
GameEntity* FirstTargetOf(const ActionV2Context& context);

/// Helper functions for nodes that move an actor. They can be called for actors that lack the necessary components.
namespace SkillMovement {

/// Tolerance when comparing speeds, because velocities are rounded to 0.001.
inline constexpr float kSpeedTolerance = 0.005f;

/// Speed that a node adds to an actor, and must remove again when it ends.
class AddedSpeed {
public:
    /// Makes the actor faster. In the new sync mode, the local player's speed changes with the next move that is sent
    /// to the server. In all other cases, the speed changes immediately.
    void Add(const GameEntity& actor, float speed);
    /// Returns the speed that must be removed when the node ends: the sum of the added speeds that have taken effect.
    float SpeedToRemove() const {
        const bool isLastInEffect = !mIsLastSent || *mIsLastSent;
        return mEarlierSpeed + (isLastInEffect ? mLastSpeed : 0);
    }

private:
    /// The last speed that was added. It may not have taken effect yet.
    float mLastSpeed = 0;
    /// Sum of all earlier speeds that have taken effect.
    float mEarlierSpeed = 0;
    /// Whether the move that adds `mLastSpeed` has been sent to the server. Null if the speed was added immediately.
    std::shared_ptr<const bool> mIsLastSent;
};

/// Ends the local player's skill movement. Does nothing in the old sync mode.
void EndSkillMovement(GameEntity& actor, const ActionV2Context* context);
/// Calls `ActionMessages::StoreMovementHint` if the action is a skill.
void StoreSkillHint(const GameEntity& actor, const ActionV2Context& context, PbProtocol::EActionNodeType type,
                    float value);

/// Disables the bot's AI, and lets the rigidbody move the bot instead of the navigation agent. Returns false if the bot
/// has no agent.
bool SuspendAI(const GameEntity& bot);
/// Enables the bot's AI again. The agent continues from the nearest point of the navigation mesh. If this is more than
/// `maxDistanceToMesh` metres away, the agent continues from the bot's own position.
void ResumeAI(const GameEntity& bot, float maxDistanceToMesh);

void QueueAction(const GameEntity& actor, int32_t actionId);

/// An explosion that hits all enemies within `radius` metres. If both of the other radii are 0, all hits cause full
/// damage.
struct Blast {
    Vector3 centre;
    float radius = 0;
    /// Hits within this distance count as head hits.
    float headHitRadius = 0;
    /// Hits within this distance cause full damage.
    float fullDamageRadius = 0;
    /// Factor for the damage of all other hits.
    float damageRatioBeyond = 0;
    PbProtocol::EDamageType damageType{};
};

/// Hits all enemies within the blast. Does nothing unless the actor is the local player. A hit may destroy the actor.
void Detonate(const GameEntity& actor, const Blast& blast);

}  // namespace SkillMovement

}  // namespace Quillory
