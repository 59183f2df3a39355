#pragma once

#include "assets/pools/PoolHandle.h"
#include "ecs/world/GameComponents.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

enum class PoisonCircleState : int32_t { None = 0, Stable = 1, Tip = 2, Shrinking = 3 };

/// The shrinking circle of a battle royale. The red circle is the edge of the poison. It shrinks until it reaches the
/// white one. All times are server times in milliseconds. Attached to the scene entity.
class PoisonCircleComponent final : public IComponent {
public:
    /// Radius of the circle in metres until the server starts the first stage.
    static constexpr float kInitialRadius = 10000;

    PoisonCircleState poisonCircleState = PoisonCircleState::None;
    /// `preTime`: time of the last frame. `circleLogicStartTime`: start of the battle.
    int64_t preTime = 0, circleLogicStartTime = 0;
    /// The visible circle.
    PooledObject poisonCircle;
    /// `redCircleCenter` and `redCircleRadius`: values before the circle shrinks. `curRedCircleCenter` and
    /// `curRedCircleRadius`: current values.
    Vector3 whiteCircleCenter, redCircleCenter, curRedCircleCenter;
    float whiteCircleRadius = kInitialRadius, redCircleRadius = kInitialRadius, curRedCircleRadius = kInitialRadius;
    /// `startShrinkTime`: when the circle starts to shrink. `costShrinkTime`: duration of the shrinking.
    /// `apearTipTime`: when the shrinking is announced.
    int64_t startShrinkTime = 0, costShrinkTime = 0, apearTipTime = 0;
    /// Progress of the shrinking, from 0 to 1. 0 while the circle isn't shrinking.
    float shrinkProgress = 0;
    int32_t shrinkingSoundId = 0;

    /// Starts a new stage, using the times from `redCircle`.
    void UpdateCircleInfo(int32_t curIndex, const PbProtocol::PoisonCircleInfo& whiteCircle,
                          const PbProtocol::PoisonCircleInfo& redCircle);
    /// Creates the visible circle. Called once per battle.
    void EnterGame(int64_t roundBeginTime);

    PoisonCircleState StateAt(int64_t time) const;
    /// Moves and shrinks the red circle to its position and size at the given time.
    void Shrink(int64_t time);

private:
    void PlaceCircle() const;
};

}  // namespace Quillory
