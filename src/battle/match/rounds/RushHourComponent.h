#pragma once

#include "battle/match/Announceable.h"
#include "ecs/world/GameComponents.h"

namespace Quillory {

/// The countdown that runs while a camp holds the winning score. Attached to the scene entity.
class RushHourComponent final : public IComponent, public Announceable {
public:
    void SetData(int32_t priorityCamp, bool startCoolDown, int64_t startTime);
    int32_t GetCamp() const { return mCamp; }
    bool GetIsStart() const { return mIsStart; }
    /// Returns the server time in milliseconds at which the countdown started.
    int64_t GetStartTime() const { return mStartTime; }

private:
    int32_t mCamp = 0;
    bool mIsStart = false;
    int64_t mStartTime = 0;
};

}  // namespace Quillory
