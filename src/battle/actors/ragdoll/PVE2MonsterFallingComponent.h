#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"

namespace Quillory {

enum class MonsterFallingStatus {
    None = 0,
    /// The monster still walks.
    Start = 1,
    Falling = 2,
    FakeFalling = 3,
    FallEnd = 4,
    Lying = 5,
    GetUp = 6,
    Finish = 7,
};

/// On a monster of the crowd at a marked edge: it flies, lands, lies and gets up.
class PVE2MonsterFallingComponent final : public IComponent {
public:
    MonsterFallingStatus Status = MonsterFallingStatus::None;

    bool CanUpdateHeight() const { return Status == MonsterFallingStatus::Start; }
    bool CanAttack() const { return Status == MonsterFallingStatus::Start; }
    /// Whether it goes straight over the edge, to a player far enough below.
    bool DirectPath(const Vector3& playerPos) const;

    /// Begins the fall. A dead monster does not fall.
    void StartFalling();
    // The work of a fixed step, by status. A low fall ends with its landing.
    void OnFakeFallUpdate(bool bLow);
    void OnFallEndUpdate();
    void OnLyingLoopUpdate();
    void OnFakeFallGetUpUpdate();
    void OnFakeFallEnd();

    // The end of a fall as a ragdoll.
    void OnEnd() { Status = MonsterFallingStatus::GetUp; }
    void OnFinish();

private:
    void Enter(MonsterFallingStatus status, const char* clip);
    bool Plays(const char* clip) const;

    double m_fLyingStartTime = 0;
};

}  // namespace Quillory
