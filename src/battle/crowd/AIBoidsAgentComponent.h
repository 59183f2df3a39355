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
    /// The actor's row in AIInfos. Null if the actor has no entity in the AI world.
    const PbProtocol::AIInfosData* aIInfosData = nullptr;
    /// Index of the actor's entity in the AI world, which is destroyed with this component.
    uint64_t aiIndex = 0;
    bool isDisableAILogic = false;

    /// Looks up `boidsAgent` and `agentPath` on the entity's logic model.
    void InitAgentComponent(GameEntity& entity);
    /// Returns the agent's destination as world x and z.
    Vector2 Destination() const;

    void InternalDestroy() override;
};

}  // namespace Quillory
