#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class AIBoidsAgent;
class AIBoidsPath;

/// On an actor that moves with a flock.
class AIBoidsAgentComponent final : public IComponent {
public:
    Ref<AIBoidsAgent> boidsAgent;
    Ref<AIBoidsPath> agentPath;
    /// For an actor with a mind: his row, and his entity in the world of the bots, which goes with him.
    const PbProtocol::AIInfosData* aIInfosData = nullptr;
    uint64_t aiIndex = 0;
    bool isDisableAILogic = false;

    /// Finds agent and path on the logic model.
    void InitAgentComponent(GameEntity& entity);
    /// Where the agent goes, in x and z.
    Vector2 Destination() const;

    void InternalDestroy() override;
};

}  // namespace Quillory
