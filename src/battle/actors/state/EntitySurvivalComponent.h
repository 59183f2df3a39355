#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// Whether the server still has an actor. After a reconnect, actors are `Nomadic` until the server sends them again.
enum class SurvivalState { Nomadic = 0, Alive = 1 };

class EntitySurvivalComponent final : public IComponent {
public:
    SurvivalState GetSurvivalState() const { return mSurvivalState; }
    void SetSurvivalState(SurvivalState state) { mSurvivalState = state; }

private:
    SurvivalState mSurvivalState = SurvivalState::Alive;
};

}  // namespace Quillory
