#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"

namespace Quillory {

enum class MonsterFallingStatus {
    None = 0,
    /// The monster is still walking towards the edge.
    Start = 1,
    Falling = 2,
    /// The monster falls without a ragdoll: it plays a clip, and moves like a single falling body (see
    /// `ParabolaComponent`).
    FakeFalling = 3,
    /// The monster has landed, and plays the clip of the impact.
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
    /// Returns whether the player is so far below the monster that it should ignore its path, walk straight towards the
    /// player, and fall down.
    bool DirectPath(const Vector3& playerPos) const;

    /// Starts the fall. Dead monsters don't fall.
    void StartFalling();
    // One of these functions is called in each fixed step, depending on `Status`.

    /// If `endsOnLanding` is true, the monster doesn't lie on the ground and get up after the fall.
    void OnFakeFallUpdate(bool endsOnLanding);
    void OnFallEndUpdate();
    void OnLyingLoopUpdate();
    void OnFakeFallGetUpUpdate();
    void OnFakeFallEnd();

    /// Ends a fall that was simulated by a ragdoll. Currently unused.
    void OnEnd() { Status = MonsterFallingStatus::GetUp; }
    /// Called when the monster is back on its feet after a fall that was simulated by a ragdoll.
    void OnFinish();

private:
    void Enter(MonsterFallingStatus status, const char* clip);
    bool Plays(const char* clip) const;

    double m_fLyingStartTime = 0;
};

}  // namespace Quillory
