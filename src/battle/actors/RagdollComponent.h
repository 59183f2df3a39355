#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/base/NotBuiltYet.h"

namespace Quillory {

class Ragdoll;

/// The limp body that a monster leaves.
class RagdollComponent final : public IComponent {
public:
    /// None while it has no ragdoll.
    Ragdoll* Controller() const {
        NotBuiltYet("RagdollComponent::Controller");
        return nullptr;
    }

    void InitDeathRagdoll(const std::string& /*path*/) { NotBuiltYet("RagdollComponent::InitDeathRagdoll"); }
    bool InRagdollSim() const {
        NotBuiltYet("RagdollComponent::InRagdollSim");
        return false;
    }
};

}  // namespace Quillory
