#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// The clock of the battle; on the scene entity. All times are milliseconds of the server's clock.
class SceneTimeComponent final : public IComponent {
public:
    int64_t TotalPauseTimeMS() const { return mTotalPauseTime; }

    /// A resumed battle leaves out the time that it was paused.
    void OnPause(int64_t curServerTimeMs, bool pause);

private:
    /// 0 while the battle runs.
    int64_t mPauseTime = 0;
    int64_t mTotalPauseTime = 0;
};

}  // namespace Quillory
