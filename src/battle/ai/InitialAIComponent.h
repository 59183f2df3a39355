#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/base/NotBuiltYet.h"

namespace Quillory {

/// Decides who drives an actor: this client, or the network.
class InitialAIComponent final : public IComponent {
public:
    void SetData(int64_t /*controlId*/, bool /*bRemotePlayer*/, bool /*bControllerIsAI*/) {
        NotBuiltYet("InitialAIComponent::SetData");
    }
};

}  // namespace Quillory
