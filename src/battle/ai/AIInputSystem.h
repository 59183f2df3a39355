#pragma once

#include "battle/PauseFlag.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

/// Controls the local player in auto battle. Moves away from nearby enemies, otherwise at random, and uses each skill
/// as soon as it is ready.
class AIInputSystem final : public CommonSystem<GameEntity>,
                            public ISetupSystem,
                            public IFixedExecuteSystem,
                            public ITearDownSystem {
public:
    AIInputSystem();

    void SetUp() override;
    void FixedExecute() override;
    void TearDown() override { bGamePause.Clear(); }

    /// Returns the angle between two directions in degrees; negative if `to` is to the right of `from`.
    static float GetAngle(const Vector3& from, const Vector3& to);
    /// Makes the player jump if `AIInputComponent::tmpDir.z` is at least 1. In builds that log in automatically, uses a
    /// skill instead if one is ready.
    static void DoSkill(const GameEntity& entity);

private:
    bool IsDue();

    PauseFlag bGamePause;
    float fWaitTime = 0;
};

}  // namespace Quillory
