#pragma once

#include "ecs/world/GameEntity.h"
#include "ui/hud/common/UIController.h"
#include "ui/hud/views/IngameBaseView.h"

namespace Quillory {

struct LockTargetChangeEvent;

/// The markers over actors on whom a skill has locked. The last one is for the player's own lock.
class CommonLockTipsController final : public UIController<IngameBaseView> {
private:
    struct LockTarget {
        /// The actor who is locked on; none while the marker is free.
        EntityRef target;
        /// The player who has made the lock.
        int32_t playerIndex = 0;
    };

    void Attach() override;
    void PlaceMarks() override;

    void HandleLcokTarget(const LockTargetChangeEvent& told);
    std::optional<size_t> getEmptyLockTip();
    /// Gives the marker the look of its lock; a free one is out of sight.
    void Assign(size_t marker, const LockTarget& lock);
    Vector3 UpdateTipsPosition(size_t marker) const;

    /// The locks, one for each marker of the view.
    std::vector<LockTarget> m_lockTargets;
    size_t lastGetIndex = 0;
};

}  // namespace Quillory
