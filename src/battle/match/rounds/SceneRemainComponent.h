#pragma once

#include "battle/match/Announceable.h"
#include "ecs/world/GameComponents.h"

namespace Quillory {

/// Number of players or teams that are still in the match. Attached to the scene entity.
class SceneRemainComponent final : public IComponent, public Announceable {
public:
    void SetData(int32_t num) {
        mRemainNum = num;
        SetIsNew(true);
    }
    int32_t GetRemainNum() const { return mRemainNum; }

private:
    int32_t mRemainNum = 0;
};

}  // namespace Quillory
