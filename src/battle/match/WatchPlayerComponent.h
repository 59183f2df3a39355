#pragma once

#include "ecs/world/GameComponents.h"
#include "engine/base/NotBuiltYet.h"

namespace Quillory {

/// Lets the dead local player watch another one.
class WatchPlayerComponent final : public IComponent {
public:
    /// He has died; the killer, where there is one, is the first to be watched.
    void PrepareWatchPlayer(GameEntity* /*player*/) { NotBuiltYet("WatchPlayerComponent::PrepareWatchPlayer"); }
    void CancelWatchPlayer() { NotBuiltYet("WatchPlayerComponent::CancelWatchPlayer"); }
};

}  // namespace Quillory
