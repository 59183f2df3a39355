#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class AIBoidsAgent;
class AIBoidsPath;

/// Attached to an actor that moves as part of a flock.
class AIBoidsAgentComponent final : public IComponent {
public:
    Ref<AIBoidsAgent> boidsAgent;
    Ref<AIBoidsPath> agentPath;
    /// The actor's row in the table AIInfos. Null if the actor has no `AIEntity`.
    const PbProtocol::AIInfosData* aIInfosData = nullptr;
    /// Index of the actor's `AIEntity`. Destroying this component also destroys that entity.
    uint64_t aiIndex = 0;
    bool isDisableAILogic = false;

    /// Sets `boidsAgent` and `agentPath` to the components on the invisible model that the entity's
    /// `TransformComponent` controls.
    void InitAgentComponent(GameEntity& entity);
    /// Returns the x and z coordinates of the agent's destination, in world space.
    Vector2 Destination() const;

    void InternalDestroy() override;
};

}  // namespace Quillory
