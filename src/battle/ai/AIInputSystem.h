#pragma once

#include "battle/PauseFlag.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

/// The stick of auto battle: away from a near enemy, else anywhere. And its skills, each as soon as it is ready.
class AIInputSystem final : public CommonSystem<GameEntity>,
                            public ISetupSystem,
                            public IFixedExecuteSystem,
                            public ITearDownSystem {
public:
    AIInputSystem();

    void SetUp() override;
    void FixedExecute() override;
    void TearDown() override { bGamePause.Clear(); }

    /// The angle between two directions in degrees; negative for a turn to the right.
    static float GetAngle(const Vector3& from, const Vector3& to);
    /// Jumps when the stick points far ahead; a build that logs in by itself uses a ready skill first.
    static void DoSkill(const GameEntity& entity);

private:
    bool IsDue();

    PauseFlag bGamePause;
    float fWaitTime = 0;
};

}  // namespace Quillory
