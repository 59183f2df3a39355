#pragma once

#include "assets/pools/Loan.h"
#include "ecs/world/GameComponents.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

enum class PoisonCircleState : int32_t { None = 0, Stable = 1, Tip = 2, Shrinking = 3 };

/// The shrinking circle of a battle royale; on the scene entity. The red circle is the poison's edge, the white one
/// what that shrinks to. Times are milliseconds of the server's clock, which alone decides the state.
class PoisonCircleComponent final : public IComponent {
public:
    /// The radius in metres before the first stage.
    static constexpr float kEverywhere = 10000;

    PoisonCircleState poisonCircleState = PoisonCircleState::None;
    /// The times of the last frame, and of the battle's start.
    int64_t preTime = 0, circleLogicStartTime = 0;
    /// The object that shows the circle.
    LentObject poisonCircle;
    /// The centres: of the white circle, of the red one at the start of the shrink, and of the red one now.
    Vector3 whiteCircleCenter, redCircleCenter, curRedCircleCenter;
    float whiteCircleRadius = kEverywhere, redCircleRadius = kEverywhere, curRedCircleRadius = kEverywhere;
    /// When the shrink starts, how long it takes, and from when it is announced.
    int64_t startShrinkTime = 0, costShrinkTime = 0, apearTipTime = 0;
    /// How far the shrink has come, 0 to 1; 0 outside one.
    float shrinkProgress = 0;
    int32_t shrinkingSoundId = 0;

    /// Takes a new stage; its times are those of the red circle.
    void UpdateCircleInfo(int32_t curIndex, const PbProtocol::PoisonCircleInfo& whiteCircle,
                          const PbProtocol::PoisonCircleInfo& redCircle);
    /// Makes and places the drawn circle, once a battle.
    void EnterGame(int64_t roundBeginTime);

    PoisonCircleState StateAt(int64_t time) const;
    /// Moves the red circle to where it is at that time of the shrink.
    void Shrink(int64_t time);

private:
    void PlaceCircle() const;
};

}  // namespace Quillory
