#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"

namespace Quillory {

enum class MonsterFallingStatus {
    None = 0,
    /// The monster is still walking towards the edge.
    Start = 1,
    Falling = 2,
    FakeFalling = 3,
    FallEnd = 4,
    Lying = 5,
    GetUp = 6,
    Finish = 7,
};

/// Attached to a monster of the crowd while it walks to an edge, falls over it, lands, lies on the ground and gets up.
class PVE2MonsterFallingComponent final : public IComponent {
public:
    MonsterFallingStatus Status = MonsterFallingStatus::None;

    bool CanUpdateHeight() const { return Status == MonsterFallingStatus::Start; }
    bool CanAttack() const { return Status == MonsterFallingStatus::Start; }
    /// Returns whether the monster may walk straight over the edge, because the player is far enough below.
    bool DirectPath(const Vector3& playerPos) const;

    /// Starts the fall. Dead monsters don't fall.
    void StartFalling();
    // Called in each fixed step, depending on the status. If `bLow` is true, the fall ends on landing.
    void OnFakeFallUpdate(bool bLow);
    void OnFallEndUpdate();
    void OnLyingLoopUpdate();
    void OnFakeFallGetUpUpdate();
    void OnFakeFallEnd();

    // Called at the end of a fall that was simulated as a ragdoll.
    void OnEnd() { Status = MonsterFallingStatus::GetUp; }
    void OnFinish();

private:
    void Enter(MonsterFallingStatus status, const char* clip);
    bool Plays(const char* clip) const;

    double m_fLyingStartTime = 0;
};

}  // namespace Quillory
