#pragma once

#include <array>

#include "ecs/world/GameEntity.h"

namespace Quillory {

/// Moves the visible models of the crowd smoothly from frame to frame. (Their `TransformComponent` only moves in fixed
/// steps.) Attached to the scene entity.
class SceneAIAgentsTransformComponent final : public IComponent {
public:
    /// Maximum number of visible models that this component can move. If there are more monsters, the models of the
    /// others don't move.
    static constexpr size_t MAX_CACHE_SIZE = 500;

    void OnEntityAdded(GameEntity& entity);
    void OnEntityRemoved(const GameEntity& entity);
    /// Moves the models. Call this once per frame.
    void UpdateTransformJobs();

private:
    std::array<EntityRef, MAX_CACHE_SIZE> mSlots;
};

}  // namespace Quillory
